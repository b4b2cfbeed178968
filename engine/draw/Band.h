#pragma once
#include "engine/assets/MeshData.h"
#include "engine/base/Members.h"

namespace engine {

struct ColourKey {
  float at = 0;  // 0 to 1 along the band
  Colour colour;
};
FIELDS(ColourKey, at, colour)

// The colour at `share` (0 to 1) of a gradient. Its keys are in order; without any it is white.
Colour ColourAt(const std::vector<ColourKey>& gradient, float share);

struct BandPoint {
  vec3 place{0};
  float width = 1;  // metres
  Colour colour;
};

// A flat band through at least two points. It lies level; with `eye` it turns its face to that point. Its texture
// coordinates run from −1 to 1 across the band and count metres along it. A long band has several parts, so that those
// out of sight need not be drawn.
MeshData BandThrough(const std::vector<BandPoint>& points, const std::string& material, const vec3* eye = nullptr);

}  // namespace engine
