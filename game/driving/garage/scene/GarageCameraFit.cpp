// Fits the focused car between the panels, as large as possible, whichever side the camera sees.
#include "engine/draw/FieldOfView.h"
#include "engine/draw/MeshRenderer.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/GarageCameraControl.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

namespace {

constexpr const char* fitTag = "FOVAdjustment";
constexpr float minFieldOfView = 55, maxFieldOfView = 90, fieldOfViewStep = 0.5f;  // degrees; one step per frame

// How much of each side the panels and margins cover, in UI units. The values follow from car_info.json and
// car_shop.json in content/templates/ui: if a panel gets larger there, adapt them here, or it covers the car.
struct Insets {
  float left, right, top, bottom;
};
Insets PanelInsets() { return Screen::IsPortrait() ? Insets{48, 48, 760, 670} : Insets{484, 224, 128, 272}; }

// The size of the screen in UI units, computed like Canvas::Scale().
vec2 CanvasSize() {
  constexpr vec2 landscape = Canvas::defaultSize, portrait(landscape.y, landscape.x);
  const vec2 size(Screen::Size()), reference = Screen::IsPortrait() ? portrait : landscape;
  return size / std::min(size.x / reference.x, size.y / reference.y);
}

// Half the height of the view, in metres, one metre in front of the camera.
float HalfHeight(float fieldOfView) {
  return std::tan(glm::radians(VerticalFieldOfView(fieldOfView, CanvasSize().x / CanvasSize().y) / 2));
}

struct CarExtent {
  float radius = 0;  // metres from the centre to the farthest corner, seen from above
  float height = 0;  // metres
};
CarExtent ExtentOf(const SceneObject& car) {
  Bounds body;
  for (const MeshRenderer* renderer : car.AllInChildren<MeshRenderer>()) body.Add(renderer->WorldBounds());
  if (body.Empty()) return {};
  return {glm::length(vec2(body.Size().x, body.Size().z)) / 2, body.Size().y};
}

}  // namespace

// Leaves out the cameras for the cars on display: AimBetweenPanels() sets their field of view.
void GarageCameraControl::SetCameraFOV(float fov) {
  for (const auto& camera : {mainCarCamera, unownedCarCamera, upgradeCamera, customizeCamera})
    if (camera) camera->fieldOfView = fov;
}

void GarageCameraControl::ResetCameraFOV() {
  _currentFoV = _initialFieldOfView;
  SetCameraFOV(_currentFoV);
}

bool GarageCameraControl::IsTargetVisible(const Camera* camera, vec3 point) {
  if (!camera) return false;
  const vec3 screenPosition = camera->ToScreen(point);
  const vec2 size = Screen::Size();
  return screenPosition.x >= 0 && screenPosition.x <= size.x && screenPosition.y >= 0 && screenPosition.y <= size.y &&
         screenPosition.z > 0;
}

void GarageCameraControl::OnGarageCameraAdjusted() {
  EventManager::Instance()->PropagateEvent(EventType::GarageCameraFieldOfViewEnd);
}

void GarageCameraControl::StartFit() {
  StopRoutine(fitTag);
  if (object->Active()) Run(FitCar(), fitTag);
}

Routine GarageCameraControl::FitCar() {
  co_await NextFrame();
  if (!GameplayManager::IsIn(GameState::IN_GARAGE)) co_await NextFrame();  // the player may be about to enter it
  const GarageCarViewState& state = *GarageCarViewState::Instance();
  if (state.CurrentViewType == FullGarage) co_return;
  const GarageCarPreviews& cars = *GarageCarPreviews::Instance();
  const SceneObject* spawned = GarageCarViewState::IsDisplayView(state.CurrentViewType)
                                   ? cars.GetSpawnedDisplayCar(state.CurrentlyFocusedDisplayCar)
                                   : cars.GetMostRecentlySpawnedMainCar();
  if (!spawned) co_return LogWarning("AdjustFieldOfViewToFitCar: carObject is null, cannot adjust camera FOV");
  const SceneObject* focused = cars.GetCurrentFocusedCar();
  if (!focused)
    co_return LogWarning("AdjustFieldOfViewToFitCar: currentlyFocusedCar is null, cannot adjust camera FOV");
  if (ExtentOf(*focused).radius == 0 || !masterCamera) {
    const VKX_CarControllerV3* car = CurrentCar();
    co_return Log("No bottom : {} :  or no garage camera.", car ? car->object->name : "Unknown");
  }
  co_await ChangeFieldOfView();
}

