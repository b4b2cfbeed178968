#pragma once
#include "engine/base/Object.h"
#include "engine/draw/Environment.h"
#include "engine/draw/inside/Target.h"

namespace engine {

class MeshRenderer;

// The shadows and the ground lightmap ("page") of a square part of the world, drawn once instead of every frame. The
// depth map looks along the sun but is projected onto the ground, so that its texels stay aligned with the world.
class SunMap {
 public:
  static constexpr int tilesAcross = 16;  // the lightmap is drawn in this many tiles each way

  // Starts a new square. Call Continue() every frame until it returns true. `pixels`: size of the lightmap per side, a
  // multiple of tilesAcross, otherwise a strip stays dark.
  void Begin(vec2 low, float size, const Environment& environment, int pixels, bool fine);
  // Allocates the same textures as `other`, one per call. Returns true once it has them all.
  bool AllocateLike(const SunMap& other);
  bool Continue(size_t triangles, int tiles);  // draws about this many; returns true once it is ready

  bool Covers(const Bounds& bounds) const;   // contains all of it
  bool Touches(const Bounds& bounds) const;  // contains any of it
  float Size() const { return size; }
  vec2 Centre() const { return low + size * 0.5f; }
  mat4 ShadowMatrix() const;                                        // world to texture space
  vec4 Page() const { return {low.x, low.y, 1 / size, 1 / size}; }  // uPage: turns x and z into texture coordinates
  void Bind() const;

 private:
  mat4 GroundMatrix(vec3 direction) const;
  bool AllocateNext();  // one texture per call, since it is slow; returns true once all exist
  void DrawHeights(bool ofGround, vec3 direction, const Target& target, size_t triangles);
  void DrawTiles(int count);
  void AddLamps();

  vec2 low{0};
  float size = 1;
  int pixels = 2048;
  bool fine = false, ready = false;
  Environment environment;
  Target sunDepths, casterHeights, ground, lightmap;  // all but the lightmap are depth maps
  int stage = 0;                                      // 0 to 2: draws the depth maps; 3: draws the lightmap
  int tile = 0;                                       // the next tile of the lightmap
  std::vector<Ref<MeshRenderer>> renderers;           // those at the beginning of this stage; some may be gone by now
  size_t next = 0;                                    // the next renderer to draw into the depth map
};

}  // namespace engine
