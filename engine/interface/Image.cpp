#include "engine/interface/Image.h"

#include "engine/interface/Edges.h"

namespace engine {

REGISTER(Image)

Box Image::DrawnBox() const {
  const vec2 low = GetRect().Low(), room = GetRect().Extent(), middle = low + room * 0.5f;
  if (!keepShape || (!picture && icon.empty())) return {low, low + room};
  const vec2 shape = icon.empty() ? vec2(picture->Size()) : vec2(1);
  const vec2 half = shape * std::min(room.x / shape.x, room.y / shape.y) * 0.5f;
  return {middle - half, middle + half};
}

bool Image::SolidAt(vec2 position) const {
  if (!picture || solidFrom <= 0) return true;
  const Box box = DrawnBox();
  const vec2 size = box.high - box.low, from = position - box.low, pixels = picture->Size();
  vec2 pixel = from / size * pixels;
  const float edge = slice / perUnit;  // width of the parts that aren't stretched, in canvas units
  for (const int axis : {0, 1}) {
    if (from[axis] < 0 || from[axis] >= size[axis]) return false;
    if (from[axis] < edge) pixel[axis] = from[axis] * perUnit;
    if (size[axis] - from[axis] < edge) pixel[axis] = pixels[axis] - (size[axis] - from[axis]) * perUnit;
  }
  const ivec2 at = glm::clamp(ivec2(pixel), ivec2(0), picture->Size() - 1);
  return float(picture->Pixels().At(at.x, picture->Size().y - 1 - at.y)[3]) >= solidFrom * 255;
}

void Image::Draw(const Brush& brush) {
  auto [low, high] = DrawnBox();
  ExtendToEdges(brush, low, high);
  const vec2 fullSize = high - low, fullLow = low;
  const float fraction = Clamp01(amount);
  if (fill == Fill::Right) high.x = low.x + fullSize.x * fraction;
  if (fill == Fill::Left) low.x = high.x - fullSize.x * fraction;
  if (fill == Fill::Up) high.y = low.y + fullSize.y * fraction;
  if (fill == Fill::Down) low.y = high.y - fullSize.y * fraction;
  if (high.x - low.x < 0.01f || high.y - low.y < 0.01f) return;

  Colour top = colour, bottom = lower ? Colour(*lower) : top;
  if (grey && !picture)  // quads.glsl does the same for pictures, with the same weights
    for (Colour* c : {&top, &bottom}) c->r = c->g = c->b = 0.30f * c->r + 0.59f * c->g + 0.11f * c->b;
  if (shadowAlpha > 0)
    brush.Shadow(low - vec2(0, shadow), high - vec2(0, shadow), radius, shadowBlur,
                 Colour::Hex(Theme::shadowColour, shadowAlpha));
  if (!icon.empty()) {
    if (const uint32_t code = Theme::Icon(icon)) brush.Letter(low, "icons", code, fullSize.y, bottom, top);
  } else if (picture)
    DrawPicture(brush, low, high, (low - fullLow) / fullSize, (high - fullLow) / fullSize);
  else {
    const bool partly = fraction < 1 && radius > 0;
    if (partly) brush.Clip(fullLow, fullLow + fullSize, radius);  // a short bar would stick out of the round end
    // The box ends under the middle of an opaque border. Otherwise its colour would show around the border.
    const float under = Colour(border).a >= 1 ? std::min(borderWidth, radius) / 2 : 0;
    brush.Box(low + under, high - under, radius - under, bottom, top);
    if (partly) Brush::Unclip();
  }
  if (Colour(border).a > 0) brush.Box(low, high, radius, border, border, borderWidth);
}

// `from` and `to` are the corners of the part of the picture that is shown, as fractions of its size. With `slice`, the
// whole picture is fitted into the box instead.
void Image::DrawPicture(const Brush& brush, vec2 low, vec2 high, vec2 from, vec2 to) const {
  if (slice <= 0) return brush.Picture(low, high, *picture, colour, from, to, grey);
  // At most half the size, since edges that overlap would show as a line.
  const vec2 edge = glm::min(vec2(slice / perUnit), (high - low) * 0.5f);
  const vec2 position[] = {low, low + edge, high - edge, high};
  const vec2 edgeUV = vec2(slice) / vec2(picture->Size());
  const vec2 uv[] = {vec2(0), edgeUV, vec2(1) - edgeUV, vec2(1)};
  for (int j = 0; j < 3; ++j)
    for (int i = 0; i < 3; ++i)
      brush.Picture({position[i].x, position[j].y}, {position[i + 1].x, position[j + 1].y}, *picture, colour,
                    {uv[i].x, uv[j].y}, {uv[i + 1].x, uv[j + 1].y}, grey);
}

}  // namespace engine
