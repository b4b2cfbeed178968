#pragma once
#include "game/driving/missions/MissionMode.h"

// Races. If several tracks have the same number, one of them is chosen at random.
class RacingMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(RacingMode, MissionMode)
};
