// The pin that the player sets on the full map, and the route to it.
#include "engine/platform/Input.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"

REGISTER(MapController::MaximizedMapTapCatcher)

namespace {

constexpr float maxTapTime = 0.45f;   // seconds
constexpr float maxTapMovement = 14;  // pixels

}  // namespace

// On the way to a passenger, a taxi tour shows a route without having a current mission. A live race removes the pin on
// the grid already: later, RemovePin() would hide the guide arrow that appears after the countdown.
bool MapController::CanSetPin() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return !game || !(game->currentMission || game->CurrentRide() || game->InOnlineRace());
}

void MapController::MaximizedMapTapCatcher::OnPointerDown(const PointerEvent& event) {
  _downPos = event.position;
  _downTime = Time::RealNow();
}

void MapController::MaximizedMapTapCatcher::OnPointerUp(const PointerEvent& event) {
  const bool tap =
      Time::RealNow() - _downTime <= maxTapTime && glm::distance(event.position, _downPos) <= maxTapMovement;
  if (tap && Controller) Controller->HandleMaximizedMapTap(event.position);
}

void MapController::MaximizedMapTapCatcher::Submit() {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (canvas && crosshair && Controller)
    Controller->HandleMaximizedMapTap(canvas->ToPixels(vec2(crosshair->WorldPosition())));
}

void MapController::MaximizedMapTapCatcher::OnUpdate() {
  constexpr float speed = 900;  // canvas units per second
  constexpr float margin = 40;  // canvas units that the crosshair keeps from the edge of the view
  const bool isFocused = Focused() == this;
  ShowPart(crosshair, isFocused && CanSetPin());
  ScrollView* view = Controller ? Controller->maxlView.Get() : nullptr;
  if (!isFocused || !crosshair || !view) return;
  if (const vec2 direction(Input::Axis("Horizontal"), Input::Axis("Vertical")); direction != vec2(0)) {
    const vec2 toOffset(1, -1);  // the offset of a scroll view counts downwards
    const vec2 wantedOffset = view->Offset() + (aside + direction * speed * Time::unscaledDelta) * toOffset;
    view->SetVelocity(vec2(0));
    view->SetOffset(wantedOffset);
    const vec2 maxAside = GetRect().Extent() * 0.5f - margin;
    aside = glm::clamp((wantedOffset - view->Offset()) * toOffset, -maxAside, maxAside);
  }
  crosshair->SetWorldPosition(GetRect().ToWorld(vec3(GetRect().Low() + GetRect().Extent() * 0.5f + aside, 0)));
}

void MapController::HandleMaximizedMapTap(vec2 pixel) {
  constexpr float pinRadius = 44;  // map units
  if (!maximized || !mapObjectContainer || !CanSetPin()) return;
  UpdateTerrainInfo();
  if (terrainSize.x <= 1 || terrainSize.z <= 1) return;
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return;
  const vec2 positionOnMap(mapObjectContainer->FromWorld(vec3(canvas->FromPixels(pixel), 0)));
  if (_hasCustomGps && glm::distance(positionOnMap, vec2(getProjectPointOnMap(_customGpsWorldPos))) <= pinRadius)
    return ClearCustomGpsPin();
  // Fractions of the terrain, the inverse of getProjectPointOnMap(). Taps slightly beyond its edge still count. In the
  // north, where the bay is, they may be farther out, because the route leads to the nearest street.
  constexpr float tolerance = 0.15f, northTolerance = 0.35f;
  const float east = (mapSize / 2 - positionOnMap.x) / mapSize, north = (mapSize / 2 + positionOnMap.y) / mapSize;
  if (east < -tolerance || east > 1 + tolerance || north < -tolerance || north > 1 + northTolerance) return;
  SetCustomGpsPin(terrainTopLeft + vec3(east, 0, north) * terrainSize);
}

std::optional<vec3> MapController::CustomGpsPin() const {
  return _hasCustomGps ? std::optional(_customGpsWorldPos) : std::nullopt;
}

std::optional<vec3> MapController::CustomGpsGoal() const {
  return _hasCustomGps && _customGpsGoal ? std::optional(_customGpsGoal->transform->WorldPosition()) : std::nullopt;
}

void MapController::SetCustomGpsPin(vec3 worldPoint) {
  _customGpsWorldPos = worldPoint;
  _hasCustomGps = true;
  EnsureCustomGpsMarker();
  if (_customGpsMarker) _customGpsMarker->SetActive(true);
  if (!_customGpsGoal) _customGpsGoal = new SceneObject("CustomGPS_Goal");
  _customGpsGoal->transform->SetWorldPosition(ground::OnMesh(worldPoint, Navigation::anyDistance).value_or(worldPoint));
  skipFrameCounter = skipFrameLimit + 1;  // shows the route immediately
  if (WayPointTracker* tracker = Car() ? Car()->Get<WayPointTracker>() : nullptr)
    tracker->CreatePathLineOnGround(_customGpsGoal.Get());
}

void MapController::ClearCustomGpsPin() {
  const bool hadPin = _hasCustomGps;
  RemovePin();
  if (WayPointTracker* tracker = hadPin && Car() ? Car()->Get<WayPointTracker>() : nullptr)
    tracker->DestroyPathLineOnGround();
  CleanUpLines();
}

void MapController::RemovePin() {
  _hasCustomGps = false;
  if (_customGpsMarker) _customGpsMarker->SetActive(false);
  if (_drivingGuideArrowFromCustomGps && !updateguideArrow && guideArrow) guideArrow->SetActive(false);
  _drivingGuideArrowFromCustomGps = false;
}

void MapController::UpdateCustomGpsPinAndArrow(vec3 car) {
  constexpr float pinReached = 24;                    // metres to the pin
  constexpr float streetReached = 8;                  // metres to the street next to it
  constexpr float distantPinRadius = rimRadius - 16;  // map units from the car to a pin outside the minimap
  if (!_hasCustomGps) return;
  if (!CanSetPin()) return RemovePin();  // the line on the road now belongs to a mission or a race
  const vec3 goal = CustomGpsGoal().value_or(_customGpsWorldPos);  // a pin among houses is reached from the street
  if (ground::FlatLength(_customGpsWorldPos - car) <= pinReached || ground::FlatLength(goal - car) <= streetReached)
    return ClearCustomGpsPin();
  EnsureCustomGpsMarker();
  if (_customGpsRect) {
    vec3 positionOnMap = getProjectPointOnMap(_customGpsWorldPos);
    PullToRim(positionOnMap, distantPinRadius);
    _customGpsRect->SetPosition(positionOnMap);
    _customGpsRect->SetWorldRotation(quat(1, 0, 0, 0));
    // The pin pulses, and is a little smaller on the full map.
    const float size = (1 + 0.1f * float(std::sin(5.5 * Time::RealNow()))) * (maximized ? 0.82f : 1);
    _customGpsRect->SetScale({size, size, 1});
  }
  if (updateguideArrow || !guideArrow) return;
  _drivingGuideArrowFromCustomGps = true;
  if (!guideArrow->ActiveSelf()) guideArrow->SetActive(true);
}
