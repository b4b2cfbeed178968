#pragma once
#include "game/driving/missions/Mission.h"

class RacingTrack;

class RacingMission : public Mission {
 public:
  Ref<RacingTrack> track;
  float TotalDistance = 0;  // metres along the waypoints; 0 when it cannot be measured

  explicit RacingMission(RacingTrack* track);
  vec3 GetTargetPoint() const override;
  float GetMissionDistance() const override;
};
