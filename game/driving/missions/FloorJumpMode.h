#pragma once
#include "game/driving/missions/MissionMode.h"

// Jumps into a building, chosen by their index in the list.
class FloorJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(FloorJumpMode, MissionMode)
};
