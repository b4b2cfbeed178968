#include "game/driving/screens/hud/controls/VKX_UIController.h"

#include "game/driving/vehicles/kit/VKX_Settings.h"

REGISTER(VKX_UIController)

void VKX_UIController::OnCreate() {
  if (!button) button = Get<Button>();
  if (!slider) slider = Get<Slider>();
}

void VKX_UIController::OnUpdate() {
  const bool interactable = slider ? slider->interactable : button && button->interactable;
  const bool held = interactable && (slider ? slider->IsPressed() : button->IsPressed());
  if (held != pressing || !interactable) {
    pressing = held;
    isPressed.Raise(held);
  }
  if (!interactable) {
    input = 0;
    if (slider) slider->SetValue(0);
  } else if (slider) {
    input = Clamp01(held ? slider->Value() : 0);
    slider->SetValue(input);
  } else {
    const VKX_Settings& settings = VKX_Settings::Instance();
    input = Clamp01(input + Time::delta * (held ? settings.UIButtonSensitivity : -settings.UIButtonGravity));
  }
}
