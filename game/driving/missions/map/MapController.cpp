// Positions on the map, the minimap that follows the car, and the full map that opens from it.
#include "game/driving/missions/map/MapController.h"

#include "engine/platform/Device.h"
#include "engine/platform/Input.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/TargetGenerator.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/map/Terrain.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"

REGISTER(MapController)
REGISTER(Terrain)

namespace {

// The picture that tools/city/map/Map.cpp paints. Both values are fractions of its height.
constexpr float terrainFraction = 0.908203125f;  // size of the city in the picture
constexpr float artworkWidth = 0.875f;           // width of the picture

constexpr float fullScale = 2.25f;        // scale of the full map, compared with the minimap
constexpr float fullMarkerScale = 0.62f;  // scale of the markers on the full map
constexpr float ExpandedMapBrightness = 0.88f;
constexpr float windowCorners = 28;  // canvas units: corner radius of the mask around the full map
// Canvas units from the window's frame to the full map: left, bottom, right, top.
constexpr vec4 windowInset{35, 17, 35, 14};

Colour Dimmed(Colour c, float factor) { return {c.r * factor, c.g * factor, c.b * factor, c.a}; }

// "iPhone7,2" is an iPhone 6.
bool IsOldIPhone() {
  constexpr std::string_view kind = "iPhone";
  const std::string& model = Device::Profile().model;
  return model.starts_with(kind) && std::atoi(model.c_str() + kind.size()) <= 7;
}

// Makes a rectangle a child of `parent`, and stretches it to fill the parent except for the inset.
void FillParent(Rect& rect, SceneObject* parent, vec4 inset) {
  rect.object->SetParent(parent, false);
  rect.SetScale(vec3(1));
  rect.SetPivot(vec2(0.5f));
  rect.SetStretch(true);
  rect.SetInset(inset);
}

}  // namespace

SceneObject* MapController::Car() {
  const TargetGenerator* targets = TargetGenerator::Instance();  // null while the game shuts down
  return targets ? targets->source() : nullptr;
}

void MapController::UpdateTerrainInfo() {
  const SceneObject* ground = FindByTag("terrain");
  if (!ground) return;
  terrainTopLeft = ground->transform->WorldPosition();
  if (const Terrain* terrain = ground->Get<Terrain>()) terrainSize = terrain->size;
}

// East is on the left, because the container is seen from behind.
vec3 MapController::getProjectPointOnMap(vec3 worldPoint) const {
  const auto fraction = [&](int axis) {
    return terrainSize[axis] > 0 ? (worldPoint[axis] - terrainTopLeft[axis]) / terrainSize[axis] : 0;
  };
  return {mapSize / 2 - fraction(0) * mapSize, fraction(2) * mapSize - mapSize / 2, 0};
}

vec3 MapController::getOffsetPoint(vec3 worldPoint) const {
  const vec3 position = getProjectPointOnMap(worldPoint);
  return {position.x, -position.y, 0};
}

void MapController::projectTargetOnMap(vec3 worldPoint, SceneObject* marker, float rotation) const {
  marker->transform->SetPosition(getProjectPointOnMap(worldPoint));
  marker->transform->SetScale(vec3(vec2(MarkerScale()), 1));
  marker->transform->SetWorldRotation(FromEuler({0, 0, rotation}));
}

float MapController::MarkerScale() const { return maximized ? fullMarkerScale : 1; }

void MapController::OnCreate() {
  constexpr int pooledLines = 25;
  StrictSingleton::OnCreate();
  if (linePrefab && mapObjectContainer)
    for (int i = 0; i < pooledLines; ++i) lines.push_back(NewMarker(linePrefab));
  CleanUpLines();
  sourceObject = NewMarker(sourcePrefab);
  ShowPart(closeIconButton, false);
}

void MapController::OnStart() {
  StrictSingleton::OnStart();
  LayOutArtwork();
  if (!guideArrow)
    if (const auto* arrow = Find<GuideArrowControl>(Inactive::Include)) guideArrow = arrow->object;
  UpdateTerrainInfo();
  if (sourceObject) projectTargetOnMap(vec3(0), sourceObject.Get(), 0);
  InitializeModernMapEnhancements();
  if (IsOldIPhone()) skipFrameLimit = 60;
}

void MapController::LayOutArtwork() {
  const float height = mapSize / terrainFraction, width = artworkWidth * height;
  if (mapObjectContainer) mapObjectContainer->SetSize({5 * width, 5 * height});  // the exact size doesn't matter
  const auto layOut = [](Rect& rect, vec2 at, vec2 size) {
    rect.SetPosition(vec3(at, 0));
    rect.SetSize(size);
  };
  for (const auto& overlay : mapColorOverlays)
    if (overlay) layOut(*overlay, vec2(0), {width, height});
  if (mapImg) {
    layOut(mapImg->GetRect(), vec2(0), {width, height});
    _mapArtworkColor = mapImg->colour;
  }
  if (mapUnderlay) {  // the sea, which extends beyond the picture
    layOut(mapUnderlay->GetRect(), {6.59f, 9}, {1.73f * width, 1.9f * height});
    _mapUnderlayColor = mapUnderlay->colour;
  }
}

void MapController::OnLateUpdate() {
  const SceneObject* car = Car();
  if (!car) return;
  const vec3 position = car->transform->WorldPosition();
  const float yaw = ToEuler(car->transform->WorldRotation()).y;
  if (maximized)
    ShowHowToPin();
  else
    adjustMap(position, yaw);
  if (sourceObject) Place(*sourceObject, *car);
  if (updateOpponentPosition) UpdateOpponentPositionMarker();
  if (updateCollectiblePosition) UpdateCollectiblePositionMarker();
  UpdateTargets();
  UpdateCustomGpsPinAndArrow(position);
  TurnGuideArrow();
  const bool isRouteDue = skipFrameCounter > skipFrameLimit;
  skipFrameCounter = isRouteDue ? 0 : skipFrameCounter + 1;
  if (isRouteDue) RefreshRoute();
}

