// Who is ahead of whom.
#include "game/city/guidance/WayPointTracker.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/RacingMode.h"
#include "game/missions/track/GoalLine.h"
#include "game/missions/track/RacingTrack.h"
#include "game/online/liverace/VKX_PhotonNetwork.h"
#include "game/screens/DrivingHUD.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/ai/VKX_AICarController.h"

namespace {

constexpr float pastWaypoint = 5;  // metres

vec3 PlaceOfWaypoint(const VKX_AIWaypointsContainer& course, size_t number) {
  return course.waypoints[number]->transform->WorldPosition();
}

// For cars that nobody counts for here: the nearest waypoint, and whether it lies behind.
int EstimateWaypointsPassed(const VKX_AIWaypointsContainer& course, vec3 car) {
  const size_t count = course.waypoints.size();
  if (count < 2) return 0;
  size_t nearest = 0;
  for (size_t i = 1; i < count; ++i)
    if (glm::distance(PlaceOfWaypoint(course, i), car) < glm::distance(PlaceOfWaypoint(course, nearest), car))
      nearest = i;
  const size_t from = std::min(nearest, count - 2);
  vec3 way = PlaceOfWaypoint(course, from + 1) - PlaceOfWaypoint(course, from);
  way.y = 0;
  const float length = glm::length(way);
  const float past = length > 1e-5f ? glm::dot(car - PlaceOfWaypoint(course, nearest), way / length) : 0;
  return int(nearest) + int(past > pastWaypoint);
}

// Computer cars, or the one that a friend drives against this one.
std::vector<const VKX_CarControllerV3*> RivalsOf(const VKX_CarControllerV3& car) {
  std::vector<const VKX_CarControllerV3*> rivals;
  for (const auto& other : CarManager::Instance()->npcCars)
    if (other && other != &car) rivals.push_back(other.Get());
  const auto* network = rivals.empty() ? car.Get<VKX_PhotonNetwork>() : nullptr;
  if (const VKX_PhotonNetwork* friendly = network ? network->GetOpponentVOZ() : nullptr)
    if (friendly->carController) rivals.push_back(friendly->carController.Get());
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
  int& most = _opponentCheckpointCache[car.Id()];
  return most = std::max(most, EstimateWaypointsPassed(*course, car.transform->WorldPosition()));
}

float DrivingHUD::DistanceToNext(const VKX_CarControllerV3& car) {
  const VKX_AIWaypointsContainer* course = SharedWaypoints();
  if (!course || course->waypoints.empty()) return std::numeric_limits<float>::max();
  const RacingMode* mode = GameplayManager::Instance()->racingMode.Get();
  const RacingTrack* track = mode ? mode->currentTrack.Get() : nullptr;
  const size_t passed = size_t(CheckpointsOf(car)), count = course->waypoints.size();
  const vec3 place = car.transform->WorldPosition();
  const bool circuit = track && track->requiredLaps > 1;
  if (passed < count || circuit) return glm::distance(place, PlaceOfWaypoint(*course, passed % count));
  if (track && track->goalPoint) return glm::distance(place, track->goalPoint->WorldPosition());
  return -glm::distance(place, PlaceOfWaypoint(*course, count - 1));
}

// Computer cars that are in already stay ahead of everybody who still drives.
int DrivingHUD::PlaceOf(const VKX_CarControllerV3& car) {
  const int passed = CheckpointsOf(car);
  const float distance = DistanceToNext(car);
  int place = 1;
  for (const VKX_CarControllerV3* other : RivalsOf(car)) {
    const int his = CheckpointsOf(*other);
    if (his > passed || (his == passed && DistanceToNext(*other) < distance)) ++place;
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
  const bool over = GoalLine::raceFinishProcessing;  // behind the line his place stays
  if (!shown || !racePositionText || over) return;
  const int place = PlaceOf(car);
  if (std::exchange(_displayedRacePosition, place) == place) return;
  racePositionText->SetWords(PlaceText(place));
  racePositionText->colour = place == 1 ? goldPositionMaterial : defaultPositionMaterial;
  if (Animator* clips = racePositionText->Get<Animator>()) clips->Play("Pop");
}
