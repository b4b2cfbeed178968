#pragma once
#include "engine/draw/Camera.h"
#include "engine/draw/MeshRenderer.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

enum class CameraMode { TPS, FPS, WHEEL, FIXED, CINEMATIC, TOP };

// Places on a car where a camera may sit.
class VKX_HoodCamera : public Component {
 public:
  MEMBERS(VKX_HoodCamera, Component)
};
class VKX_WheelCamera : public Component {
 public:
  MEMBERS(VKX_WheelCamera, Component)
};

// The driving camera: behind the car by default, also on its hood or beside a wheel, and from outside as on television.
// Its object is the rig; the camera hangs below it on a pivot that carries the shake of hits.
//   VKX_Camera.cpp: behind the car, the choice of a view   CameraViews.cpp: all others, looking around
class VKX_Camera : public Component {
 public:
  static constexpr int order = 50;  // after the cars have moved

  bool isRendering = true;
  Ref<VKX_CarControllerV3> playerCar;
  Ref<Transform> companion;  // who runs to the car or away from it: he is seen, too, as long as he is there
  float playerSpeed = 0;     // km/h
  vec3 playerVelocity{0};    // m/s along the car's own axes
  Ref<Camera> thisCam;
  Ref<SceneObject> pivot;
  CameraMode cameraMode = CameraMode::TPS, lastCameraMode = CameraMode::TPS;
  bool useHoodCameraMode = true, useWheelCameraMode = true, useFixedCameraMode = false, useCinematicCameraMode = false,
       useTopCameraMode = false;
  bool useOrbitInTPSCameraMode = true, useOrbitInHoodCameraMode = true;
  bool useOcclusion = true, OverrideCamera = false;  // override: stays beside the wheel even when the car is hidden
  bool useAutoChangeCamera = false;
  float autoChangeCameraTimer = 0;
  int direction = 1, lastDirection = 1;  // of the car: 1 ahead, -1 in reverse
  // Behind the car. Its VKX_CameraConfig sets distance and height; with `automatic`, which no car has so far, it sets
  // the other values for this view, too. FastEffect moves distance and height unless a ramp or a goal holds the camera,
  // and makes the widest view at least its `usualView`.
  static constexpr float usualPitch = 12;  // degrees
  float TPSDistance = 6, TPSHeight = 2, TPSRotationDamping = 4;
  bool isHeld = false;
  float TPSHeightDamping = 4;  // no effect: the camera follows the car's height at once
  float TPSTiltMaximum = 2, TPSTiltMultiplier = 0.2f, TPSTiltAngle = 0, TPSYawAngle = 0, TPSPitchAngle = usualPitch;
  float targetFieldOfView = 60, TPSMinimumFOV = 55, TPSMaximumFOV = 65, hoodCameraFOV = 65, wheelCameraFOV = 60;
  int cameraSwitchCount = 0;
  float orbitX = 0, orbitY = 0, minOrbitY = -10, maxOrbitY = 60;  // degrees
  float orbitXSpeed = 7.5f, orbitYSpeed = 5;                      // times `perPixel` of Orbit()
  float orbitResetTimer = 0;
  bool besideWindow = false;  // a window covers the middle of the picture: the car is shown beside it, from outside

  void SetPlayerCar(VKX_CarControllerV3* car) { SetTarget(car); }
  void SetTarget(VKX_CarControllerV3* car);
  void RemoveTarget();
  void ChangeCamera(CameraMode mode, bool overrideCamera) {
    cameraMode = mode;
    OverrideCamera = overrideCamera;
  }
  void ChangeCamera();  // to the next view that there is
  void ResetCamera();
  void Pose(bool wanted);  // the car is shown off from ahead, in the left half of the picture

  void OnCreate() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisable() override { ShowFollowers(true); }
  MEMBERS(VKX_Camera, Component, thisCam, pivot, useHoodCameraMode, useWheelCameraMode, useFixedCameraMode,
          useCinematicCameraMode, useTopCameraMode, useOrbitInTPSCameraMode, useOrbitInHoodCameraMode, useOcclusion,
          useAutoChangeCamera, TPSPitchAngle, TPSMaximumFOV)

 private:
  void Show();  // as the present view does
  void Follow();
  quat RoundCar(quat wanted);  // what it turns to first
  void OverHood();
  void BesideWheel();
  void FromRoadside();
  void AroundCar();
  void FromAbove();
  void BesideResult();
  void Orbit();
  void LookFrom(vec3 place);
  void ShowAt(vec2 seen);  // turns aside, so that the car appears there; tangents to the right and up
  void Tremble();
  void FeelPace();                // moves the pivot and opens the view
  float BesideWalls(vec3 place);  // metres to the right that keep it off them
  void SeePast();
  float BesideTrees(float clear) const;
  void Shake(VKX_CarControllerV3* car, const Collision& collision);
  SceneObject* Mount(CameraMode mode) const;
  void HangOn(SceneObject* mount);  // none: on nothing
  bool Offers(CameraMode mode) const;
  float FieldOfView() const;                  // degrees, with which the present view begins
  static float FreeWay(vec3 from, vec3 way);  // metres until something of the city is in it
  vec3 KeepClear(vec3 car, vec3 wanted);
  vec3 OverCar(vec3 eye) const;
  void HideFollowers(vec3 car, vec3 eye);
  void Hide(SceneObject& part);  // with the rest of its car
  void ShowFollowers(bool all);  // else only cars that are out of the way again

  vec3 collisionPos{0}, collisionVector{0};
  quat collisionRot{1, 0, 0, 0}, currentRotation{1, 0, 0, 0};
  float index = 0;     // what is left of the shake after a hit
  float shift = 0;     // metres to the side, in a slide
  float rush = 0;      // 0 to 1: how much of the car's pace is felt
  float offWalls = 0;  // metres to the side
  float behind = 0;    // metres that the car has left it behind
  float toPerson = 0;  // degrees from the car towards the companion
  int lastGear = 0;
  float sinks = 0, falls = 0;  // in a leap: metres below its usual place; m/s of the car
  // Where something is in the way: degrees beside and above the usual place, the same that it is going to, and the
  // share of its distance.
  vec2 lift{0}, evades{0};
  float reach = 1;
  float swings = 0;  // degrees from the car's heading, by way of which it turns round; 0: it does not
  vec3 standing{0};  // at the roadside
  float swung = 0;   // seconds around the car
  float aside = 0;   // 0 to 1: how far it is on its way to the place beside a window
  struct Unseen {
    Ref<MeshRenderer> mesh;
    double until;
  };
  std::vector<Unseen> unseen;  // of cars close behind the player, where the camera is
  bool posing = false;
  int turnedBy = -1;       // the mouse or finger that looks around; -1: none
  vec2 pointer{0};         // where it was
  double follows = 0;      // since when
  float resultCorner = 0;  // where the camera stands at a result: degrees from ahead of the car
};

// Fits the driving camera to the size of the car it sits on.
class VKX_CameraConfig : public Component {
 public:
  bool automatic = true;  // by the size of the car's meshes; else by the values below
  float distance = 5.55f, height = 1.55f;

  void UpdateCameraPosition();
  Bounds GetCarBounds() const;
  void SetCameraSettings() const;  // of the player's car only
  void OnEnable() override;
  MEMBERS(VKX_CameraConfig, Component, automatic, distance, height)
};
