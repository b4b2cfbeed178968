// Markers on the map: cars, stars, passengers waiting for a ride, and the route to them.
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

void DestroyMarker(const Ref<SceneObject>& marker) {
  if (marker) Destroy(marker.Get());
}

template <class Markers>
void RemoveMarker(Markers& markers, const typename Markers::key_type& key) {
  const auto found = markers.find(key);
  if (found == markers.end()) return;
  DestroyMarker(found->second.marker);
  markers.erase(found);
}

template <class Markers>
void ClearMarkers(Markers& markers) {
  for (const auto& [key, marked] : markers) DestroyMarker(marked.marker);
  markers.clear();
}

}  // namespace

SceneObject* MapController::NewMarker(const Ref<SceneObject>& original) {
  if (!original || !mapObjectContainer) return nullptr;
  SceneObject* marker = Copy(original.Get(), mapObjectContainer->object);
  // Keeps the marker of the player's car on top.
  if (sourceObject) sourceObject->SetSiblingIndex(int(mapObjectContainer->object->Children().size()) - 1);
  return marker;
}

// Reuses the marker if there is one. `target` may be a new object, for example after a player has changed cars.
void MapController::Mark(Marked& entry, const Ref<SceneObject>& original, SceneObject* target) {
  if (!entry.marker) entry.marker = NewMarker(original);
  entry.target = target;
}

void MapController::Place(SceneObject& marker, const SceneObject& target) {
  marker.transform->SetPosition(getProjectPointOnMap(target.transform->WorldPosition()));
  marker.transform->SetRotation(FromEuler({0, 0, ToEuler(target.transform->WorldRotation()).y}));
  marker.transform->SetScale(vec3(vec2(MarkerScale()), 1));
}

bool MapController::PullToRim(vec3& position, float radius) const {
  if (maximized || !sourceObject) return false;
  const vec3 car = sourceObject->transform->Position(), away = position - car;
  const float distance = glm::length(away);
  if (distance < radius) return false;
  position = car + (distance > 1e-5f ? away / distance : vec3(0)) * radius;
  return true;
}

void MapController::InitAIOpponentMarkers(const std::vector<Ref<VKX_AICarController>>& opponents) {
  ClearAIOpponentMarkers();
  if (opponents.empty() || !opponentMarkerPrefab || !mapObjectContainer) return;
  for (const auto& driver : opponents)
    if (driver) aiOpponentMarkers.push_back({NewMarker(opponentMarkerPrefab), driver->object});
  updateOpponentPosition = true;
}

void MapController::ClearAIOpponentMarkers() {
  for (const Marked& opponent : aiOpponentMarkers) DestroyMarker(opponent.marker);
  aiOpponentMarkers.clear();
}

void MapController::InitMultiplayerMarker(SceneObject* opponent, const std::string& opponentName) {
  if (!opponentMarkerPrefab || !mapObjectContainer) return;
  Mark(multiplayerMarkers[opponentName], opponentMarkerPrefab, opponent);
  updateOpponentPosition = true;
}

void MapController::DeleteMultiplayerMarker(const std::string& opponentName) {
  RemoveMarker(multiplayerMarkers, opponentName);
}
void MapController::ClearAllMultiplayerMarkers() { ClearMarkers(multiplayerMarkers); }

void MapController::InitCollectibleMarker(int collectibleId, SceneObject* collectible) {
  if (!collectibleMarkerPrefab || !mapObjectContainer) return;
  Mark(collectibleMarkers[collectibleId], collectibleMarkerPrefab, collectible);
  updateCollectiblePosition = true;
}

void MapController::DeleteCollectibleMarker(int collectibleId) { RemoveMarker(collectibleMarkers, collectibleId); }
void MapController::ClearAllCollectibleMarkers() { ClearMarkers(collectibleMarkers); }

void MapController::UpdateOpponentPositionMarker() {
  const auto isGone = [](const Marked& opponent) { return !opponent.marker || !opponent.target; };
  for (const Marked& opponent : aiOpponentMarkers)
    if (isGone(opponent))
      DestroyMarker(opponent.marker);
    else
      Place(*opponent.marker, *opponent.target);
  std::erase_if(aiOpponentMarkers, isGone);
  std::vector<std::string> gone;
  for (const auto& [name, opponent] : multiplayerMarkers)
    if (isGone(opponent))
      gone.push_back(name);
    else
      Place(*opponent.marker, *opponent.target);
  for (const std::string& name : gone) DeleteMultiplayerMarker(name);
}

