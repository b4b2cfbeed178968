// The pin that the player sets on the full map, and the route to it.
#include "engine/platform/Input.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(MapController::MaximizedMapTapCatcher)

namespace {

constexpr float maxTapTime = 0.45f, maxTapMovement = 14;  // seconds, pixels
constexpr float roadHeight = 85.25f;  // metres; just above `ground` of the city's plan (tools/city/Plan.h)

// A taxi tour has no current mission until somebody gets in, but the route to the next passenger is shown.
bool IsGuidedElsewhere() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game && (game->currentMission || game->CurrentRide());
}

bool InLiveRaceNow(const SceneObject* car) {
  const auto* controller = car ? car->Get<VKX_CarControllerV3>() : nullptr;
  return controller && controller->liveRaceStatus == LiveRaceStatus::InRace;
}

}  // namespace

bool MapController::TakesPin() { return !IsGuidedElsewhere() && !InLiveRaceNow(Car()); }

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
  if (canvas && cross && Controller) Controller->HandleMaximizedMapTap(canvas->ToPixels(vec2(cross->WorldPosition())));
}

void MapController::MaximizedMapTapCatcher::OnUpdate() {
  constexpr float speed = 900, margin = 40;  // canvas units per second, canvas units
  const bool used = Focused() == this;
  ShowPart(cross, used);
  ScrollView* view = Controller ? Controller->maxlView.Get() : nullptr;
  if (!used || !cross || !view) return;
  if (const vec2 way(Input::Axis("Horizontal"), Input::Axis("Vertical")); way != vec2(0)) {
    const vec2 down(1, -1);  // offsets count downwards
    const vec2 wanted = view->Offset() + (aside + way * speed * Time::unscaledDelta) * down;
    view->SetVelocity(vec2(0));
    view->SetOffset(wanted);
    const vec2 room = GetRect().Extent() * 0.5f - margin;
    aside = glm::clamp((wanted - view->Offset()) * down, -room, room);
  }
  cross->SetWorldPosition(GetRect().ToWorld(vec3(GetRect().Low() + GetRect().Extent() * 0.5f + aside, 0)));
}

void MapController::HandleMaximizedMapTap(vec2 pixel) {
  constexpr float pinRadius = 44;  // map units
  if (!maximized || !mapObjectContainer || !TakesPin()) return;
  UpdateTerrainInfo();
  if (terrainSize.x <= 1 || terrainSize.z <= 1) return;
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return;
  const vec2 place(mapObjectContainer->FromWorld(vec3(canvas->FromPixels(pixel), 0)));
  if (_hasCustomGps && glm::distance(place, vec2(getProjectPointOnMap(_customGpsWorldPos))) <= pinRadius)
    return ClearCustomGpsPin();
  // Fractions of the terrain, the inverse of getProjectPointOnMap(). Taps slightly beyond its edge still count. In the
  // north, where the bay is, they may be farther out, because the route leads to the nearest street.
  constexpr float beyond = 0.15f, beyondNorth = 0.35f;
  const float east = (mapSize / 2 - place.x) / mapSize, north = (mapSize / 2 + place.y) / mapSize;
  if (east < -beyond || east > 1 + beyond || north < -beyond || north > 1 + beyondNorth) return;
  SetCustomGpsPin({terrainTopLeft.x + east * terrainSize.x, roadHeight, terrainTopLeft.z + north * terrainSize.z});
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
  DropPin();
  if (WayPointTracker* tracker = hadPin && Car() ? Car()->Get<WayPointTracker>() : nullptr)
    tracker->DestroyPathLineOnGround();
  CleanUpLines();
}

void MapController::DropPin() {
  _hasCustomGps = false;
  if (_customGpsMarker) _customGpsMarker->SetActive(false);
  if (std::exchange(_drivingGuideArrowFromCustomGps, false) && !updateguideArrow && guideArrow)
    guideArrow->SetActive(false);
}

void MapController::UpdateCustomGpsPinAndArrow(vec3 car) {
  constexpr float pinReached = 24, streetReached = 8;  // metres to the pin, and to the street next to it
  constexpr float inside = rimRadius - 16;             // map units
  if (!_hasCustomGps) return;
  if (!TakesPin()) return DropPin();                               // the line now leads somewhere else
  const vec3 goal = CustomGpsGoal().value_or(_customGpsWorldPos);  // a pin among houses is reached from the street
  if (ground::FlatLength(_customGpsWorldPos - car) <= pinReached || ground::FlatLength(goal - car) <= streetReached)
    return ClearCustomGpsPin();
  EnsureCustomGpsMarker();
  if (_customGpsRect) {
    vec3 place = getProjectPointOnMap(_customGpsWorldPos);
    PullToRim(place, inside);
    _customGpsRect->SetPosition(place);
    _customGpsRect->SetWorldRotation(quat(1, 0, 0, 0));
    // The pin pulses, and is a little smaller on the full map.
    const float size = (1 + 0.1f * float(std::sin(5.5 * Time::RealNow()))) * (maximized ? 0.82f : 1);
    _customGpsRect->SetScale({size, size, 1});
  }
  if (updateguideArrow || !guideArrow) return;
  _drivingGuideArrowFromCustomGps = true;
  if (!guideArrow->ActiveSelf()) guideArrow->SetActive(true);
}
