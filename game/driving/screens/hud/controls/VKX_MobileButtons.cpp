#include "game/driving/screens/hud/controls/VKX_MobileButtons.h"

#include "engine/platform/Input.h"
#include "engine/play/PlayScript.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/RacePrompts.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"

REGISTER(VKX_MobileButtons)

namespace {

float Of(const Ref<VKX_UIController>& control) { return control ? control->input : 0; }
Rect& Place(const Ref<VKX_UIController>& control) { return static_cast<Rect&>(*control->transform); }

bool Touched() {
  for (int pointer = 0; pointer < Input::pointers; ++pointer)
    if (Input::PointerHeld(pointer)) return true;
  return false;
}

// The next race begins as the last one was driven, and the first one without buttons where no screen feels fingers.
// Scripts see them: they play phones, too.
bool& ByKeys() {
  static bool byKeys = !Input::HasTouch() && !PlayScript::playing;
  return byKeys;
}

}  // namespace

void VKX_MobileButtons::OnEnable() {
  if (Group* group = Get<Group>()) group->alpha = ByKeys() ? 0 : 1;
}

void VKX_MobileButtons::OnStart() {
  if (VKX_Settings::Instance().controllerType == ControllerType::Mobile) {
    if (brakeButton) orgBrakeButtonPos = Place(brakeButton).At();
    return;
  }
  for (const auto& control : {gasButton, gradualGasButton, brakeButton, leftButton, rightButton, handbrakeButton,
                              NOSButton, NOSButtonSteeringWheel})
    ShowPart(control, false);
  ShowPart(steeringWheel, false);
  ShowPart(gearButton, false);
  ShowPart(joystick, false);
  SetEnabled(false);
}

void VKX_MobileButtons::ShowScheme() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  const MobileController scheme = settings.mobileController;
  const bool wheel = scheme == MobileController::SteeringWheel, tilt = scheme == MobileController::Gyro;
  ShowPart(steeringWheel, wheel);
  ShowPart(joystick, scheme == MobileController::Joystick);
  ShowPart(leftButton, scheme == MobileController::TouchScreen);
  ShowPart(rightButton, scheme == MobileController::TouchScreen);
  ShowPart(NOSButton, canUseNos && !wheel);
  ShowPart(NOSButtonSteeringWheel, canUseNos && wheel);
  if (brakeButton) Place(brakeButton).SetAt(tilt && leftButton ? Place(leftButton).At() : orgBrakeButtonPos);
  gyroInput = tilt ? Input::Tilt().x * settings.gyroSensitivity : 0;
}

// A player who drives by keys or pad sees the road instead, until one of them is explained. Transparent, not inactive:
// the buttons know the keys, and a touch brings them back.
void VKX_MobileButtons::FadeBehindKeys() {
  constexpr float fading = 2.5f;  // of the whole in a second
  Group* group = Get<Group>();
  if (!group) return;
  bool keyHeld = Input::Held("Pad RT") || Input::Held("Pad LT") || Input::PadAxis("Horizontal") != 0;
  for (const auto& control : {gasButton, brakeButton, leftButton, rightButton})
    if (control && control->button) keyHeld = keyHeld || std::ranges::any_of(control->button->keys, Input::Held);
  if (keyHeld) {
    ByKeys() = true;
  } else if (Touched()) {  // a key that was let go presses its button for one more frame
    for (const auto& control : {gasButton, brakeButton, leftButton, rightButton, handbrakeButton})
      if (control && control->button && control->button->IsPressed()) ByKeys() = false;
  }
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const bool explained = canvas && canvas->screenOverlay && canvas->screenOverlay->Active();
  group->alpha = explained ? 1 : MoveTowards(group->alpha, ByKeys() ? 0 : 1, fading * Time::delta);
}

bool VKX_MobileButtons::ReadControls() {
  gasInput = Input::Held("Pad RT") ? 1 : Of(gasButton) + Of(gradualGasButton);
  brakeInput = Input::Held("Pad LT") ? 1 : Of(brakeButton);
  leftInput = Of(leftButton);
  rightInput = Of(rightButton);
  handbrakeInput = Of(handbrakeButton);
  steeringWheelInput = steeringWheel && steeringWheel->object->Active() ? steeringWheel->input : 0;
  // The arrow buttons know the arrow keys; where they are not shown the keys steer all the same.
  const bool arrows = leftButton && leftButton->object->Active();
  if (joystick && joystick->object->Active())
    joystickInput = joystick->inputHorizontal;
  else
    joystickInput = arrows ? Input::PadAxis("Horizontal") : Input::Axis("Horizontal");
  return Of(NOSButton) > 0 || Of(NOSButtonSteeringWheel) > 0;
}

void VKX_MobileButtons::OnUpdate() {
  ShowScheme();
  FadeBehindKeys();
  const bool nitro = ReadControls();
  VKX_CarControllerV3* car = VKX_SceneManager::Instance().activePlayerVehicle.Get();
  if (!car) return;
  const bool mission = GameplayManager::Available() && GameplayManager::Instance()->currentMissionData;
  const int step =
      mission && PlayerInfo::Available() ? PlayerInfo::Instance()->PlayerTutorialLevel() : FirstSteps::Done;
  // Not on the first drive, nor in the first race, which is about driving.
  canUseNos = car->nosEnabled && !IsOneOf(step, {FirstSteps::FirstDrive, FirstSteps::FirstStar});
  ShowNitro(*car);
  if (!car->nosEnabled && NitroKeyPressed()) PopupAskNos::OfferNitro();
  if (!car->canControl || car->externalController) return;
  car->gasInput = std::min(gasInput, 1.f);
  car->brakeInput = brakeInput;
  car->handbrakeInput = handbrakeInput;
  car->steerInput = glm::clamp(joystickInput + gyroInput + steeringWheelInput + rightInput - leftInput, -1.f, 1.f);
  car->useBoost = nitro;
  if (!nitro) refused = false;
  if (nitro && !refused && car->NoS >= 100) refused = !PopupAskNos::LightNitro(*car);
}

// Of the button that is hidden while the car has none.
bool VKX_MobileButtons::NitroKeyPressed() const {
  return NOSButton && NOSButton->button && std::ranges::any_of(NOSButton->button->keys, Input::Pressed);
}

// A coloured tank is the player's own. Another one has to be paid for, once it is full.
void VKX_MobileButtons::ShowNitro(const VKX_CarControllerV3& car) {
  const bool priced =
      canUseNos && !car.useNOS && PlayerInfo::Available() && PlayerInfo::Instance()->NosAmount(car.carId) == 0;
  ShowPart(nosTank, canUseNos);
  if (nosTank) nosTank->fill = Theme::ColourNamed(priced ? "faint" : "level");
  ShowPart(nosText, priced);
  if (!priced || !nosText) return;
  constexpr float waits = 0.4f;
  if (Group* price = nosText->Get<Group>()) price->alpha = car.NoS < 100 ? waits : 1;
  nosText->SetWords(fmt::format("<sprite=\"diamond\">  {}", PlayerInfo::Instance()->NosCost(car.carId)));
}