void MapController::UpdateCollectiblePositionMarker() {
  constexpr float distantMarkerRadius = rimRadius - 9;  // map units from the car
  constexpr float arrowGap = 50;                        // map units from that marker to its arrow
  std::vector<int> collected;
  for (const auto& [id, collectible] : collectibleMarkers) {
    if (!collectible.marker || !collectible.target || !collectible.target->Active()) {
      collected.push_back(id);
      continue;
    }
    SceneObject& marker = *collectible.marker;
    Place(marker, *collectible.target);
    SceneObject* const arrow = marker.Child("Arrow");
    if (!arrow) {
      LogWarning("MapController: collectibleMarker has insufficient children (count: {})", marker.Children().size());
      continue;
    }
    vec3 position = marker.transform->Position();
    const bool isAtRim = PullToRim(position, distantMarkerRadius);
    arrow->SetActive(isAtRim);
    if (!isAtRim) continue;
    marker.transform->SetPosition(position);
    const vec3 direction = glm::normalize(position - sourceObject->transform->Position());
    const Transform& container = *mapObjectContainer;
    arrow->transform->SetWorldPosition(container.ToWorld(position - direction * arrowGap));
    const vec3 worldDirection = container.ToWorld(position) - container.ToWorld(position - direction);
    arrow->transform->SetWorldRotation(
        FromEuler({0, 0, glm::degrees(std::atan2(worldDirection.y, worldDirection.x)) - 90}));
  }
  for (const int id : collected) DeleteCollectibleMarker(id);
}

void MapController::OnPrepareRacing(bool routeTurnsArrow, WayPointTracker* tracker) {
  minimizing();  // a live race may begin while the player looks at the full map
  updateguideArrow = routeTurnsArrow;
  wayPointTracker = tracker;
}

// Other players keep their markers, because in a shared city everybody continues to drive around.
void MapController::OnRaceFinished() {
  updateguideArrow = false;
  updateOpponentPosition = !multiplayerMarkers.empty();
  ClearAIOpponentMarkers();
  ClearAllCollectibleMarkers();
  wayPointTracker = nullptr;
  skipFrameCounter = 0;
  CleanUpLines();
}

// Marks where the missions lead: to a waiting passenger, a passenger's destination or a finish line.
void MapController::UpdateTargets() {
  constexpr float distantTargetRadius = rimRadius - 18;  // map units
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (!game) return;
  for (const auto& mission : game->missions) {
    if (!mission->targetObj) mission->targetObj = NewMarker(targetPrefab);
    if (!mission->targetObj) continue;
    SceneObject& marker = *mission->targetObj;
    marker.SetActive(!game->currentMission || game->currentMission == mission);
    if (!marker.ActiveSelf()) continue;
    projectTargetOnMap(mission->GetTargetPoint(), &marker, 0);
    vec3 position = marker.transform->Position();
    if (PullToRim(position, distantTargetRadius)) marker.transform->SetPosition(position);
    const auto ride = std::dynamic_pointer_cast<PassengerMission>(mission);
    const bool isWaiting = ride && ride->missionState == PassengerMission::MissionState::READY;
    if (SceneObject* rider = marker.Child("Waits")) rider->SetActive(isWaiting);
    if (SceneObject* goal = marker.Child("Goal")) goal->SetActive(!isWaiting);
  }
}

void MapController::RefreshRoute() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  const SceneObject* car = Car();
  if (!game || !car) return;
  const vec3 position = car->transform->WorldPosition();
  const auto* tracker = car->Get<WayPointTracker>();
  const std::vector<vec3> guideLine = tracker ? tracker->LineAhead() : std::vector<vec3>();
  if (const auto mission = game->currentMission ? game->currentMission : game->CurrentRide()) {
    if (wayPointTracker && wayPointTracker->waypointsContainer)
      return drawPath(mission->GetTargetCorners(position, wayPointTracker->waypointsContainer->waypoints,
                                                wayPointTracker->currentWaypoint()));
    return drawPath(guideLine.empty() ? mission->GetTargetCorners(position) : guideLine);
  }
  if (const auto goal = CustomGpsGoal())
    return drawPath(guideLine.empty() ? NavMeshController::Instance()->GetCorners(position, *goal) : guideLine);
  CleanUpLines();
}

void MapController::CleanUpLines() { ShowParts(lines, false); }

void MapController::drawPath(const std::vector<vec3>& corners) {
  constexpr float secondsAhead = 2.5f;
  constexpr float kmhToMetresPerSecond = 0.278f;
  constexpr float lineWidth = 16;
  CleanUpLines();
  if (corners.empty()) return;

  // The arrow points to the first corner that is more than `secondsAhead` away.
  const auto* car = Car() ? Car()->Get<VKX_CarControllerV3>() : nullptr;
  const float minArrowDistance = secondsAhead * (car ? car->speed * kmhToMetresPerSecond : 0);
  for (size_t i = 1; i < corners.size() && guideArrow; ++i) {
    guideArrowTargetPosition = {corners[i].x, guideArrow->transform->WorldPosition().y, corners[i].z};
    if (glm::distance(corners[i], corners[0]) > minArrowDistance) break;
  }

  for (size_t i = 0; i + 1 < corners.size(); ++i) {
    const vec3 from = getProjectPointOnMap(corners[i]), to = getProjectPointOnMap(corners[i + 1]),
               direction = to - from;
    if (i == lines.size()) {
      SceneObject* added = NewMarker(linePrefab);
      if (!added) return;
      if (i) added->SetSiblingIndex(lines.back()->SiblingIndex() + 1);  // below the markers
      lines.push_back(added);
    }
    Rect& line = static_cast<Rect&>(*lines[i]->transform);
    line.SetSize({glm::length(direction), lineWidth});
    line.SetPosition((from + to) * 0.5f);
    line.SetRotation(FromEuler({0, 0, glm::degrees(std::atan2(direction.y, direction.x))}));
    lines[i]->SetActive(true);
  }
}
