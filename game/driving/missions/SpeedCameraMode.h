#pragma once
#include "game/driving/missions/MissionMode.h"

// Speed cameras, chosen by their index in the list.
class SpeedCameraMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MissionEnd Judge(GameEndReason reason) const override;
  MEMBERS(SpeedCameraMode, MissionMode)
};
