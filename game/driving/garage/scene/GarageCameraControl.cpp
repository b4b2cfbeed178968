#include "game/driving/garage/scene/GarageCameraControl.h"

#include "engine/interface/Finger.h"
#include "engine/platform/Input.h"
#include "game/driving/garage/scene/CarDragDisabler.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"

REGISTER(GarageCamera)
REGISTER(GarageCameraControl)

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

void GarageCamera::OnCameraAnimationEnd() {
  EventManager::Instance()->PropagateEvent(EventType::GarageCameraAnimationEnd);
}

void GarageCameraControl::OnCreate() {
  instance = this;
  if (masterCamera) _initialFieldOfView = _currentFoV = masterCamera->fieldOfView;
}

void GarageCameraControl::OnStart() {
  GarageCarViewState& state = *GarageCarViewState::Instance();
  state.OnGarageViewTypeChanged.Add(this, &GarageCameraControl::OnViewChanged);
  OnViewChanged(state.CurrentViewType, state.CurrentViewType, GarageCarViewState::noSlot);
  EventManager::Instance()->AddListener(this);
}

void GarageCameraControl::OnEventHappend(EventType eventType) {
  if (eventType == EventType::GarageCameraAnimationEnd || eventType == EventType::MainCarChanged) StartFit();
}

void GarageCameraControl::OnViewChanged(GarageViewType, GarageViewType newType, int slot) {
  // Start over with the field of view if another listener has already changed the view again.
  if (GarageCarViewState::Instance()->CurrentViewType != newType) ResetCameraFOV();
  const auto showSlotCameras = [&](int index, bool display, bool customize) {
    if (size_t(index) < displayCarCameras.size()) ShowPart(displayCarCameras[index], display);
    if (size_t(index) < displayCarCustomizeCameras.size()) ShowPart(displayCarCustomizeCameras[index], customize);
  };
  if (_lastFocusedDisplayCar != GarageCarViewState::noSlot)
    showSlotCameras(_lastFocusedDisplayCar, /*display*/ false, /*customize*/ false);
  if (slot != GarageCarViewState::noSlot) {
    _lastFocusedDisplayCar = slot;
    showSlotCameras(slot, newType == DisplayCar, newType == DisplayCarCustomize);
  }
  for (int i = 0; i < GarageCarViewState::views; ++i)
    if (const auto type = GarageViewType(i); !GarageCarViewState::IsDisplayView(type))
      ShowPart(Ref(CameraOf(type)), type == newType);
  ShowParts(objectsToEnableInUnownedCarsView, newType == UnownedCar);
  ShowParts(objectsToDisableInUnownedCarsView, newType != UnownedCar);
}

VirtualCamera* GarageCameraControl::CameraOf(GarageViewType type) const {
  const auto ofFocusedSlot = [](const std::vector<Ref<VirtualCamera>>& cameras) {
    const size_t index = size_t(GarageCarViewState::Instance()->CurrentlyFocusedDisplayCar);
    return index < cameras.size() ? cameras[index].Get() : nullptr;
  };
  switch (type) {
    case MainCar:
      return mainCarCamera.Get();
    case UnownedCar:
      return unownedCarCamera.Get();
    case DisplayCar:
      return ofFocusedSlot(displayCarCameras);
    case DisplayCarCustomize:
      return ofFocusedSlot(displayCarCustomizeCameras);
    case Upgrade:
      return upgradeCamera.Get();
    case Customize:
      return customizeCamera.Get();
    case FullGarage:
      return fullGarageCamera.Get();
  }
  return nullptr;
}

void GarageCameraControl::Turn(float pathSpeed) {
  if (VirtualCamera* camera = CameraOf(GarageCarViewState::Instance()->CurrentViewType))
    camera->pathPosition += pathSpeed * Time::delta;
}

// A press becomes a drag after dragDetectTime.
void GarageCameraControl::DetectDrag(int pointer) {
  _mouseDownTimer += Time::delta;
  if (pointer < 0 || HorizontalScrollSnapRovanta::BeingDragged || UI::CarDragDisabler::IsDragging) {
    _isDragging = _isDraggingCheck = false;
    return;
  }
  if (_isDragging) return;
  if (!_isDraggingCheck) {
    _isDraggingCheck = true;
    _mouseDownTimer = 0;
  } else if (_mouseDownTimer >= dragDetectTime) {
    _isDragging = true;
    _initialX = _oldX = Input::PointerPosition(pointer).x;
  }
}

void GarageCameraControl::OnUpdate() {
  const GarageViewType type = GarageCarViewState::Instance()->CurrentViewType;
  const int pointer = PointerOutsideUI();
  DetectDrag(pointer);
  if (_isDragging) EventManager::Instance()->PropagateEvent(EventType::GarageCameraInputRecieved);
  if (type == FullGarage)
    Turn(fullGarageCameraRotateSpeed);
  else if (_isDragging)
    FollowDrag(Input::PointerPosition(pointer).x);

  const auto* cars = GarageCarPreviews::IfAvailable();
  const int car = cars ? cars->GetCurrentFocusedCarId() : -1;
  if (car != fittedCar) StartFit();
  fittedCar = car;
  AimBetweenPanels();
}

// A drag that changes direction is measured from its turning point.
void GarageCameraControl::FollowDrag(float x) {
  if (std::abs(x - _initialX) < _threshold) return;
  const bool hasTurned = (_direction == 1 && x < _oldX) || (_direction == -1 && x > _oldX);
  if (hasTurned) _initialX = _oldX;
  if (x != _initialX) {
    _direction = x > _initialX ? 1 : -1;
    Turn(float(_direction) * mainCameraRotateSpeed);
  }
  _oldX = x;
}
