#pragma once
#include "engine/assets/MeshData.h"
#include "engine/base/Members.h"

namespace engine {

struct ColourKey {
  float at = 0;  // 0 to 1 along the band
  Colour colour;
};
FIELDS(ColourKey, at, colour)

// Of keys in order; white without any.
Colour ColourAt(const std::vector<ColourKey>& gradient, float share);

struct BandPoint {
  vec3 place{0};
  float width = 1;  // metres
  Colour colour;
};

// A flat band through at least two points. It lies level, or turns to whoever looks from `eye`. uv: −1 to 1 across,
// metres along. In parts, so that what is out of sight costs nothing.
MeshData BandThrough(const std::vector<BandPoint>& points, const std::string& material, const vec3* eye = nullptr);

}  // namespace engine
