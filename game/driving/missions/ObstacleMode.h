#pragma once
#include "game/driving/missions/MissionMode.h"

// Courses full of things to drive through. Several may have one number: one of them is drawn.
class ObstacleMode : public MissionMode {
 public:
  void SetTrackLevel(int level) override;
  MEMBERS(ObstacleMode, MissionMode)
};
