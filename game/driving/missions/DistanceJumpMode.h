#pragma once
#include "game/driving/missions/MissionMode.h"

// Long jumps, chosen by their index in the list.
class DistanceJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(DistanceJumpMode, MissionMode)
};
