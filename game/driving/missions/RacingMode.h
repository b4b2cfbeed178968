#pragma once
#include "game/driving/missions/MissionMode.h"

// Races. Several tracks may have one number: one of them is drawn.
class RacingMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(RacingMode, MissionMode)
};
