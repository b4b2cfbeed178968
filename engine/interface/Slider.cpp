#include "engine/interface/Slider.h"

namespace engine {

REGISTER(Slider)

void Slider::Move(float v) {
  const float before = value;
  SetValue(v);
  if (value != before) onChanged.Raise(value);
}

bool Slider::Arrow(vec2 way) {
  if (way.x == 0) return false;
  Move(value + way.x * (most - least) * 0.05f);
  return true;
}

void Slider::OnPointerDown(const PointerEvent& event) {
  pressed = Interactable();
  Follow(event);
}

void Slider::Follow(const PointerEvent& event) {
  if (!pressed) return;
  const float end = knob ? 24 : 0;  // the centre of the knob doesn't reach the ends of the track
  Move(Lerp(least, most, Clamp01((FromPixels(event.position).x - end) / (GetRect().Extent().x - 2 * end))));
}

void Slider::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const float middle = (low.y + high.y) / 2, half = knob ? 6 : (high.y - low.y) / 2, end = knob ? 24 : 0,
              fraction = Clamp01((value - least) / std::max(most - least, 1e-6f)),
              at = Lerp(low.x + end, high.x - end, fraction);
  brush.Box({low.x, middle - half}, {high.x, middle + half}, half, Theme::ColourNamed("track"));
  if (fraction > 0 || knob)
    brush.Box({low.x, middle - half}, {std::max(at, low.x + 2 * half), middle + half}, half, fill);
  if (!knob) return;
  brush.Shadow({at - 24, middle - 28}, {at + 24, middle + 20}, 24, 10, {0, 0, 0, 0.3f});
  brush.Box({at - 24, middle - 24}, {at + 24, middle + 24}, 24, Colour{});
  DrawFocus(brush, {at - 24, middle - 24}, {at + 24, middle + 24}, 24);
}

}  // namespace engine
