#include "game/driving/missions/RacingMission.h"

#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"

RacingMission::RacingMission(RacingTrack* track) : track(track) {
  if (!track || !track->goalPoint) return;
  navigator.emplace(GetTargetPoint());
  if (!track->startingPoint || !track->wayPointsContainer || track->wayPointsContainer->waypoints.empty()) return;
  TotalDistance =
      LengthOf(navigator->getCorners(track->startingPoint->WorldPosition(), track->wayPointsContainer->waypoints, 0));
}
vec3 RacingMission::GetTargetPoint() const { return track->goalPoint->WorldPosition(); }
float RacingMission::GetMissionDistance() const {
  return glm::distance(track->startingPoint->WorldPosition(), track->goalPoint->WorldPosition());
}
