#include "engine/platform/Input.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

void VKX_CarControllerV3::ReadPlayerInputs() {
  if (VKX_Settings::Instance().ByKeyboard()) ReadKeys();
  if (permanentGas) gasInput = 1;
}

void VKX_CarControllerV3::ReadKeys() {
  const VKX_Settings& keys = VKX_Settings::Instance();
  const float pedals = Input::Axis(keys.verticalInput);
  gasInput = std::max(pedals, 0.f);
  brakeInput = std::max(-pedals, 0.f);
  steerInput = Input::Axis(keys.horizontalInput);
  handbrakeInput = Input::Held(keys.handbrakeKey) ? 1 : 0;
  useBoost = Input::Held(keys.boostKey);
  if (useBoost) UseNOS(false);

  if (Input::Pressed(keys.engineKey)) KillOrStartEngine();
  if (Input::Pressed(keys.lowBeamKey)) lowBeamHeadLightsOn = !lowBeamHeadLightsOn;
  highBeamHeadLightsOn = Input::Held(keys.highBeamKey);
  const std::pair<const std::string&, IndicatorsOn> indicators[] = {{keys.rightIndicatorKey, IndicatorsOn::Right},
                                                                    {keys.leftIndicatorKey, IndicatorsOn::Left},
                                                                    {keys.hazardKey, IndicatorsOn::All}};
  for (const auto& [key, side] : indicators)
    if (Input::Pressed(key)) {
      indicatorsOn = indicatorsOn == side ? IndicatorsOn::Off : side;
      indicatorTimer = 0;
    }

  NGear = Input::Held(keys.neutralKey);
  if (!NGear && direction == 0) direction = 1;  // a gear change while neutral was held has left the car in neutral
  if (keys.useAutomaticGear) return;
  if (Input::Pressed(keys.shiftUpKey)) GearShiftUp();
  if (Input::Pressed(keys.shiftDownKey)) GearShiftDown();
}

void VKX_CarControllerV3::TurnSteeringWheel() {
  if (!SteeringWheel || !FrontLeftWheelCollider) return;
  vec3 axis(0);
  axis[int(steeringWheelRotateAround)] = 1;
  const float turn = FrontLeftWheelCollider->wheelCollider().steerAngle * steeringWheelAngleMultiplier;
  SteeringWheel->transform->SetRotation(orgSteeringWheelRot * glm::angleAxis(glm::radians(-turn), axis));
}
