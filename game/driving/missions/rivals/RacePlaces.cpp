// How far everybody has come, and who is ahead, as the rivals see it: they drive by it. The place that the player reads
// is worked out in RacePosition.cpp. Progress is counted in waypoints, with the share of the way to the next.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

constexpr float farthestBeyondGoal = 1.5f;  // times the way from the last waypoint to the goal
constexpr float shortestLastWay = 2;        // metres from there to the goal; a shorter way is not measured

// Which share of the way from `a` to `b` has been driven; below 0 and above 1 outside.
float ShareOfWay(vec3 a, vec3 b, vec3 car) {
  constexpr float samePlace = 0.01f;  // metres
  const float length = glm::distance(a, b);
  return length < samePlace ? 0 : glm::dot(car - a, (b - a) / length) / length;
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
  const auto at = [&](int i) { return course->waypoints[size_t(i)]->transform->WorldPosition(); };
  if (!isCircuitLoop && passed >= float(count) && finishGoalTransform) {
    const vec3 last = at(count - 1), goal = finishGoalTransform->WorldPosition();
    if (glm::distance(last, goal) > shortestLastWay)
      return float(count) + glm::clamp(ShareOfWay(last, goal, here), 0.f, farthestBeyondGoal);
  }
  const int next = std::clamp(waypoint, 0, count - 1), previous = std::max(next - 1, 0);
  return passed + Clamp01(ShareOfWay(at(previous), at(next), here));
}

float VKX_AIRacingEnhancements::OwnProgress() {
  if (!aiController) return 0;
  return Progress(float(aiController->totalWaypointPassed), aiController->currentWaypoint, *transform, Course());
}

// The player's tracker starts again from 0 with each lap. When he is put back after a crash (CarManager::Rewind) it
// goes back too, sometimes into the lap before.
void VKX_AIRacingEnhancements::CountPlayerWaypoints() {
  if (cachedPlayerWaypointCount == 0)
    if (const VKX_AIWaypointsContainer* course = PlayerCourse())
      cachedPlayerWaypointCount = int(course->waypoints.size());
  const int count = cachedPlayerWaypointCount;
  int waypoint = playerWaypointTracker->currentWaypoint();
  const GameplayManager* game = GameplayManager::IfAvailable();
  const RacingTrack* track = game ? game->CurrentTrack() : nullptr;
  const int lap = track ? std::min(track->playerCurrentLap, track->requiredLaps - 1) : 0;  // the goal starts no new one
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

// A driver who is level with somebody is not behind him.
void VKX_AIRacingEnhancements::FindPlaces() {
  if (!playerWaypointTracker) return;
  const float own = OwnProgress(), players = PlayerProgress();
  currentRacePosition = players > own ? 2 : 1;
  playerRacePosition = own > players ? 2 : 1;
  totalRacers = 2;
  leaderTransform = players > own ? playerTransform : nullptr;
  float best = std::max(own, players);
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    const float his = rival.OwnProgress();
    ++totalRacers;
    if (his > own) ++currentRacePosition;
    if (his > players) ++playerRacePosition;
    if (his <= best) return;
    best = his;
    leaderTransform = rival.transform;
  });
  isLeading = currentRacePosition == 1;
  distanceToLeader = leaderTransform ? DistanceTo(*leaderTransform) : 0;
}
