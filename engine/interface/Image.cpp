#include "engine/interface/Image.h"

#include "engine/interface/Atlas.h"

namespace engine {

REGISTER(Image)

void Image::Draw(const Brush& brush) {
  vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const vec2 whole = high - low;
  const float share = Clamp01(amount);
  if (fill == Fill::Right) high.x = low.x + whole.x * share;
  if (fill == Fill::Left) low.x = high.x - whole.x * share;
  if (fill == Fill::Up) high.y = low.y + whole.y * share;
  if (fill == Fill::Down) low.y = high.y - whole.y * share;
  if (high.x - low.x < 0.01f || high.y - low.y < 0.01f) return;

  Colour top = colour, bottom = lower ? Colour(*lower) : top;
  if (grey)
    for (Colour* c : {&top, &bottom}) c->r = c->g = c->b = 0.30f * c->r + 0.59f * c->g + 0.11f * c->b;
  if (shadowAlpha > 0)
    brush.Shadow(low - vec2(0, shadow), high - vec2(0, shadow), radius, shadowBlur, Colour::Hex(0x040810, shadowAlpha));
  if (!icon.empty()) {
    if (const uint32_t code = Theme::Icon(icon)) brush.Letter(low, "icons", code, whole.y, bottom, top);
  } else if (picture)
    brush.Picture(low, high, *picture, top);
  else
    brush.Box(low, high, radius, bottom, top);
  if (Colour(border).a > 0) brush.Box(low, high, radius, border, border, borderWidth);
}

}  // namespace engine
