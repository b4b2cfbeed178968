#pragma once
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// The one vertex of everything that is drawn in the world. What colour, data and uv mean is up to the shader.
struct Vertex {
  vec3 position;
  int16_t normal[4] = {0, 32767, 0, 0};  // −32767 to 32767 for −1 to 1; the fourth is free
  uint8_t colour[4] = {255, 255, 255, 255};
  uint8_t data[4] = {0, 0, 0, 0};
  vec2 uv{0};
};
static_assert(sizeof(Vertex) == 36, "files hold it as it lies in memory: see meshMark in MeshData.cpp");

// A run of triangles with one material and bounds of its own, so that merged meshes can be culled in parts. Parts of
// the material "hides" come last and have no triangles: they tell what is solid from the ground up, so that nothing can
// be seen behind it.
struct MeshPart {
  std::string material;  // content/materials/NAME.json
  uint32_t first = 0, count = 0;
  Bounds bounds;
};

// Triangles as made by tools or by code; front faces run clockwise seen from outside.
struct MeshData {
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  std::vector<MeshPart> parts;

  Bounds GetBounds() const;
  // Binary, in the byte order that all machines of the game share. Parse throws on a damaged file.
  std::string Pack() const;
  static MeshData Parse(std::string_view bytes);
};

}  // namespace engine
