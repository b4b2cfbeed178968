// Laps and places on a course.
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// Metres within which a counted waypoint may still be ahead of the car; more than `nextWaypointPassRadius`
constexpr float recheckRadius = 45;

}  // namespace

// A car that reverses over the line or respawns behind it crosses it again. That only counts as a lap if at least half
// of the waypoints have been passed since the previous lap.
bool RacingTrack::OnAICrossedFinishLine(VKX_AICarController* ai) {
  if (!ai) return false;
  int& laps = aiLapProgress[ai];
  const int waypoints = wayPointsContainer ? int(wayPointsContainer->waypoints.size()) : 0;
  if (ai->totalWaypointPassed < laps * waypoints + waypoints / 2) return false;
  ++laps;
  if (laps < requiredLaps) return false;
  MarkAIFinished(ai);
  return true;
}

bool RacingTrack::OnPlayerCrossedFinishLine(WayPointTracker* tracker) {
  if (tracker && tracker->currentWaypoint() < tracker->MaxWayPoints() / 2) return false;
  ++playerCurrentLap;
  onLapCompleted.Raise(playerCurrentLap, requiredLaps);
  if (playerCurrentLap >= requiredLaps) return true;
  if (tracker) tracker->SetCurrentWaypoint(0);
  return false;
}

void RacingTrack::SetPlayerLaps(int completed) {
  if (playerCurrentLap == completed) return;
  playerCurrentLap = completed;
  onLapCompleted.Raise(completed, requiredLaps);
}

void RacingTrack::MarkAIFinished(VKX_AICarController* ai) {
  if (!HasAICompletedRace(ai)) aiFinishedRace.push_back(ai);
}

bool RacingTrack::HasAICompletedRace(VKX_AICarController* ai) const { return Contains(aiFinishedRace, ai); }

int RacingTrack::FinishedCount() const { return int(aiFinishedRace.size()); }

int RacingTrack::GetAICurrentLap(VKX_AICarController* ai) const {
  const auto found = aiLapProgress.find(ai);
  return found == aiLapProgress.end() ? 0 : found->second;
}

int RacingTrack::RecordFinish(const std::string& carName) {
  if (const int place = GetFinalPosition(carName); place > 0) return place;
  if (finishOrder.empty()) firstFinish = Time::now;
  finishOrder.push_back(carName);
  return int(finishOrder.size());
}

int RacingTrack::GetFinalPosition(const std::string& carName) const {
  const auto found = std::find(finishOrder.begin(), finishOrder.end(), carName);
  return found == finishOrder.end() ? -1 : int(found - finishOrder.begin()) + 1;
}

// Waypoints are counted as soon as a car comes near them: much earlier for the player than for rivals, and in a drag
// race never for rivals. To compare places, this only counts waypoints that the car is past.
std::pair<int, float> RacingTrack::Progress(vec3 car, int counted) const {
  const int count = wayPointsContainer ? int(wayPointsContainer->waypoints.size()) : 0;
  if (!count) return {};
  const bool circuit = requiredLaps > 1;
  const auto waypointAt = [&](int number) {
    return wayPointsContainer->waypoints[(number + count) % count]->transform->WorldPosition();
  };
  const auto direction = [&](int from, int to) {
    const vec3 leg = circuit || (from >= 0 && to < count) ? waypointAt(to) - waypointAt(from) : vec3(0);
    return leg / std::max(glm::length(leg), 1e-5f);
  };
  const auto isPast = [&](int number) {
    return glm::dot(car - waypointAt(number), direction(number - 1, number) + direction(number, number + 1)) >= 0;
  };
  int passed = circuit ? counted : std::min(counted, count);  // on a sprint, rivals also count the finish line
  while (passed > 0 && glm::distance(car, waypointAt(passed - 1)) < recheckRadius && !isPast(passed - 1)) --passed;
  while (!circuit && passed < count && isPast(passed)) ++passed;
  const vec3 next = circuit || passed < count ? waypointAt(passed) : goalPoint->WorldPosition();
  return {passed, -glm::distance(car, next)};
}

int RacingTrack::PlaceOnRoad(const WayPointTracker& player) const {
  const auto progress = Progress(player.transform->WorldPosition(), player.totalWaypointPassed());
  const auto isAhead = [&](const Ref<VKX_AICarController>& rival) {
    if (!rival) return false;
    return HasAICompletedRace(rival.Get()) ||
           Progress(rival->transform->WorldPosition(), rival->totalWaypointPassed) > progress;
  };
  return 1 + int(std::ranges::count_if(carAIControllers, isAhead));
}

void RacingTrack::ResetLaps() {
  playerCurrentLap = 0;
  aiFinishedRace.clear();
  aiLapProgress.clear();
  ResetFinishOrder();
}

void RacingTrack::ResetFinishOrder() { finishOrder.clear(); }
