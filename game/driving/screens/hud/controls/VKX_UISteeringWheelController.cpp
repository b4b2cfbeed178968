#include "game/driving/screens/hud/controls/VKX_UISteeringWheelController.h"

#include "game/driving/vehicles/kit/VKX_Settings.h"

REGISTER(VKX_UISteeringWheelController)

float VKX_UISteeringWheelController::AngleFromUp(vec2 direction) {
  return glm::degrees(std::atan2(std::abs(direction.x), direction.y));
}

void VKX_UISteeringWheelController::OnPointerDown(const PointerEvent& event) {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return;
  steeringWheelCenter = canvas->ToPixels(GetRect().Middle());
  steeringWheelTouchPos = event.position;
  steeringWheelTempAngle = AngleFromUp(steeringWheelTouchPos - steeringWheelCenter);
  steeringWheelPressed = true;
}

void VKX_UISteeringWheelController::Turn() {
  const vec2 fromCentre = steeringWheelTouchPos - steeringWheelCenter;
  steeringWheelNewAngle = AngleFromUp(fromCentre);
  // On the right half of the wheel the angle grows clockwise, on the left half anticlockwise.
  if (glm::length(fromCentre) > steeringWheelCenterDeadZoneRadius)
    steeringWheelAngle += (fromCentre.x > 0 ? 1 : -1) * (steeringWheelNewAngle - steeringWheelTempAngle);
  steeringWheelAngle = glm::clamp(steeringWheelAngle, -steeringWheelMaximumsteerAngle, steeringWheelMaximumsteerAngle);
  steeringWheelTempAngle = steeringWheelNewAngle;
}

void VKX_UISteeringWheelController::OnUpdate() {
  if (VKX_Settings::Instance().mobileController != MobileController::SteeringWheel) return;
  if (steeringWheelPressed)
    Turn();
  else
    steeringWheelAngle = MoveTowards(steeringWheelAngle, 0, steeringWheelResetPosSpeed * Time::delta);
  transform->SetAngles({0, 0, -steeringWheelAngle});
  input = std::nearbyint(steeringWheelAngle / steeringWheelMaximumsteerAngle * 100) / 100;
}
