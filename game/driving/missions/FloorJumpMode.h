#pragma once
#include "game/driving/missions/MissionMode.h"

// Missions in which the player jumps into a tower, up to a certain floor. Tracks are chosen by their index in the list.
class FloorJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(FloorJumpMode, MissionMode)
};
