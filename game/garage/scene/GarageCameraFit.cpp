// The field of view: as narrow as the car in focus allows.
#include "engine/physics/Collider.h"
#include "engine/platform/Window.h"
#include "game/gameplay/GameplayManager.h"
#include "game/garage/scene/GarageCameraControl.h"
#include "game/garage/scene/GarageCarPreviews.h"
#include "game/vehicles/CarManager.h"

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

namespace {

// All fits run under this one tag, so that a new one can stop the one before.
constexpr const char* fitTag = "FOVAdjustment";
constexpr float narrowest = 55, widest = 90, step = 0.5f;  // degrees; a step each frame

// The object itself counts as well, not just its parents.
bool Below(const SceneObject* object, std::string_view name) {
  for (; object; object = object->Parent())
    if (object->name == name) return true;
  return false;
}

// The car is matched by name, up through the parents of each object tagged Player. Null if none of
// its parts whose name starts with Top has a collider.
const Collider* TopOf(const SceneObject& car) {
  for (const SceneObject* object : FindAllByTag("Player"))
    if (object->name.starts_with("Top") && Below(object, car.name))
      if (const Collider* collider = object->Get<Collider>()) return collider;
  return nullptr;
}

bool InGarage() {
  return GameplayManager::IsAvailable() && GameplayManager::Instance()->gameState == GameState::IN_GARAGE;
}

}  // namespace

void GarageCameraControl::SetCameraFOV(float fov) {
  // All cameras get the same angle, so switching between them does not change the zoom.
  for (const auto& camera : {mainCarCamera, unownedCarCamera, upgradeCamera, customizeCamera})
    if (camera) camera->fieldOfView = fov;
  for (const auto* cameras : {&displayCarCameras, &displayCarCustomizeCameras})
    for (const auto& camera : *cameras)
      if (camera) camera->fieldOfView = fov;
}

void GarageCameraControl::ResetCameraFOV() {
  _currentFoV = _initialFieldOfView;
  SetCameraFOV(_currentFoV);
}

bool GarageCameraControl::IsTargetVisible(const Camera* camera, vec3 point) {
  if (!camera) return false;
  const vec3 at = camera->ToScreen(point);
  const vec2 size = Window::Size();
  // A point behind the camera can still land within the window's width and height, hence the test
  // of z.
  return at.x >= 0 && at.x <= size.x && at.y >= 0 && at.y <= size.y && at.z > 0;
}

void GarageCameraControl::OnGarageCameraAdjusted() {
  EventManager::Instance()->PropagateEvent(EventType::GarageCameraFieldOfViewEnd);
}

void GarageCameraControl::StartFit() {
  // Two fits at once would both change _currentFoV, each against the other. The old one is stopped
  // even if the object is inactive and no new one begins.
  StopRoutine(fitTag);
  if (object->Active()) Run(FitCar(), fitTag);
}

Routine GarageCameraControl::FitCar() {
  co_await NextFrame();
  if (!InGarage()) co_await NextFrame();
  const GarageCarViewState& state = *GarageCarViewState::Instance();
  if (state.CurrentViewType == FullGarage) co_return;
  const GarageCarPreviews& cars = *GarageCarPreviews::Instance();
  const bool display = state.CurrentViewType == DisplayCar || state.CurrentViewType == DisplayCarCustomize;
  // The car that belongs to the view must have been spawned; the one measured below is the focused
  // car.
  if (!(display ? cars.GetSpawnedDisplayCar(state.CurrentlyFocusedDisplayCar) : cars.GetMostRecentlySpawnedMainCar()))
    co_return LogWarning("AdjustFieldOfViewToFitCar: carObject is null, cannot adjust camera FOV");
  const SceneObject* focused = cars.GetCurrentFocusedCar();
  if (!focused)
    co_return LogWarning("AdjustFieldOfViewToFitCar: currentlyFocusedCar is null, cannot adjust camera FOV");
  const Collider* top = TopOf(*focused);
  if (!top || !masterCamera) {
    const auto car = CarManager::Available() ? CarManager::Instance()->currentCar : nullptr;
    co_return Log("No bottom : {} :  or no garage camera.", car ? car->object->name : "Unknown");
  }
  // The point asked for lies far out on the positive side of all three axes, so the answer is the
  // collider's outermost point in that direction, with z weighing most. This one point stands for
  // the whole car in the visibility test.
  co_await ChangeFieldOfView(top->ClosestPoint({1e10f, 1e10f, 1e12f}));
}

Routine GarageCameraControl::ChangeFieldOfView(vec3 corner) {
  const auto change = [this](float by) {
    _currentFoV += by;
    SetCameraFOV(_currentFoV);
  };
  const auto visible = [this, corner] { return IsTargetVisible(masterCamera.Get(), corner); };
  // Remembered before the loop below lifts the angle to 55, because afterwards it could no longer
  // be told. Starting from 50, that loop takes ten frames.
  const bool tooNarrow = _currentFoV < narrowest;
  for (; _currentFoV < narrowest; co_await NextFrame()) change(step);
  // Outside the garage it goes on only if the angle was too narrow at first and the corner is now
  // in view; nothing is left to change then but the end is still announced. This return announces
  // nothing.
  if ((!tooNarrow || !visible()) && !InGarage()) co_return;
  // An angle that was wide enough narrows while the corner is in view: from 70 down to 55 takes at
  // most 30 frames. Otherwise it widens until the corner comes into view or 90 is reached. One
  // that was just lifted to 55 is never narrowed again.
  if (!tooNarrow && visible())
    for (; _currentFoV > narrowest && visible(); co_await NextFrame()) change(-step);
  else
    for (; _currentFoV < widest && !visible(); co_await NextFrame()) change(step);
  OnGarageCameraAdjusted();
}