// The display always opens with the minimap.
void MapController::OnDisable() { minimizing(); }

void MapController::adjustMap(vec3 car, float yaw) {
  if (minimapFrame) minimapFrame->SetPosition(getOffsetPoint(car));
  if (minimapFrameRotate) {
    minimapFrameRotate->SetWorldRotation(FromEuler({0, 0, yaw}));
    minimapFrameRotate->SetAt(vec2(0));
  }
  const float angle = glm::radians(yaw);
  if (_northPinRect) _northPinRect->SetAt(rimRadius * vec2(-std::sin(angle), std::cos(angle)));
}

void MapController::TurnGuideArrow() {
  constexpr float turnRate = 6;  // per second
  if (!guideArrow || !(updateguideArrow || _drivingGuideArrowFromCustomGps)) return;
  Transform& arrow = *guideArrow->transform;
  const vec3 here = arrow.WorldPosition(), pin(_customGpsWorldPos.x, here.y, _customGpsWorldPos.z);
  const vec3 target = updateguideArrow ? guideArrowTargetPosition : pin;
  if (const vec3 way = target - here; glm::dot(way, way) > 0.01f)
    arrow.SetWorldRotation(glm::slerp(arrow.WorldRotation(), LookRotation(way), Clamp01(turnRate * Time::delta)));
}

void MapController::ShowMinimap(bool show) {
  if (!show) minimizing();
  ShowPart(mapDisplay, show);
  ShowPart(minimapBorder, show);
}

// minimizing() has to undo everything that is changed here.
void MapController::maxmizing() {
  if (maximized || !Car() || !maxlView || !minimapFrameRotate || !minimapFrame || !mapObjectContainer) return;
  maximized = true;
  if (AndroidBackButtonHandler::Available())
    AndroidBackButtonHandler::Instance()->RegisterDialog(Action<>(this, &MapController::minimizing));
  ShowPart(maximizedMapWindowUnderlay, true);
  ShowPart(minimapBorder, false);
  ShowPart(closeIconButton, true);
  SetExpandedMapArtwork(true);

  minimapLayout = {maxlView->GetRect().Inset(), actualMask ? actualMask->radius : 0, minimapFrameRotate->Size()};
  FillParent(maxlView->GetRect(), maximizedScaleRef.Get(), windowInset);
  maxlView->object->SetSiblingIndex(0);  // behind its controls
  if (actualMask) actualMask->radius = windowCorners;
  mapObjectContainer->SetScale({fullScale, fullScale, 1});
  minimapFrame->SetPosition(vec3(0));
  minimapFrameRotate->SetRotation(quat(1, 0, 0, 0));
  if (mapImg) minimapFrameRotate->SetSize(mapImg->GetRect().Size() * fullScale);
  maxlView->horizontal = maxlView->vertical = maxlView->interactable = true;
  RecenterOnCar();

  RefreshDistrictLabelPositions();
  ShowPart(_districtLabelsRoot, true);
  ShowPart(_maximizedControlsRoot, true);
  if (!_tapCatcher) return;
  _tapCatcher->interactable = true;
  if (!Input::PointerReleased()) Control::SetFocus(_tapCatcher.Get());  // opened with a key: arrow keys move the map
}

void MapController::minimizing() {
  if (!maximized) return;
  maximized = false;
  if (_tapCatcher) _tapCatcher->interactable = false;
  if (AndroidBackButtonHandler::Available())
    AndroidBackButtonHandler::Instance()->UnregisterDialog(Action<>(this, &MapController::minimizing));
  ShowPart(maximizedMapWindowUnderlay, false);
  ShowPart(closeIconButton, false);
  ShowPart(_districtLabelsRoot, false);
  ShowPart(_maximizedControlsRoot, false);
  ShowPart(minimapBorder, mapDisplay && mapDisplay->ActiveSelf());
  SetExpandedMapArtwork(false);

  maxlView->horizontal = maxlView->vertical = maxlView->interactable = false;
  maxlView->SetVelocity(vec2(0));
  FillParent(maxlView->GetRect(), mapDisplay.Get(), minimapLayout.inset);
  maxlView->object->SetSiblingIndex(0);
  if (actualMask) actualMask->radius = minimapLayout.corners;
  mapObjectContainer->SetScale(vec3(1));
  minimapFrameRotate->SetSize(minimapLayout.turnedSize);
  if (const SceneObject* car = Car())
    adjustMap(car->transform->WorldPosition(), ToEuler(car->transform->WorldRotation()).y);
}

void MapController::RecenterOnCar() {
  const SceneObject* car = Car();
  if (!maximized || !car) return;
  const vec3 position = getProjectPointOnMap(car->transform->WorldPosition());
  minimapFrameRotate->SetAt(fullScale * vec2(position.x, -position.y));
  maxlView->SetVelocity(vec2(0));
  maxlView->SetOffset(maxlView->Offset());  // stops at the edge of the map
  if (_tapCatcher) _tapCatcher->aside = vec2(0);
}

void MapController::SetExpandedMapArtwork(bool expanded) {
  const float brightness = expanded ? ExpandedMapBrightness : 1;
  if (mapImg) mapImg->colour = Dimmed(_mapArtworkColor, brightness);
  if (mapUnderlay) mapUnderlay->colour = Dimmed(_mapUnderlayColor, brightness);
}
