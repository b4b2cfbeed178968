// How far each car has come, and who is ahead. Rivals base their driving on it; the player's place comes from
// TrackLaps.cpp. Progress is counted in waypoints, plus the fraction of the way to the next one.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// Past the last waypoint, progress counts up to this multiple of the distance to the finish.
constexpr float maxPastFinish = 1.5f;
// In metres. If the finish is closer than this to the last waypoint, progress between the two isn't measured.
constexpr float minLastStretch = 2;

// Fraction of the way from `a` to `b` that the car has covered: below 0 before `a`, above 1 past `b`.
float FractionCovered(vec3 a, vec3 b, vec3 car) {
  constexpr float minLength = 0.01f;  // metres
  const float length = glm::distance(a, b);
  return length < minLength ? 0 : glm::dot(car - a, (b - a) / length) / length;
}

}  // namespace

const VKX_AIWaypointsContainer* VKX_AIRacingEnhancements::Course() {
  if (!waypointsContainer && aiController) waypointsContainer = aiController->waypointsContainer;
  return waypointsContainer.Get();
}

const VKX_AIWaypointsContainer* VKX_AIRacingEnhancements::PlayerCourse() {
  const WayPointTracker* tracker = playerWaypointTracker.Get();
  return tracker && tracker->waypointsContainer ? tracker->waypointsContainer.Get() : Course();
}

float VKX_AIRacingEnhancements::Progress(float passed, int waypoint, const Transform& car,
                                         const VKX_AIWaypointsContainer* course) const {
  const int count = course ? int(course->waypoints.size()) : 0;
  if (count == 0) return passed;
  const vec3 here = car.WorldPosition();
  const auto waypointPosition = [&](int i) { return course->waypoints[i]->transform->WorldPosition(); };
  if (!isCircuitLoop && passed >= float(count) && finishGoalTransform) {
    const vec3 last = waypointPosition(count - 1), finish = finishGoalTransform->WorldPosition();
    if (glm::distance(last, finish) > minLastStretch)
      return float(count) + glm::clamp(FractionCovered(last, finish, here), 0.f, maxPastFinish);
  }
  const int next = std::clamp(waypoint, 0, count - 1), previous = std::max(next - 1, 0);
  return passed + Clamp01(FractionCovered(waypointPosition(previous), waypointPosition(next), here));
}

float VKX_AIRacingEnhancements::OwnProgress() {
  if (!aiController) return 0;
  return Progress(float(aiController->totalWaypointPassed), aiController->currentWaypoint, *transform, Course());
}

// The player's tracker restarts from 0 with each lap. When the player respawns after a crash (CarManager::Rewind) it
// goes back too, sometimes into the previous lap.
void VKX_AIRacingEnhancements::CountPlayerWaypoints() {
  if (cachedPlayerWaypointCount == 0)
    if (const VKX_AIWaypointsContainer* course = PlayerCourse())
      cachedPlayerWaypointCount = int(course->waypoints.size());
  const int count = cachedPlayerWaypointCount;
  int waypoint = playerWaypointTracker->currentWaypoint();
  const GameplayManager* game = GameplayManager::IfAvailable();
  const RacingTrack* track = game ? game->CurrentTrack() : nullptr;
  // Crossing the finish line starts no new lap.
  const int lap = track ? std::min(track->playerCurrentLap, track->requiredLaps - 1) : 0;
  if (count > 0) {
    waypoint = std::clamp(waypoint, 0, count - 1);
    if (lastPlayerWaypointIndex >= 0)
      playerWaypointsPassed += float((lap - lastPlayerLap) * count + waypoint - lastPlayerWaypointIndex);
  }
  lastPlayerWaypointIndex = waypoint;
  lastPlayerLap = lap;
}

float VKX_AIRacingEnhancements::PlayerProgress() {
  if (!playerWaypointTracker || !playerTransform) return 0;
  CountPlayerWaypoints();
  return Progress(playerWaypointsPassed, playerWaypointTracker->currentWaypoint(), *playerTransform, PlayerCourse());
}

// Cars that are level share the better place.
void VKX_AIRacingEnhancements::FindPlaces() {
  if (!playerWaypointTracker) return;
  const float ownProgress = OwnProgress(), playerProgress = PlayerProgress();
  currentRacePosition = playerProgress > ownProgress ? 2 : 1;
  playerRacePosition = ownProgress > playerProgress ? 2 : 1;
  totalRacers = 2;
  leaderTransform = playerProgress > ownProgress ? playerTransform : nullptr;
  float best = std::max(ownProgress, playerProgress);
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    const float progress = rival.OwnProgress();
    ++totalRacers;
    if (progress > ownProgress) ++currentRacePosition;
    if (progress > playerProgress) ++playerRacePosition;
    if (progress <= best) return;
    best = progress;
    leaderTransform = rival.transform;
  });
  isLeading = currentRacePosition == 1;
  distanceToLeader = leaderTransform ? DistanceTo(*leaderTransform) : 0;
}
