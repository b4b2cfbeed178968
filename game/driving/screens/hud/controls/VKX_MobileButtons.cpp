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

float InputOf(const Ref<VKX_UIController>& control) { return control ? control->input : 0; }
Rect& Place(const Ref<VKX_UIController>& control) { return static_cast<Rect&>(*control->transform); }

// Whether the player drives with keys or a gamepad, which hides the touch controls. This is remembered for the next
// race. At first it is true if there is no touchscreen, except in play scripts, which also simulate phones.
bool& UsesKeys() {
  static bool byKeys = !Input::HasTouch() && !PlayScript::playing;
  return byKeys;
}

}  // namespace

void VKX_MobileButtons::OnEnable() {
  if (Group* group = Get<Group>()) group->alpha = UsesKeys() ? 0 : 1;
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

// Fades out the touch controls while the player uses keys or a gamepad, unless a guide is explaining one of them. They
// become transparent, but stay active: the buttons also handle the keys, and a touch brings them back.
void VKX_MobileButtons::FadeForKeys() {
  constexpr float fadeSpeed = 2.5f;  // change of alpha per second
  Group* group = Get<Group>();
  if (!group) return;
  bool& usesKeys = UsesKeys();
  bool keyHeld = Input::Held("Pad RT") || Input::Held("Pad LT") || Input::PadAxis("Horizontal") != 0;
  for (const auto& control : {gasButton, brakeButton, leftButton, rightButton})
    if (control && control->button) keyHeld = keyHeld || std::ranges::any_of(control->button->keys, Input::Held);
  if (keyHeld) {
    usesKeys = true;
  } else if (Input::PointerHeld()) {  // needed because a released key still presses its button for one more frame
    for (const auto& control : {gasButton, brakeButton, leftButton, rightButton, handbrakeButton})
      if (control && control->button && control->button->IsPressed()) usesKeys = false;
  }
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const bool explained = canvas && canvas->screenOverlay && canvas->screenOverlay->Active();
  group->alpha = explained ? 1 : MoveTowards(group->alpha, usesKeys ? 0 : 1, fadeSpeed * Time::delta);
}

void VKX_MobileButtons::ReadControls() {
  gasInput = Input::Held("Pad RT") ? 1 : InputOf(gasButton) + InputOf(gradualGasButton);
  brakeInput = Input::Held("Pad LT") ? 1 : InputOf(brakeButton);
  leftInput = InputOf(leftButton);
  rightInput = InputOf(rightButton);
  handbrakeInput = InputOf(handbrakeButton);
  steeringWheelInput = steeringWheel && steeringWheel->object->Active() ? steeringWheel->input : 0;
  // While the arrow buttons are shown, they handle the arrow keys, so only the gamepad is read here.
  const bool arrows = leftButton && leftButton->object->Active();
  if (joystick && joystick->object->Active())
    joystickInput = joystick->inputHorizontal;
  else
    joystickInput = arrows ? Input::PadAxis("Horizontal") : Input::Axis("Horizontal");
}

void VKX_MobileButtons::OnUpdate() {
  ShowScheme();
  FadeForKeys();
  ReadControls();
  const bool nitro = InputOf(NOSButton) > 0 || InputOf(NOSButtonSteeringWheel) > 0;
  VKX_CarControllerV3* car = VKX_SceneManager::Instance().activePlayerVehicle.Get();
  if (!car) return;
  const bool inMission = GameplayManager::Available() && GameplayManager::Instance()->currentMissionData;
  const int tutorialStep =
      inMission && PlayerInfo::Available() ? PlayerInfo::Instance()->PlayerTutorialLevel() : FirstSteps::Done;
  // The first drive and the first race teach driving, so there is no nitro yet.
  canUseNos = car->nosEnabled && !IsOneOf(tutorialStep, {FirstSteps::FirstDrive, FirstSteps::FirstStar});
  ShowNitro(*car);
  if (!car->nosEnabled && NitroKeyPressed()) PopupAskNos::OfferNitro();
  if (!car->canControl || car->externalController) return;
  car->gasInput = std::min(gasInput, 1.f);
  car->brakeInput = brakeInput;
  car->handbrakeInput = handbrakeInput;
  car->steerInput = glm::clamp(joystickInput + gyroInput + steeringWheelInput + rightInput - leftInput, -1.f, 1.f);
  car->useBoost = nitro;
  if (!nitro) nitroRefused = false;
  if (nitro && !nitroRefused && car->NoS >= 100) nitroRefused = !PopupAskNos::LightNitro(*car);
}

// Checks the key of the nitro button, because the button is hidden while the car has no nitro.
bool VKX_MobileButtons::NitroKeyPressed() const {
  return NOSButton && NOSButton->button && std::ranges::any_of(NOSButton->button->keys, [](const std::string& key) {
           return Input::Pressed(key) && !Control::FocusHandlesKey(key);
         });
}

// The tank is coloured if the player has a charge of nitro. Otherwise it is grey, and the price is shown, which becomes
// opaque once the tank is full.
void VKX_MobileButtons::ShowNitro(const VKX_CarControllerV3& car) {
  const bool mustPay =
      canUseNos && !car.useNOS && PlayerInfo::Available() && PlayerInfo::Instance()->NosAmount(car.carId) == 0;
  ShowPart(nosTank, canUseNos);
  if (nosTank) nosTank->fill = Theme::ColourNamed(mustPay ? "faint" : "level");
  ShowPart(nosText, mustPay);
  if (!mustPay || !nosText) return;
  constexpr float dimmedAlpha = 0.4f;
  if (Group* price = nosText->Get<Group>()) price->alpha = car.NoS < 100 ? dimmedAlpha : 1;
  nosText->SetWords(fmt::format("<sprite=\"diamond\">  {}", PlayerInfo::Instance()->NosCost(car.carId)));
}
