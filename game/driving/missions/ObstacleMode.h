#pragma once
#include "game/driving/missions/MissionMode.h"

// Obstacle courses. If several have the same number, one of them is chosen at random.
class ObstacleMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MEMBERS(ObstacleMode, MissionMode)
};
