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
  const float inset = knob ? knobRadius : 0;  // the centre of the knob doesn't reach the ends of the track
  Move(Lerp(least, most, Clamp01((FromPixels(event.position).x - inset) / (GetRect().Extent().x - 2 * inset))));
}

void Slider::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const float middle = (low.y + high.y) / 2;
  const float halfHeight = knob ? 6 : (high.y - low.y) / 2;
  const float inset = knob ? knobRadius : 0;
  const float fraction = Clamp01((value - least) / std::max(most - least, 1e-6f));
  const float valueX = Lerp(low.x + inset, high.x - inset, fraction);
  brush.Box({low.x, middle - halfHeight}, {high.x, middle + halfHeight}, halfHeight, Theme::ColourNamed("track"));
  if (fraction > 0 || knob)
    brush.Box({low.x, middle - halfHeight}, {std::max(valueX, low.x + 2 * halfHeight), middle + halfHeight}, halfHeight,
              fill);
  if (!knob) return;
  const vec2 knobLow(valueX - knobRadius, middle - knobRadius), knobHigh(valueX + knobRadius, middle + knobRadius);
  brush.Shadow({knobLow.x, middle - 28}, {knobHigh.x, middle + 20}, knobRadius, 10, {0, 0, 0, 0.3f});  // 4 units lower
  brush.Box(knobLow, knobHigh, knobRadius, Colour{});
  DrawFocus(brush, knobLow, knobHigh, knobRadius);
}

}  // namespace engine
