// The player's place in a race
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"

namespace {

constexpr float minDistancePast = 5;  // metres beyond a waypoint at which it counts as passed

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
  const size_t segmentStart = std::min(nearest, count - 2);
  vec3 direction = WaypointPosition(course, segmentStart + 1) - WaypointPosition(course, segmentStart);
  direction.y = 0;
  const float length = glm::length(direction);
  const float distancePast = length > 1e-5f ? glm::dot(car - WaypointPosition(course, nearest), direction / length) : 0;
  return int(nearest) + int(distancePast > minDistancePast);
}

// Returns the other player's car in a live race.
const VKX_CarControllerV3* OpponentOf(const VKX_CarControllerV3& car) {
  const auto* network = car.Get<VKX_PhotonNetwork>();
  const VKX_PhotonNetwork* opponent = network ? network->GetOpponentVOZ() : nullptr;
  return opponent ? opponent->carController.Get() : nullptr;
}

}  // namespace

int DrivingHUD::PlaceOf(const VKX_CarControllerV3& car, const RacingTrack& track) {
  const GoalLine* line = track.goalPoint->Get<GoalLine>();
  if (line && line->playerFinalPosition > 0) return line->playerFinalPosition;
  const VKX_CarControllerV3* opponent = OpponentOf(car);
  // On the grid, the player is shown in the last place. Cars in the same row are level, so none of them is ahead.
  if (!pastStart && !GameplayManager::IsIn(GameState::IN_PLAYING))
    return track.GetTotalRacers() + int(opponent != nullptr);
  if (!opponent) return track.PlaceOnRoad(*_currentWayPointTracker);
  const vec3 opponentPosition = opponent->transform->WorldPosition();
  int& mostPassed = _opponentCheckpointCache[opponent->Id()];
  mostPassed = std::max(mostPassed, EstimateWaypointsPassed(*track.wayPointsContainer, opponentPosition));
  const auto progress = track.Progress(car.transform->WorldPosition(), _currentWayPointTracker->totalWaypointPassed());
  return track.Progress(opponentPosition, mostPassed) > progress ? 2 : 1;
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
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  if (!shown || !racePositionText || !track || !_currentWayPointTracker) return;
  if (GameplayManager::IsIn(GameState::GAME_PAUSE)) return;
  const int place = PlaceOf(car, *track);
  if (place == _displayedRacePosition) return;
  _displayedRacePosition = place;
  racePositionText->SetWords(PlaceText(place));
  racePositionText->colour = place == 1 ? goldPositionMaterial : defaultPositionMaterial;
  if (Animator* clips = racePositionText->Get<Animator>()) clips->Play("Pop");
}
