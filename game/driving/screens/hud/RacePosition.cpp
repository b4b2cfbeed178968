// The player's place in a race
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

constexpr float minDistancePast = 5;  // metres beyond a waypoint at which it counts as passed
constexpr float recheckRadius = 45;   // metres; more than `nextWaypointPassRadius`, within which waypoints are counted

vec3 WaypointPosition(const VKX_AIWaypointsContainer& course, size_t number) {
  return course.waypoints[number]->transform->WorldPosition();
}

// For cars whose waypoints aren't counted on this device. Returns the index of the nearest waypoint, plus one if the
// car is past it.
int EstimateWaypointsPassed(const VKX_AIWaypointsContainer& course, vec3 car) {
  const size_t count = course.waypoints.size();
  if (count < 2) return 0;
  size_t nearest = 0;
  for (size_t i = 1; i < count; ++i)
    if (glm::distance(WaypointPosition(course, i), car) < glm::distance(WaypointPosition(course, nearest), car))
      nearest = i;
  const size_t from = std::min(nearest, count - 2);
  vec3 direction = WaypointPosition(course, from + 1) - WaypointPosition(course, from);
  direction.y = 0;
  const float length = glm::length(direction);
  const float distancePast = length > 1e-5f ? glm::dot(car - WaypointPosition(course, nearest), direction / length) : 0;
  return int(nearest) + int(distancePast > minDistancePast);
}

// Waypoints are counted as soon as a car comes near them: much earlier for the player than for rivals, and in a drag
// race never for rivals. To compare places, this only counts waypoints that the car is past.
int WaypointsPassed(const VKX_AIWaypointsContainer& course, bool circuit, vec3 car, int passed) {
  const int count = int(course.waypoints.size());
  const auto waypointAt = [&](int number) { return WaypointPosition(course, size_t((number + count) % count)); };
  const auto direction = [&](int from, int to) {
    const vec3 leg = circuit || (from >= 0 && to < count) ? waypointAt(to) - waypointAt(from) : vec3(0);
    return leg / std::max(glm::length(leg), 1e-5f);
  };
  const auto isPast = [&](int number) {
    return glm::dot(car - waypointAt(number), direction(number - 1, number) + direction(number, number + 1)) >= 0;
  };
  if (!circuit && passed > count) return passed;  // a rival that has finished: no car still driving is ahead of it
  while (passed > 0 && glm::distance(car, waypointAt(passed - 1)) < recheckRadius && !isPast(passed - 1)) --passed;
  while (!circuit && passed < count && isPast(passed)) ++passed;
  return passed;
}

// Returns the cars driven by the computer, or the other player's car in a live race.
std::vector<const VKX_CarControllerV3*> RivalsOf(const VKX_CarControllerV3& car) {
  std::vector<const VKX_CarControllerV3*> rivals;
  for (const auto& other : CarManager::Instance()->npcCars)
    if (other && other != &car) rivals.push_back(other.Get());
  const auto* network = rivals.empty() ? car.Get<VKX_PhotonNetwork>() : nullptr;
  if (const VKX_PhotonNetwork* opponent = network ? network->GetOpponentVOZ() : nullptr)
    if (opponent->carController) rivals.push_back(opponent->carController.Get());
  return rivals;
}

}  // namespace

VKX_AIWaypointsContainer* DrivingHUD::SharedWaypoints() const {
  if (_currentWayPointTracker && _currentWayPointTracker->waypointsContainer)
    return _currentWayPointTracker->waypointsContainer.Get();
  const RacingMode* mode = GameplayManager::Instance()->racingMode.Get();
  return mode && mode->currentTrack ? mode->currentTrack->wayPointsContainer.Get() : nullptr;
}

int DrivingHUD::CheckpointsOf(const VKX_CarControllerV3& car) {
  if (const auto* driver = car.Get<VKX_AICarController>(); driver && driver->waypointsContainer)
    return driver->totalWaypointPassed;
  if (const auto* tracker = car.Get<WayPointTracker>(); tracker && tracker->waypointsContainer)
    return tracker->totalWaypointPassed();
  const VKX_AIWaypointsContainer* course = SharedWaypoints();
  if (!course) return 0;
  int& mostPassed = _opponentCheckpointCache[car.Id()];
  return mostPassed = std::max(mostPassed, EstimateWaypointsPassed(*course, car.transform->WorldPosition()));
}

DrivingHUD::Progress DrivingHUD::ProgressOf(const VKX_CarControllerV3& car) {
  const VKX_AIWaypointsContainer* course = SharedWaypoints();
  const int counted = CheckpointsOf(car);
  if (!course || course->waypoints.empty()) return {counted, std::numeric_limits<float>::max()};
  const RacingMode* mode = GameplayManager::Instance()->racingMode.Get();
  const RacingTrack* track = mode ? mode->currentTrack.Get() : nullptr;
  const bool circuit = track && track->requiredLaps > 1;
  const vec3 position = car.transform->WorldPosition();
  const int passed = WaypointsPassed(*course, circuit, position, counted);
  const size_t next = size_t(passed), count = course->waypoints.size();
  if (next < count || circuit) return {passed, glm::distance(position, WaypointPosition(*course, next % count))};
  if (track && track->goalPoint) return {passed, glm::distance(position, track->goalPoint->WorldPosition())};
  // If there is no finish line, the car that is farther past the last waypoint is ahead.
  return {passed, -glm::distance(position, WaypointPosition(*course, count - 1))};
}

int DrivingHUD::PlaceOf(const VKX_CarControllerV3& car) {
  const Progress ownProgress = ProgressOf(car);
  int place = 1;
  for (const VKX_CarControllerV3* other : RivalsOf(car)) {
    const Progress theirs = ProgressOf(*other);
    if (theirs.passed > ownProgress.passed ||
        (theirs.passed == ownProgress.passed && theirs.toNext < ownProgress.toNext))
      ++place;
  }
  return place;
}

void DrivingHUD::ShowPlace(const VKX_CarControllerV3& car) {
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  const bool shown = mission && (mission->markerType == MissionMarkerType::Boss ||
                                 (mission->mType == MissionType::Race && !mission->npcCarIds.empty()) ||
                                 car.liveRaceStatus == LiveRaceStatus::InRace);
  const bool sameRace = _wasInRace && _lastLiveRaceTrackId == car.liveRaceTrackId;
  if (shown && !sameRace) _opponentCheckpointCache.clear();
  _wasInRace = shown;
  _lastLiveRaceTrackId = car.liveRaceTrackId;
  ShowPart(racePositionPanel, shown);
  const bool isFinished = GoalLine::raceFinishProcessing;  // the place no longer changes after the finish
  if (!shown || !racePositionText || isFinished) return;
  if (GameplayManager::IsIn(GameState::GAME_PAUSE)) return;
  // On the grid, the player is shown in the last place. Cars in the same row are level, so none of them is ahead.
  const bool onGrid = !pastStart && !GameplayManager::IsIn(GameState::IN_PLAYING);
  const int place = onGrid ? int(RivalsOf(car).size()) + 1 : PlaceOf(car);
  if (std::exchange(_displayedRacePosition, place) == place) return;
  racePositionText->SetWords(PlaceText(place));
  racePositionText->colour = place == 1 ? goldPositionMaterial : defaultPositionMaterial;
  if (Animator* clips = racePositionText->Get<Animator>()) clips->Play("Pop");
}
