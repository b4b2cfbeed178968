#pragma once
#include "engine/assets/MeshData.h"

namespace engine {

// Builds triangles of one material, for tools and generated meshes. The values below apply to every new vertex.
// `facing` is roughly the direction that a face looks in; its corners may be in either order.
class MeshBuilder {
 public:
  vec3 colour{1};
  float skyVisibility = 1;  // fraction of the sky that is visible from here
  uint8_t data[4] = {0, 0, 0, 0};
  mat4 place{1};  // applied to positions and normals

  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;

  uint32_t Add(vec3 position, vec3 normal, vec2 uv = vec2(0));
  void Join(uint32_t a, uint32_t b, uint32_t c);                     // adds a triangle of these vertices, clockwise
  void JoinFacing(uint32_t a, uint32_t b, uint32_t c, vec3 facing);  // `facing` is not transformed by `place`
  void Triangle(vec3 a, vec3 b, vec3 c, vec3 facing);
  void Quad(vec3 a, vec3 b, vec3 c, vec3 d, vec3 facing, vec2 uvA = {0, 0}, vec2 uvB = {0, 0}, vec2 uvC = {0, 0},
            vec2 uvD = {0, 0});
  void Box(vec3 low, vec3 high, bool withBottom = false);
  // The axes reach from the middle to the faces; y points upwards.
  void TurnedBox(vec3 middle, vec3 x, vec3 y, vec3 z, bool withBottom = false);
  void Tube(vec3 from, vec3 to, float fromRadius, float toRadius, int sides, bool endCap = false,
            bool startCap = false);
  void Append(const MeshBuilder& other, const mat4& transform = mat4(1));  // ignores the values above
  bool Empty() const { return indices.empty(); }
};

// Adds a builder's triangles to a mesh as a part. If `cellSize` is above 0, splits them into one part per square of
// that size, so that they can be culled separately.
void AddPart(MeshData& mesh, const MeshBuilder& from, const std::string& material, float cellSize = 0);

void SetNormal(Vertex& vertex, vec3 normal);
vec3 GetNormal(const Vertex& vertex);

inline vec3 HexColour(uint32_t rgb) { return vec3((rgb >> 16) & 255, (rgb >> 8) & 255, rgb & 255) / 255.f; }

}  // namespace engine
