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
  const float inset = knob ? 24 : 0;  // the centre of the knob doesn't reach the ends of the track
  Move(Lerp(least, most, Clamp01((FromPixels(event.position).x - inset) / (GetRect().Extent().x - 2 * inset))));
}

void Slider::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const float middle = (low.y + high.y) / 2;
  const float halfHeight = knob ? 6 : (high.y - low.y) / 2;
  const float inset = knob ? 24 : 0;
  const float fraction = Clamp01((value - least) / std::max(most - least, 1e-6f));
  const float valueX = Lerp(low.x + inset, high.x - inset, fraction);
  brush.Box({low.x, middle - halfHeight}, {high.x, middle + halfHeight}, halfHeight, Theme::ColourNamed("track"));
  if (fraction > 0 || knob)
    brush.Box({low.x, middle - halfHeight}, {std::max(valueX, low.x + 2 * halfHeight), middle + halfHeight}, halfHeight,
              fill);
  if (!knob) return;
  brush.Shadow({valueX - 24, middle - 28}, {valueX + 24, middle + 20}, 24, 10, {0, 0, 0, 0.3f});
  brush.Box({valueX - 24, middle - 24}, {valueX + 24, middle + 24}, 24, Colour{});
  DrawFocus(brush, {valueX - 24, middle - 24}, {valueX + 24, middle + 24}, 24);
}

}  // namespace engine
