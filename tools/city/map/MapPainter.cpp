#include "tools/city/map/MapPainter.h"

using namespace engine;

void MapPainter::Box(vec2 from, vec2 to, uint32_t colour, float cornerRadius) {
  const vec2 middle = (from + to) * 0.5f, half = glm::abs(to - from) * 0.5f - cornerRadius;
  Paint(from, to, colour, [&](vec2 p) {
    return cornerRadius == 0 || glm::length(glm::max(glm::abs(p - middle) - half, vec2(0))) <= cornerRadius;
  });
}

void MapPainter::Disc(vec2 centre, float radius, uint32_t colour) {
  Paint(centre - radius, centre + radius, colour, [&](vec2 p) { return glm::distance(p, centre) <= radius; });
}

void MapPainter::Line(vec2 from, vec2 to, float thickness, uint32_t colour) {
  const vec2 way = to - from;
  const float length = glm::dot(way, way);  // squared
  Paint(glm::min(from, to) - thickness, glm::max(from, to) + thickness, colour, [&](vec2 p) {
    const float along = length > 0 ? Clamp01(glm::dot(p - from, way) / length) : 0;
    return glm::distance(p, from + way * along) <= thickness / 2;
  });
}

void MapPainter::Area(const std::vector<vec2>& corners, uint32_t colour) {
  Bounds bounds;
  for (const vec2 p : corners) bounds.Add({p.x, 0, p.y});
  Paint({bounds.low.x, bounds.low.z}, {bounds.high.x, bounds.high.z}, colour, [&](vec2 p) {
    bool inside = false;
    for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
      const vec2 a = corners[i], b = corners[j];
      if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
  });
}

void MapPainter::Shadow(vec2 centre, vec2 half) {
  constexpr float darkest = 0.45f;
  ForEachPixel(centre - half, centre + half, [&](vec2 p, uint8_t* pixel) {
    const float light = 1 - darkest * Clamp01(1.6f * (1 - glm::length((p - centre) / half)));
    for (int k = 0; k < 3; ++k) pixel[k] = uint8_t(float(pixel[k]) * light);
  });
}

Picture MapPainter::ScaledDown() const {
  Picture small(picture.width / supersampling, picture.height / supersampling);
  for (int y = 0; y < small.height; ++y)
    for (int x = 0; x < small.width; ++x)
      for (int k = 0; k < 4; ++k) {
        int sum = 0;
        for (int i = 0; i < supersampling * supersampling; ++i)
          sum += picture.At(x * supersampling + i % supersampling, y * supersampling + i / supersampling)[k];
        small.At(x, y)[k] = uint8_t(sum / (supersampling * supersampling));
      }
  return small;
}
