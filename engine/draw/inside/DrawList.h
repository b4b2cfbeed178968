#pragma once
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/inside/Skyline.h"
#include "engine/draw/inside/SunLight.h"

namespace engine {

struct DrawItem {
  const Material* material;
  const Mesh* mesh;
  const MeshRenderer* renderer;  // null if the mesh needs neither a transform nor values
  uint32_t first, count;         // the range in the mesh's indices
  float distance;                // metres from the camera
  bool near;                     // lit by the fine sun map, see SunLight
};

// The meshes in view of a camera, sorted for drawing: by material, then from near to far.
class DrawList {
 public:
  explicit DrawList(const SunLight& sun) : sun(sun) {}
  void Collect(const Frustum& frustum, uint32_t layers, int coarser = 0);  // `coarser`: see MeshRenderer::Shows()

  bool Hides(const Bounds& box) const { return skyline.Hides(box); }  // whether houses hide it completely

  std::vector<DrawItem> items;

 private:
  void Add(const MeshRenderer& r, const MeshLevel& level, const Frustum& frustum, float distance);  // visible parts
  void Add(const DrawItem& item);  // merges adjacent parts of a mesh into one draw call

  const SunLight& sun;
  Skyline skyline;
  std::vector<const MeshRenderer*> seen;  // only for Collect(), which reuses its memory
};

}  // namespace engine
