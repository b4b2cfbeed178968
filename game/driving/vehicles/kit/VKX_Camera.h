#pragma once
#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Views from behind, from the hood, from beside a wheel, from beside the road, from the front, and from above.
enum class CameraMode { TPS, FPS, WHEEL, FIXED, CINEMATIC, TOP };

// Mounting points for cameras on a car.
class VKX_HoodCamera : public Component {
 public:
  MEMBERS(VKX_HoodCamera, Component)
};
class VKX_WheelCamera : public Component {
 public:
  MEMBERS(VKX_WheelCamera, Component)
};

// The driving camera: behind the car by default, also on its hood or beside a wheel, and from outside as on television.
// Its object is the rig. The camera itself sits below it, on a pivot that carries the shake of hits.
//   VKX_Camera.cpp: the view from behind, switching views   CameraViews.cpp: all other views, looking around
//   CameraSight.cpp: keeps the view of the car clear
class VKX_Camera : public Component {
 public:
  static constexpr int order = 50;  // after the cars have moved

  bool isRendering = true;
  Ref<VKX_CarControllerV3> playerCar;
  Ref<Transform> companion;  // a person running to the car or away from it, who is kept in view too
  float playerSpeed = 0;     // km/h; follows the car's speed with a delay
  vec3 playerVelocity{0};    // m/s along the car's own axes
  Ref<Camera> thisCam;
  Ref<SceneObject> pivot;
  CameraMode cameraMode = CameraMode::TPS, lastCameraMode = CameraMode::TPS;
  bool useHoodCameraMode = true, useWheelCameraMode = true, useFixedCameraMode = false, useCinematicCameraMode = false,
       useTopCameraMode = false;
  bool useOrbitInTPSCameraMode = true, useOrbitInHoodCameraMode = true;
  bool useOcclusion = true;     // avoids what would hide the car
  bool OverrideCamera = false;  // keeps the wheel view even if the car is hidden
  bool useAutoChangeCamera = false;
  float autoChangeCameraTimer = 0;
  int direction = 1, lastDirection = 1;  // of the car: 1 ahead, -1 in reverse
  // The view from behind. The car's VKX_CameraConfig sets distance and height. While driving, FastEffect changes them
  // unless `isHeld`, and keeps the maximum field of view at its `usualView` or more.
  static constexpr float usualPitch = 12;  // degrees
  float TPSDistance = 6, TPSHeight = 2, TPSRotationDamping = 4;
  bool isHeld = false;               // a ramp or a goal moves the camera, so FastEffect doesn't
  float TPSHeightDamping = 4;        // no effect: the camera follows the car's height at once
  float TPSTiltMaximum = 2;          // degrees
  float TPSTiltMultiplier = 0.2f;    // factor on the tilt
  float TPSTiltAngle = 0;            // degrees
  float TPSYawAngle = 0;             // degrees
  float TPSPitchAngle = usualPitch;  // degrees
  float targetFieldOfView = 60;      // degrees
  float TPSMinimumFOV = 55;          // degrees, at a standstill
  float TPSMaximumFOV = 65;          // degrees, from 150 km/h on and with nitro
  float hoodCameraFOV = 65;          // degrees
  float wheelCameraFOV = 60;         // degrees
  int cameraSwitchCount = 0;         // the CameraMode that ChangeCamera() chose last
  float orbitX = 0, orbitY = 0, minOrbitY = -10, maxOrbitY = 60;  // degrees
  float orbitXSpeed = 7.5f, orbitYSpeed = 5;                      // times `perPixel` of Orbit()
  float orbitResetTimer = 0;
  bool besideWindow = false;  // a window covers the middle of the screen, so the car is shown beside it

  void SetPlayerCar(VKX_CarControllerV3* car) { SetTarget(car); }
  void SetTarget(VKX_CarControllerV3* car);
  void RemoveTarget();
  void ChangeCamera(CameraMode mode, bool overrideCamera) {
    cameraMode = mode;
    OverrideCamera = overrideCamera;
  }
  void ChangeCamera();  // switches to the next available view
  void ResetCamera();
  void Pose(bool wanted);  // shows the car beside the results

