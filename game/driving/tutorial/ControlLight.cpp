#include "game/driving/tutorial/ControlLight.h"

#include "engine/interface/Button.h"
#include "engine/platform/Input.h"
#include "game/shared/core/text/LocalizationManager.h"

REGISTER(ControlLight)

namespace {

// The pedals are triggers on a pad, which press no button of the screen.
const char* Trigger(const Button& button) {
  if (button.HasKey("W")) return "RT";
  return button.HasKey("S") ? "LT" : "";
}

std::string KeyOf(const Button& button) {
  constexpr std::string_view ofPad = "Pad ";
  for (const std::string& key : button.keys)
    if (key.starts_with(ofPad) == Input::ByPad())
      return Input::ByPad() ? key.substr(ofPad.size()) : LocalizationManager::Translate("txtKey" + key, key);
  return Input::ByPad() ? Trigger(button) : "";
}

}  // namespace

void ControlLight::PointAt(SceneObject& control) {
  shown = &control;
  const Rect* there = Rect::Of(&control);
  Rect* hole = Rect::Of(object);
  if (!there || !hole) return;
  hole->SetPivot(there->Pivot());
  hole->SetSize(there->Extent());
  hole->SetWorldPosition(there->WorldPosition());
  const Button* button = control.Get<Button>();
  const std::string name = button ? KeyOf(*button) : "";
  ShowPart(badge, !name.empty());
  Write(key, name);
}

// The player may change the window's size, or from keys to pad, at any time.
void ControlLight::OnUpdate() {
  if (shown) PointAt(*shown);
}
