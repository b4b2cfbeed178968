#pragma once
#include "engine/draw/MeshRenderer.h"
#include "engine/draw/inside/Skyline.h"
#include "engine/draw/inside/SunLight.h"

namespace engine {

struct DrawItem {
  const Material* material;
  const Mesh* mesh;
  const MeshRenderer* renderer;  // none: stands still, drawn without a transform
  uint32_t first, count;
  float distance;
  bool near;  // inside the fine sun map
};

// What a camera sees of the scene's meshes, sorted for drawing: by material, and from near to far.
class DrawList {
 public:
  explicit DrawList(const SunLight& sun) : sun(sun) {}
  void Collect(const Sight& sight, uint32_t layers, int coarser = 0);

  bool Hides(const Bounds& box) const { return skyline.Hides(box); }  // behind houses

  std::vector<DrawItem> items;

 private:
  void Add(const MeshRenderer& r, const MeshLevel& level, const Sight& sight, float distance);
  void Add(const DrawItem& item);

  const SunLight& sun;
  Skyline skyline;
  std::vector<const MeshRenderer*> seen;  // while items are collected
};

}  // namespace engine
