// Draws the rounded sprites of the HUD.
#include "game/driving/screens/hud/DrivingHUDModernizer.h"

namespace {

constexpr Colour plainWhite{1, 1, 1, 1};

void PutPixel(Picture& picture, int column, int row, Colour colour, float coverage) {
  if (coverage <= 0) return;
  colour.a *= coverage;
  uint8_t* pixel = picture.At(column, picture.height - 1 - row);  // rows count from the bottom
  for (const float value : {colour.r, colour.g, colour.b, colour.a})
    *pixel++ = uint8_t(std::nearbyint(Clamp01(value) * 255));
}

RoundSprite MakeSprite(Picture picture, float border) {
  const auto texture = std::make_shared<Texture>(std::move(picture));
  texture->mipmaps = false;
  return {texture, border};
}

}  // namespace

void RoundSprite::ShowOn(Image& image) const {
  image.picture = picture;
  image.slice = border;
}

const RoundSprite& DrivingHUDModernizer::GetRoundedPillSprite() {
  static const RoundSprite _roundedPillSprite = BuildRoundedRectSprite(64, 48, 16, plainWhite, plainWhite, 0);
  return _roundedPillSprite;
}

const RoundSprite& DrivingHUDModernizer::GetSoftCircleSprite() {
  static const RoundSprite _softCircleSprite = BuildCircleBadgeSprite(64, plainWhite, plainWhite, 0);
  return _softCircleSprite;
}

// The next two functions use the distance to the outline, in pixels, which is negative inside. Pixels within about half
// a pixel of the outline are blended.
RoundSprite DrivingHUDModernizer::BuildRoundedRectSprite(int w, int h, float radius, Colour fill, Colour border,
                                                         float borderThickness) {
  constexpr float margin = 1;       // pixels left empty on all sides
  constexpr float softEdge = 0.5f;  // pixels blended outside the outline
  const vec2 half = vec2(w, h) * 0.5f;
  const float r = std::min(radius, std::min(half.x, half.y) - margin - softEdge);
  Picture picture(w, h);
  for (int j = 0; j < h; ++j)
    for (int i = 0; i < w; ++i) {
      const vec2 beyond = glm::abs(vec2(i, j) + 0.5f - half) - (half - r - margin);  // the centre of the nearest arc
      const float distance = std::min(std::max(beyond.x, beyond.y), 0.f) + glm::length(glm::max(beyond, vec2(0))) - r;
      const float edge = borderThickness > 0.1f ? Clamp01(distance + borderThickness + 0.5f) : 0;
      PutPixel(picture, i, j, Lerp(fill, border, edge), Clamp01(softEdge - distance));
    }
  return MakeSprite(std::move(picture), std::ceil(r + 2));
}

RoundSprite DrivingHUDModernizer::BuildCircleBadgeSprite(int size, Colour fill, Colour rim, float rimWidth) {
  const float middle = float(size) / 2, radius = 0.46f * float(size);  // leaves room for a soft edge
  Picture picture(size, size);
  for (int j = 0; j < size; ++j)
    for (int i = 0; i < size; ++i) {
      const float distance = glm::distance(vec2(i, j) + 0.5f, vec2(middle)) - radius;
      const float edge = rimWidth > 0.1f ? Clamp01(distance + rimWidth + 0.5f) : 0;
      PutPixel(picture, i, j, Lerp(fill, rim, edge), Clamp01(0.6f - distance));
    }
  return MakeSprite(std::move(picture), 0);
}
