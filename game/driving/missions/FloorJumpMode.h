#pragma once
#include "game/driving/missions/MissionMode.h"

// Missions in which the player jumps into a tower, up to a certain floor.
class FloorJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(FloorJumpMode, MissionMode)
};
