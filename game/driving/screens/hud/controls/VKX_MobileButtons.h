#pragma once
#include "game/driving/screens/hud/controls/VKX_UIController.h"
#include "game/driving/screens/hud/controls/VKX_UIJoystick.h"
#include "game/driving/screens/hud/controls/VKX_UISteeringWheelController.h"

class VKX_CarControllerV3;

// The on-screen controls: shows those of the chosen scheme, and passes their input to the player's car.
class VKX_MobileButtons : public Component {
 public:
  Ref<VKX_UIController> gasButton, gradualGasButton, brakeButton, leftButton, rightButton, handbrakeButton, NOSButton,
      NOSButtonSteeringWheel;
  Ref<VKX_UISteeringWheelController> steeringWheel;
  Ref<SceneObject> gearButton;
  Ref<VKX_UIJoystick> joystick;
  Ref<Text> nosText;  // price of nitro
  Ref<Slider> nosTank;
  float gasInput = 0, brakeInput = 0, leftInput = 0, rightInput = 0, steeringWheelInput = 0, handbrakeInput = 0,
        gyroInput = 0, joystickInput = 0;
  bool canUseNos = false;
  vec2 orgBrakeButtonPos{0};

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(VKX_MobileButtons, Component, gasButton, gradualGasButton, brakeButton, leftButton, rightButton,
          handbrakeButton, NOSButton, NOSButtonSteeringWheel, steeringWheel, gearButton, joystick, nosText, nosTank)

 private:
  void ShowScheme();
  void FadeForKeys();
  void ReadControls();
  bool NitroKeyPressed() const;
  void ShowNitro(const VKX_CarControllerV3& car);
  // Whether the player was told that they can't pay for nitro. Reset when the button is released.
  bool nitroRefused = false;
};
