#pragma once
#include "engine/draw/Camera.h"
#include "engine/motion/VirtualCamera.h"
#include "game/driving/garage/scene/GarageCarViewState.h"

// Raises an event at the end of the camera flight that opens the garage. content/clips/garage_entry.json calls it.
class GarageCamera : public Component {
 public:
  void OnCameraAnimationEnd();
  MEMBERS(GarageCamera, Component, OnCameraAnimationEnd)
};

// Activates the camera that belongs to the current view of the garage. Dragging turns the camera around the car, and
// the field of view adapts to the size of the car.
//   GarageCameraFit.cpp: the field of view
class GarageCameraControl : public Component, public Tandrel::IEventNotifiable {
 public:
  using GarageViewType = GarageCarViewState::GarageViewType;

  Ref<VirtualCamera> mainCarCamera, unownedCarCamera, upgradeCamera, customizeCamera, fullGarageCamera;
  std::vector<Ref<VirtualCamera>> displayCarCameras, displayCarCustomizeCameras;  // one per display slot
  std::vector<Ref<SceneObject>> objectsToEnableInUnownedCarsView, objectsToDisableInUnownedCarsView;
  float mainCameraRotateSpeed = 0.5f, fullGarageCameraRotateSpeed = 0.01f;  // fraction of the camera path per second
  float dragDetectTime = 0.1f;                                              // seconds until a press counts as a drag

  static GarageCameraControl* Instance() { return instance.Get(); }
  Camera* MasterCamera() const { return masterCamera.Get(); }
  void SetCameraFOV(float fov);
  void ResetCameraFOV();
  static bool IsTargetVisible(const Camera* camera, vec3 point);
  void OnGarageCameraAdjusted();
  void OnEventHappend(Tandrel::EventType eventType) override;

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(GarageCameraControl, Component, masterCamera, mainCarCamera, unownedCarCamera, upgradeCamera, customizeCamera,
          fullGarageCamera, displayCarCameras, displayCarCustomizeCameras, objectsToEnableInUnownedCarsView,
          objectsToDisableInUnownedCarsView, mainCameraRotateSpeed, fullGarageCameraRotateSpeed, dragDetectTime)

 private:
  void OnViewChanged(GarageViewType oldType, GarageViewType newType, int slot);
  VirtualCamera* CameraOf(GarageViewType type) const;
  void DetectDrag(int pointer);
  void Turn(float pathSpeed);
  void FollowDrag(float x);
  void StartFit();
  void AimBetweenPanels();
  bool CarFits() const;
  Routine FitCar();
  Routine ChangeFieldOfView();

  static inline Ref<GarageCameraControl> instance;
  Ref<Camera> masterCamera;
  int _lastFocusedDisplayCar = GarageCarViewState::noSlot;
  int fittedCar = -1;  // id of the car to which the field of view was last fitted
  struct Framing {
    vec3 lookOffset, scale;
  };
  std::map<const VirtualCamera*, Framing> originals;  // as set by content, before AimBetweenPanels() adjusts them
  float _initialFieldOfView = 60, _currentFoV = 60;

  static constexpr float _threshold = 10;  // pixels that a drag has to cover before it turns the camera
  float _mouseDownTimer = 0;               // seconds since the press
  float _initialX = 0;                     // where the drag began or last changed its direction, in pixels
  float _oldX = 0;                         // where the pointer was before
  bool _isDraggingCheck = false;           // set while the pointer is held
  bool _isDragging = false;
  int _direction = 0;  // of the drag: 1 = right, −1 = left
};
