#pragma once
#include "game/driving/missions/Mission.h"

class RacingTrack;

// A mission on a course, from its start to its goal: a race, an obstacle course, a jump or a speed camera.
class RacingMission : public Mission {
 public:
  Ref<RacingTrack> track;
  float TotalDistance = 0;  // metres along the waypoints; 0 when it cannot be measured

  explicit RacingMission(RacingTrack* track);
  vec3 GetTargetPoint() const override;
  float GetMissionDistance() const override;
};
