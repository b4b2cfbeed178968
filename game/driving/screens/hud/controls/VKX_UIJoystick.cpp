#include "game/driving/screens/hud/controls/VKX_UIJoystick.h"

REGISTER(VKX_UIJoystick)

void VKX_UIJoystick::Follow(const PointerEvent& event) {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return;
  const vec2 touch(transform->FromWorld(vec3(canvas->FromPixels(event.position), 0)));
  vec2 offset = (touch - GetRect().Low() - GetRect().Extent() * 0.5f) / reach;
  if (glm::length(offset) > 1) offset = glm::normalize(offset);
  Show(offset);
}

void VKX_UIJoystick::Show(vec2 input) {
  inputHorizontal = input.x;
  inputVertical = input.y;
  if (Rect* rect = knob ? dynamic_cast<Rect*>(knob->transform) : nullptr) rect->SetAt(input * reach);
}
