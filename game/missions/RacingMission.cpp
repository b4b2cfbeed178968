/*
 * Answers from the track's own points at each call, so track and both its points must exist by
 * then.
 */
#include "game/missions/RacingMission.h"

#include "game/missions/track/RacingTrack.h"

RacingMission::RacingMission(RacingTrack* track) : track(track) { NotBuilt("RacingMission::RacingMission"); }
vec3 RacingMission::GetTargetPoint() const { return track->goalPoint->WorldPosition(); }
// Measured in a straight line, not along the road.
float RacingMission::GetMissionDistance() const {
  return glm::distance(track->startingPoint->WorldPosition(), track->goalPoint->WorldPosition());
}
