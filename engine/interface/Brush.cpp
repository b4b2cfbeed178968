#include "engine/interface/Brush.h"

#include "engine/draw/Quads.h"
#include "engine/interface/Atlas.h"

namespace engine {

void Brush::Quad(const Texture& texture, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Colour bottom, Colour top,
                 bool grey, bool solid) const {
  bottom.a *= alpha;
  top.a *= alpha;
  const vec4 across = toPixels[0], up = toPixels[1], origin = toPixels[3];
  const auto position = [&](float x, float y) { return across * x + up * y + origin; };
  const vec4 corners[] = {position(low.x, low.y), position(high.x, low.y), position(high.x, high.y),
                          position(low.x, high.y)};
  for (const vec4& corner : corners)
    if (corner.w < 0.05f) return;  // behind the camera
  const auto pixel = [&](int i) { return vec2(corners[i]) / corners[i].w; };
  Quads::Add(texture,
             {{pixel(0), uvLow, bottom},
              {pixel(1), {uvHigh.x, uvLow.y}, bottom},
              {pixel(2), uvHigh, top},
              {pixel(3), {uvLow.x, uvHigh.y}, top}},
             grey, solid);
}

namespace {

// A nine-slice: the corners keep their shape, the rest is stretched.
struct NineSlice {
  float x[4], y[4], u[4], v[4];
  NineSlice(vec2 low, vec2 high, const AtlasPiece& piece, float scale) {
    const float overhang = piece.offset.x / scale, fullCorner = piece.size.x / 2 / scale;
    const vec2 size = high - low + 2 * overhang;
    const auto cut = [&](float from, float length, float uvFrom, float uvLength, float(&position)[4], float(&uv)[4]) {
      const float corner = std::min(fullCorner, length / 2), fraction = corner / fullCorner / 2;
      position[0] = from;
      position[1] = from + corner;
      position[2] = from + length - corner;
      position[3] = from + length;
      uv[0] = uvFrom;
      uv[1] = uvFrom + uvLength * fraction;
      uv[2] = uvFrom + uvLength * (1 - fraction);
      uv[3] = uvFrom + uvLength;
    };
    const vec2 uv = piece.uvHigh - piece.uvLow;
    cut(low.x - overhang, size.x, piece.uvLow.x, uv.x, x, u);
    cut(low.y - overhang, size.y, piece.uvLow.y, uv.y, y, v);
  }
  template <class Draw>  // `draw` gets the corners of a part, and its corners in the atlas
  void EachPart(bool hollow, Draw&& draw) const {
    for (int j = 0; j < 3; ++j)
      for (int i = 0; i < 3; ++i)
        if (x[i + 1] - x[i] > 1e-3f && y[j + 1] - y[j] > 1e-3f && !(hollow && i == 1 && j == 1))
          draw(vec2(x[i], y[j]), vec2(x[i + 1], y[j + 1]), vec2(u[i], v[j]), vec2(u[i + 1], v[j + 1]));
  }
};

}  // namespace

bool Brush::ShouldSnap() const { return !inWorld && std::abs(toPixels[0].x - scale) < 1e-4f && toPixels[0].y == 0; }

// Edges between two pixels would look blurred, and thin lines might vanish.
void Brush::SnapToPixels(vec2& low, vec2& high) const {
  if (!ShouldSnap()) return;
  const vec2 origin(toPixels[3]), from = glm::round(origin + low * scale), to = glm::round(origin + high * scale);
  low = (from - origin) / scale;
  high = (glm::max(to, from + 1.f) - origin) / scale;
}

void Brush::Box(vec2 low, vec2 high, float radius, Colour bottom, Colour top, float stroke) const {
  if (high.x <= low.x || high.y <= low.y || (bottom.a <= 0 && top.a <= 0)) return;
  const Texture& texture = Atlas::GetTexture();
  SnapToPixels(low, high);
  const vec2 size = high - low;
  radius = std::min({radius, size.x / 2, size.y / 2});
  if (radius <= 0.01f && stroke <= 0) {
    const AtlasPiece white = Atlas::White();
    constexpr bool grey = false, solid = true;
    return Quad(texture, low, high, white.uvLow, white.uvHigh, bottom, top, grey, solid);
  }
  // At least one pixel, otherwise thin lines would fade on small screens.
  const float line = stroke > 0 ? std::max(stroke * scale, 1.f) : 0;
  const NineSlice slices(low, high, Atlas::Rounded(radius * scale, line), scale);
  const auto shade = [&](float y) { return Lerp(bottom, top, Clamp01((y - low.y) / size.y)); };
  slices.EachPart(stroke > 0, [&](vec2 from, vec2 to, vec2 uvFrom, vec2 uvTo) {
    Quad(texture, from, to, uvFrom, uvTo, shade(from.y), shade(to.y));
  });
}

void Brush::Shadow(vec2 low, vec2 high, float radius, float blur, Colour colour) const {
  const vec2 size = high - low;
  if (size.x <= 0 || size.y <= 0 || colour.a <= 0) return;
  // A wide blur looks the same if it is rendered small and stretched. In full size, the shadow of a whole screen would
  // fill the atlas.
  constexpr float maxFade = 32;  // pixels
  const float fade = blur / 2, resolution = std::min(scale, maxFade / std::max(fade, 1e-3f));
  const AtlasPiece piece =
      Atlas::Rounded(std::min({radius, size.x / 2, size.y / 2}) * resolution, 0, fade * resolution);
  const NineSlice slices(low, high, piece, resolution);
  constexpr bool hollow = false;
  slices.EachPart(hollow, [&](vec2 from, vec2 to, vec2 uvFrom, vec2 uvTo) {
    Quad(Atlas::GetTexture(), from, to, uvFrom, uvTo, colour, colour);
  });
}

void Brush::Clip(vec2 low, vec2 high, float radius) const {
  const vec4 from = toPixels * vec4(low, 0, 1), to = toPixels * vec4(high, 0, 1);
  Quads::PushClip(vec2(from) / from.w, vec2(to) / to.w, radius * scale);
}
void Brush::Unclip() { Quads::PopClip(); }

void Brush::Picture(vec2 low, vec2 high, const Texture& texture, Colour tint, vec2 uvLow, vec2 uvHigh,
                    bool grey) const {
  Quad(texture, low, high, uvLow, uvHigh, tint, tint, grey, texture.Solid());
}

void Brush::Letter(vec2 pen, const std::string& face, uint32_t codePoint, float size, Colour bottom, Colour top) const {
  if (!ShouldSnap()) {  // snapping to pixels would make moving letters jitter
    const AtlasPiece piece = Atlas::Letter(face, codePoint, size * scale);
    const vec2 low = pen + piece.offset / scale;
    if (piece.size.x > 0)
      Quad(Atlas::GetTexture(), low, low + piece.size / scale, piece.uvLow, piece.uvHigh, bottom, top);
    return;
  }
  // Letters are placed on whole pixels, otherwise they would blur. The rest of their horizontal position is rendered
  // into them, in quarters of a pixel.
  const vec2 pixel = vec2(toPixels * vec4(pen, 0, 1));
  const float quarters = std::floor(pixel.x * 4 + 0.5f);
  const vec2 whole(std::floor(quarters / 4), std::round(pixel.y));
  const AtlasPiece piece = Atlas::Letter(face, codePoint, size * scale, int(quarters - whole.x * 4));
  if (piece.size.x <= 0) return;
  const vec2 low = pen + (whole - pixel + piece.offset) / scale;
  Quad(Atlas::GetTexture(), low, low + piece.size / scale, piece.uvLow, piece.uvHigh, bottom, top);
}

}  // namespace engine
