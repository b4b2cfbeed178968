#pragma once
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// The vertex format of everything that is drawn. The shader decides what colour, data and uv mean.
struct Vertex {
  vec3 position;
  int16_t normal[4] = {0, 32767, 0, 0};  // −32767 to 32767 for −1 to 1; the fourth is unused
  uint8_t colour[4] = {255, 255, 255, 255};
  uint8_t data[4] = {0, 0, 0, 0};
  vec2 uv{0};
};
static_assert(sizeof(Vertex) == 36, "files hold it as it lies in memory: see meshMark in MeshData.cpp");

// A range of triangles with one material and its own bounds, so that merged meshes can be culled part by part. Parts of
// the material "hides" come last and have no triangles: they are occluders, solid from the ground up, and hide whatever
// is behind them.
struct MeshPart {
  std::string material;           // content/materials/NAME.json
  uint32_t first = 0, count = 0;  // the range in MeshData::indices
  Bounds bounds;
};

// Triangles made by tools or by code. Front faces are clockwise when seen from outside.
struct MeshData {
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  std::vector<MeshPart> parts;

  Bounds GetBounds() const;
  // Binary, in native byte order, which is the same on all machines that run the game. Parse throws if the data is
  // damaged.
  std::string Pack() const;
  static MeshData Parse(std::string_view bytes);
};

}  // namespace engine
