#pragma once
#include "engine/motion/Tween.h"
#include "game/Game.h"

class VKX_Camera;

// A trigger below a course, for cars that have fallen off it.
class CarFallingDetector : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(CarFallingDetector, Component)
};

// A trigger beside a ramp, for cars that have missed the jump.
class CarOffJumpDetector : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(CarOffJumpDetector, Component)
};

// Raises the chase camera while something is inside the trigger, for a better view ahead.
class CameraAdjustDetector : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(CameraAdjustDetector, Component)

 private:
  void RaiseCamera(bool raised);
  Ref<VKX_Camera> playerCam;
  Tween cameraTween;
};
