#pragma once
#include "game/driving/missions/MissionMode.h"

// Missions in which the player has to pass a speed camera fast enough.
class SpeedCameraMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(SpeedCameraMode, MissionMode)
};
