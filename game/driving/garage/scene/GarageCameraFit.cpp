// The car in focus stands between the panels, as large as it fits there from every side.
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/Opening.h"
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
constexpr float narrowest = 55, widest = 90, step = 0.5f;  // degrees; a step each frame

// What panels and margins take from each side, in units of the page. These are the sizes that car_info.json and
// car_shop.json in content/templates/ui give them: when a panel grows there, the car stands behind it until its number
// follows.
struct Taken {
  float left, right, top, bottom;
};
Taken ByPanels() { return Screen::Upright() ? Taken{48, 48, 760, 670} : Taken{484, 224, 128, 272}; }

// The size of the page in its own units, by the rule of Canvas::Scale().
vec2 Page() {
  constexpr vec2 beside = Canvas::usual, upright(beside.y, beside.x);
  const vec2 size(Screen::Size()), least = Screen::Upright() ? upright : beside;
  return size / std::min(size.x / least.x, size.y / least.y);
}

// Half the height of the picture, a metre ahead of the camera.
float HalfHeight(float fieldOfView) { return std::tan(glm::radians(Opening(fieldOfView, Page().x / Page().y) / 2)); }

struct Girth {
  float reach = 0, height = 0;  // metres: from its middle to its farthest corner on the ground; from floor to roof
};
Girth GirthOf(const SceneObject& car) {
  Bounds body;
  for (const MeshRenderer* renderer : car.AllInChildren<MeshRenderer>()) body.Add(renderer->WorldBounds());
  if (body.Empty()) return {};
  return {glm::length(vec2(body.Size().x, body.Size().z)) / 2, body.Size().y};
}

}  // namespace

void GarageCameraControl::SetCameraFOV(float fov) {
  for (int i = 0; i < GarageCarViewState::views; ++i)
    if (VirtualCamera* camera = CameraOf(GarageViewType(i)); camera && GarageViewType(i) != FullGarage)
      camera->fieldOfView = fov;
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
  const vec2 size = Screen::Size();
  return at.x >= 0 && at.x <= size.x && at.y >= 0 && at.y <= size.y && at.z > 0;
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
  if (!GameplayManager::IsIn(GameState::IN_GARAGE)) co_await NextFrame();
  const GarageCarViewState& state = *GarageCarViewState::Instance();
  if (state.CurrentViewType == FullGarage) co_return;
  const GarageCarPreviews& cars = *GarageCarPreviews::Instance();
  const bool display = GarageCarViewState::IsStand(state.CurrentViewType);
  if (!(display ? cars.GetSpawnedDisplayCar(state.CurrentlyFocusedDisplayCar) : cars.GetMostRecentlySpawnedMainCar()))
    co_return LogWarning("AdjustFieldOfViewToFitCar: carObject is null, cannot adjust camera FOV");
  const SceneObject* focused = cars.GetCurrentFocusedCar();
  if (!focused)
    co_return LogWarning("AdjustFieldOfViewToFitCar: currentlyFocusedCar is null, cannot adjust camera FOV");
  if (GirthOf(*focused).reach == 0 || !masterCamera) {
    const VKX_CarControllerV3* car = CarAtHand();
    co_return Log("No bottom : {} :  or no garage camera.", car ? car->object->name : "Unknown");
  }
  co_await ChangeFieldOfView();
}

// Aims past the car, so that the car is in the middle of the free area. For an upright picture the camera steps back.
void GarageCameraControl::AimBetweenPanels() {
  VirtualCamera* view = CameraOf(GarageCarViewState::Instance()->CurrentViewType);
  if (!view || !view->lookAt || view == fullGarageCamera.Get()) return;
  const Set& set = views.emplace(view, Set{view->lookOffset, view->transform->Scale()}).first->second;
  const float back = Screen::Upright() ? 1.4f : 1;
  view->transform->SetScale(set.scale * vec3(back, 1, back));
  const vec3 car = view->lookAt->ToWorld(set.lookOffset);
  const vec3 from = view->Place(), ahead = glm::normalize(car - from);
  const vec3 across = glm::normalize(glm::cross(vec3(0, 1, 0), ahead)), up = glm::cross(ahead, across);
  const float unit = 2 * glm::distance(car, from) * HalfHeight(view->fieldOfView) / Page().y;
  const Taken taken = ByPanels();
  const vec2 aside = vec2(taken.left - taken.right, taken.bottom - taken.top) / 2.f * unit;  // metres
  view->lookOffset = view->lookAt->FromWorld(car - across * aside.x - up * aside.y);
}

bool GarageCameraControl::CarFits() const {
  const VirtualCamera* view = CameraOf(GarageCarViewState::Instance()->CurrentViewType);
  const SceneObject* car = GarageCarPreviews::Instance()->GetCurrentFocusedCar();
  if (!view || !car) return true;
  const Girth girth = GirthOf(*car);
  const Taken taken = ByPanels();
  const vec2 page = Page(), free = (page - vec2(taken.left + taken.right, taken.top + taken.bottom)) / page.y;
  const float distance = std::max(glm::distance(view->Place(), car->transform->WorldPosition()), girth.reach + 0.1f);
  const float half = HalfHeight(_currentFoV);
  return girth.reach / std::sqrt(distance * distance - girth.reach * girth.reach) <= half * free.x &&
         girth.height / 2 / (distance - girth.reach) <= half * free.y;
}

Routine GarageCameraControl::ChangeFieldOfView() {
  const auto change = [this](float by) {
    _currentFoV += by;
    SetCameraFOV(_currentFoV);
  };
  const bool wasTooNarrow = _currentFoV < narrowest;
  for (; _currentFoV < narrowest; co_await NextFrame()) change(step);
  if (wasTooNarrow && CarFits()) co_return OnGarageCameraAdjusted();
  if (!GameplayManager::IsIn(GameState::IN_GARAGE)) co_return;
  if (CarFits()) {
    for (; _currentFoV > narrowest && CarFits(); co_await NextFrame()) change(-step);
    if (!CarFits()) change(step);
  } else {
    for (; _currentFoV < widest && !CarFits(); co_await NextFrame()) change(step);
  }
  OnGarageCameraAdjusted();
}
