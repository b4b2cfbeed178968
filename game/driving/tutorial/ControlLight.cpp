#include "game/driving/tutorial/ControlLight.h"

#include "engine/interface/Button.h"
#include "engine/platform/Input.h"
#include "game/shared/core/text/Say.h"

REGISTER(ControlLight)

namespace {

// On a gamepad the pedals are triggers, which aren't among a button's keys. W and S are the pedals on a keyboard.
const char* Trigger(const Button& button) {
  if (button.HasKey("W")) return "RT";
  return button.HasKey("S") ? "LT" : "";
}

std::string KeyOf(const Button& button) {
  constexpr std::string_view padPrefix = "Pad ";
  const bool usesGamepad = Input::LastKeyWasGamepad();
  for (const std::string& key : button.keys)
    if (key.starts_with(padPrefix) == usesGamepad)
      return usesGamepad ? key.substr(padPrefix.size()) : SayTagged("txtKey" + key, key);
  return usesGamepad ? Trigger(button) : "";
}

}  // namespace

void ControlLight::PointAt(SceneObject& control) {
  highlightedControl = &control;
  const Rect* target = Rect::Of(&control);
  Rect* hole = Rect::Of(object);
  if (!target || !hole) return;
  hole->SetPivot(target->Pivot());
  hole->SetSize(target->Extent());
  hole->SetWorldPosition(target->WorldPosition());
  const Button* button = control.Get<Button>();
  const std::string name = button ? KeyOf(*button) : "";
  ShowPart(badge, !name.empty());
  SetText(key, name);
}

// The player may resize the window or switch to a gamepad at any time.
void ControlLight::OnUpdate() {
  if (highlightedControl) PointAt(*highlightedControl);
}
