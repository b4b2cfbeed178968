#include "engine/interface/Toggle.h"

namespace engine {

REGISTER(Toggle)
REGISTER(ToggleGroup)

void Toggle::SetOn(bool value) {
  on = value;
  knobPosition = value;
  chosen = value && look != "switch";
}

void Toggle::Switch(bool value) {
  if (on == value) return;
  const ToggleGroup* group = object->GetInParents<ToggleGroup>();
  if (group && !value && !group->allowNone) return;
  const float from = knobPosition;
  SetOn(value);
  knobPosition = from;  // it slides from there
  const Ref<Toggle> self = this;
  if (group && value)
    for (const Ref<Toggle> other : group->object->AllInChildren<Toggle>(Inactive::Include))
      if (other && other != this && other->on) {
        other->SetOn(false);
        other->changed();
        if (other) other->onChanged.Raise(false);
      }
  if (self) changed();
  if (self) onChanged.Raise(value);
}

void Toggle::OnEnable() {
  SetOn(on);
  Pressable::OnEnable();
}

void Toggle::OnUpdate() {
  Pressable::OnUpdate();
  knobPosition = MoveTowards(knobPosition, on, Time::unscaledDelta / 0.16f);
}

void Toggle::Draw(const Brush& brush) {
  if (look != "switch") return Pressable::Draw(brush);
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const float height = high.y - low.y, knob = height - 8, eased = glm::smoothstep(0.f, 1.f, knobPosition);
  const float strength = interactable ? 1 : 0.4f;
  const Colour back = Lerp(Colour{1, 1, 1, 0.16f}, Theme::ColourNamed("done"), eased);
  brush.Box(low, high, height / 2, back.WithAlpha(back.a * strength));
  const vec2 at(Lerp(low.x + 4, high.x - 4 - knob, eased), low.y + 4);
  brush.Shadow(at - vec2(0, 3), at + knob - vec2(0, 3), knob / 2, 8, {0, 0, 0, 0.25f * strength});
  brush.Box(at, at + knob, knob / 2, Colour{1, 1, 1, interactable ? 1 : 0.5f});
  DrawFocus(brush, low, high, height / 2);
}

}  // namespace engine
