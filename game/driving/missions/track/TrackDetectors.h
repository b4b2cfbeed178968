#pragma once
#include "engine/motion/Tween.h"
#include "game/Game.h"

class VKX_Camera;

// A space below a course: a car that gets there has fallen off it.
class CarFallingDetector : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(CarFallingDetector, Component)
};

// A space beside a ramp: a car that gets there has missed it.
class CarOffJumpDetector : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(CarOffJumpDetector, Component)
};

// Lifts the camera behind the car while something is inside: there is more to see ahead.
class CameraAdjustDetector : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(CameraAdjustDetector, Component)

 private:
  void Look(bool lifted);
  Ref<VKX_Camera> playerCam;
  Tween looking;
};
