#pragma once
#include "engine/interface/Pointer.h"
#include "game/Game.h"

// An on-screen steering wheel, which returns to the centre by itself.
class VKX_UISteeringWheelController : public Widget, public PointerTarget {
 public:
  float steeringWheelAngle = 0, steeringWheelMaximumsteerAngle = 270;  // degrees, clockwise
  float steeringWheelResetPosSpeed = 1200;                             // degrees per second
  float steeringWheelCenterDeadZoneRadius = 5;                         // pixels
  float steeringWheelTempAngle = 0;  // degrees between the top of the wheel and the finger, in the last frame
  float steeringWheelNewAngle = 0;   // the same in this frame
  bool steeringWheelPressed = false;
  vec2 steeringWheelCenter{0}, steeringWheelTouchPos{0};
  float input = 0;  // −1 to 1

  bool TakesPress() const override { return true; }
  bool TakesDrag() const override { return true; }
  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override { steeringWheelTouchPos = event.position; }
  void OnPointerUp(const PointerEvent&) override { steeringWheelPressed = false; }
  void OnUpdate() override;
  void OnDisable() override {
    steeringWheelPressed = false;
    steeringWheelAngle = input = 0;
  }
  MEMBERS(VKX_UISteeringWheelController, Widget, steeringWheelMaximumsteerAngle, steeringWheelResetPosSpeed,
          steeringWheelCenterDeadZoneRadius)

 private:
  void Turn();
  static float AngleFromUp(vec2 direction);  // 0 to 180 degrees, on either side
};
