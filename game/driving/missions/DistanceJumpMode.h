#pragma once
#include "game/driving/missions/MissionMode.h"

// Leaps as far as possible, chosen by their place in the list.
class DistanceJumpMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(DistanceJumpMode, MissionMode)
};
