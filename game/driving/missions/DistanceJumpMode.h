#pragma once
#include "game/driving/missions/MissionMode.h"

// Missions in which the player has to jump a certain distance.
class DistanceJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(DistanceJumpMode, MissionMode)
};
