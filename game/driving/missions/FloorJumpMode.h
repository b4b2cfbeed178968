#pragma once
#include "game/driving/missions/MissionMode.h"

// Leaps into a house, chosen by their place in the list.
class FloorJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(FloorJumpMode, MissionMode)
};