// Points the camera past the car, so that the car appears in the middle of the free area. In portrait orientation the
// camera is also farther away. The cars on display stand near the walls, so there it has a wider view instead.
void GarageCameraControl::AimBetweenPanels() {
  const GarageViewType type = GarageCarViewState::Instance()->CurrentViewType;
  VirtualCamera* view = CameraOf(type);
  if (!view || !view->lookAt || view == fullGarageCamera.Get()) return;
  const Framing& framing = originals.emplace(view, Framing{view->lookOffset, view->transform->Scale()}).first->second;
  float distanceScale = Screen::IsPortrait() ? 1.4f : 1;
  if (GarageCarViewState::IsDisplayView(type)) {
    view->fieldOfView = glm::degrees(2 * std::atan(distanceScale * HalfHeight(_currentFoV)));
    distanceScale = 1;
  }
  view->transform->SetScale(framing.scale * vec3(distanceScale, 1, distanceScale));
  const vec3 car = view->lookAt->ToWorld(framing.lookOffset);
  const vec3 cameraPosition = view->Position(), ahead = glm::normalize(car - cameraPosition);
  const vec3 across = glm::normalize(glm::cross(vec3(0, 1, 0), ahead)), up = glm::cross(ahead, across);
  const float metresPerUnit = 2 * glm::distance(car, cameraPosition) * HalfHeight(view->fieldOfView) / CanvasSize().y;
  const Insets insets = PanelInsets();
  const vec2 offset = vec2(insets.left - insets.right, insets.bottom - insets.top) / 2.f * metresPerUnit;  // metres
  view->lookOffset = view->lookAt->FromWorld(car - across * offset.x - up * offset.y);
}

bool GarageCameraControl::CarFits() const {
  const VirtualCamera* view = CameraOf(GarageCarViewState::Instance()->CurrentViewType);
  const SceneObject* car = GarageCarPreviews::Instance()->GetCurrentFocusedCar();
  if (!view || !car) return true;
  const CarExtent extent = ExtentOf(*car);
  const Insets insets = PanelInsets();
  const vec2 canvas = CanvasSize();  // in UI units
  // The area between the panels. Both sides are fractions of the canvas's height.
  const vec2 freeArea = (canvas - vec2(insets.left + insets.right, insets.top + insets.bottom)) / canvas.y;
  const float distance =
      std::max(glm::distance(view->Position(), car->transform->WorldPosition()), extent.radius + 0.1f);
  const float halfHeight = HalfHeight(view->fieldOfView);
  // Compares tangents: of half the angle that the car fills at most, and of half the angle that the free area covers.
  return extent.radius / std::sqrt(distance * distance - extent.radius * extent.radius) <= halfHeight * freeArea.x &&
         extent.height / 2 / (distance - extent.radius) <= halfHeight * freeArea.y;
}

// Narrows the view as long as the car fits, or widens it until it does.
Routine GarageCameraControl::ChangeFieldOfView() {
  if (!GameplayManager::IsIn(GameState::IN_GARAGE)) co_return;
  if (CarFits()) {
    for (; _currentFoV > minFieldOfView && CarFits(); co_await NextFrame())
      SetCameraFOV(_currentFoV -= fieldOfViewStep);
    if (!CarFits()) SetCameraFOV(_currentFoV += fieldOfViewStep);  // the last step was too much
  } else {
    for (; _currentFoV < maxFieldOfView && !CarFits(); co_await NextFrame())
      SetCameraFOV(_currentFoV += fieldOfViewStep);
  }
  OnGarageCameraAdjusted();
}
