#pragma once
#include "engine/draw/Environment.h"
#include "engine/draw/inside/Target.h"

namespace engine {

class MeshRenderer;

// Sun shadows and the light on the ground for one square of the world, drawn once and not per frame. The depth map
// looks along the sun but is laid out on the ground, so that its texels line up with the world wherever the square
// lies.
class SunMap {
 public:
  static constexpr int tilesAcross = 16;  // the light on the ground is drawn in so many tiles each way

  // Begins a new square; Continue() then does a little each frame until it tells that all is there. `pixels` from
  // side to side: a multiple of tilesAcross, or a strip stays dark.
  void Begin(vec2 low, float size, const Environment& environment, int pixels, bool fine);
  bool PrepareLike(const SunMap& other);  // takes as much memory as the other has, bit by bit
  bool Continue(size_t triangles, int tiles);

  bool Covers(const Bounds& bounds) const;
  bool Touches(const Bounds& bounds) const;
  float Size() const { return size; }
  vec2 Centre() const { return low + size * 0.5f; }
  mat4 ShadowMatrix() const;  // world to texture
  vec4 Page() const { return {low.x, low.y, 1 / size, 1 / size}; }
  void Bind() const;

 private:
  mat4 GroundMatrix(vec3 way) const;
  bool TakeMemory();  // for one picture, which takes a while; true when it has all
  void DrawHeights(bool ofGround, vec3 way, const Target& target, size_t triangles);
  void DrawTiles(int count);
  void AddLamps();

  vec2 low{0};
  float size = 1;
  int pixels = 2048;
  bool fine = false, ready = false;
  Environment environment;
  Target sun, above, ground, page;
  int stage = 0, tile = 0;
  size_t next = 0;
};

}  // namespace engine