  void OnCreate() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisable() override { ShowFollowers(true); }
  MEMBERS(VKX_Camera, Component, thisCam, pivot, useHoodCameraMode, useWheelCameraMode, useFixedCameraMode,
          useCinematicCameraMode, useTopCameraMode, useOrbitInTPSCameraMode, useOrbitInHoodCameraMode, useOcclusion,
          useAutoChangeCamera, TPSPitchAngle, TPSMaximumFOV)

 private:
  void UpdateView();
  void UpdateChaseView();         // from behind
  quat TurnViaSide(quat wanted);  // an intermediate rotation, if the camera has to turn far
  void UpdateHoodView();
  void UpdateWheelView();
  void UpdateRoadsideView();
  void UpdateCinematicView();
  void UpdateTopView();
  void UpdateResultView();
  vec3 ResultEye(float corner, vec3 offset) const;
  float FreeFraction(vec3 eye, float distance) const;
  void ChooseResultCorner(vec3 offset);
  void Orbit();
  void LookFrom(vec3 position);
  // Turns the camera so that the car appears at `seen`, given as tangents to the right and up.
  void FrameCarAt(vec2 seen);
  void ShakeFromSpeed();
  void UpdatePivot();               // shows speed, slides and hits
  float WallOffset(vec3 position);  // metres to the right that keep the camera away from walls
  void ClipForeground();
  float AdjustForTrees(float clear) const;
  void Shake(VKX_CarControllerV3* car, const Collision& collision);
  SceneObject* Mount(CameraMode mode) const;
  void AttachTo(SceneObject* mount);  // null detaches it
  bool IsAvailable(CameraMode mode) const;
  float FieldOfView() const;                       // in degrees, at which the current view starts
  static float FreeDistance(vec3 from, vec3 way);  // metres until something of the city blocks it
  vec3 AvoidObstacles(vec3 car, vec3 wanted);
  vec3 RaiseAboveCar(vec3 eye) const;
  // Followers are cars close behind the player, where the camera is.
  void HideFollowers(vec3 car, vec3 eye);
  void Hide(SceneObject& part);  // with the rest of its car
  void ShowFollowers(bool all);  // if not `all`, only those that are out of the way again

  vec3 collisionPos{0};              // by how much hits, landings and upshifts have moved the pivot; fades away
  vec3 collisionVector{0};           // the last hit, along the camera's axes
  quat collisionRot{1, 0, 0, 0};     // by how far hits have turned it; fades away
  quat currentRotation{1, 0, 0, 0};  // of the chase view, which follows that of the car
  float hitShake = 0;                // what is left of the shake after a hit
  float slideOffset = 0;             // metres to the side, in a slide
  float speedEffect = 0;             // 0 to 1
  float wallOffset = 0;              // metres to the side
  float lag = 0;                     // metres that the camera lags behind
  float companionAngle = 0;          // degrees from the car towards the companion
  int lastGear = 0;
  float jumpDrop = 0;   // metres below the usual position, during a jump
  float fallSpeed = 0;  // m/s of the car
  // The way around an obstacle: current and target angle beside and above the usual position, in degrees, and the
  // fraction of the usual distance.
  vec2 detour{0}, detourTarget{0};
  float distanceFraction = 1;
  float turnVia = 0;      // degrees from the car's heading via which the camera turns round; 0: it doesn't
  vec3 roadside{0};       // position of the camera beside the road; 0: not chosen yet
  float swayTime = 0;     // seconds
  float besideBlend = 0;  // 0 to 1: how far the camera has moved to show the car beside a window
  struct HiddenMesh {
    Ref<MeshRenderer> mesh;
    double until;
  };
  std::vector<HiddenMesh> hiddenMeshes;  // cars close behind the player, where the camera is
  bool posing = false;                   // shows the car beside the results
  int orbitPointer = -1;                 // the mouse button or finger that looks around; -1: none
  vec2 pointerPosition{0};               // of `orbitPointer`, in the last frame
  double viewStart = 0;                  // when it started to show this car or its results
  float resultCorner = 0;                // camera angle at the results, in degrees from the front of the car
};

// Adapts the driving camera to the size of its car.
class VKX_CameraConfig : public Component {
 public:
  bool automatic = true;  // true uses the size of the car's meshes, false the values below
  float distance = 5.55f, height = 1.55f;

  void UpdateCameraPosition();
  Bounds GetCarBounds() const;
  void SetCameraSettings() const;  // only for the player's car
  void OnEnable() override;
  MEMBERS(VKX_CameraConfig, Component, automatic, distance, height)
};
