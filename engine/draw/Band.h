#pragma once
#include "engine/assets/MeshData.h"
#include "engine/base/Members.h"

namespace engine {

struct ColourKey {
  float at = 0;  // 0 to 1 along the band
  Colour colour;
};
FIELDS(ColourKey, at, colour)

// The colour of a gradient at `fraction` (0 to 1). The keys must be in order; without keys it is white.
Colour ColourAt(const std::vector<ColourKey>& gradient, float fraction);

struct BandPoint {
  vec3 position{0};
  float width = 1;  // metres
  Colour colour;
};

// Creates a band, which is a flat strip of triangles through at least two points. It faces up, or towards `eye` if that
// is given. Texture coordinates run from −1 to 1 across the band, and in metres along it. Long bands have several
// parts, so that those out of view needn't be drawn.
MeshData BandThrough(const std::vector<BandPoint>& points, const std::string& material, const vec3* eye = nullptr);

}  // namespace engine
