#pragma once
#include "engine/draw/Material.h"
#include "engine/draw/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {

struct Sight;

// A mesh for a range of distances.
struct MeshLevel {
  std::shared_ptr<Mesh> mesh;
  float from = 0, until = INFINITY;    // metres from the camera to the nearest point
  std::shared_ptr<Material> material;  // instead of the mesh's own
};
FIELDS(MeshLevel, mesh, from, until, material)

// Draws a mesh where its object is. Many with the same mesh go out as one call.
class MeshRenderer : public Component {
 public:
  std::vector<MeshLevel> levels;
  std::vector<std::shared_ptr<Material>> materials;  // instead of the mesh's own, part by part
  int forcedLevel = -1;                              // shown at every distance; −1: by distance
  bool castsShadow = true;
  bool hidden = false;  // switched off by force, whatever `enabled` says
  // For the shader: a car's paint and lamps. common.glsl has the same defaults, for what needs none of its own.
  vec4 values0{1, 1, 1, 0}, values1{0};
  bool HasValues() const { return values0 != vec4(1, 1, 1, 0) || values1 != vec4(0); }

  void SetMesh(std::shared_ptr<Mesh> mesh) { levels = {{std::move(mesh)}}; }

  const Bounds& WorldBounds() const;
  bool SeenBy(const Sight& sight, uint32_t layers) const;
  // Several levels may be shown at once. `coarser` counts for a forced level only: mirrors need less detail.
  bool Shows(size_t level, float distance, int coarser = 0) const;
  bool Still() const;  // stands where its mesh was made: no transform needed
  bool Casts() const;  // into the sun maps, which know only what stands still
  const Material* MaterialOf(const MeshLevel& level, size_t part) const;

  void OnEnable() override;
  void OnDisable() override;
  static const std::vector<MeshRenderer*>& All();

  MEMBERS(MeshRenderer, Component, levels, materials, forcedLevel, castsShadow, hidden, values0, values1)

 private:
  mutable Bounds bounds;
  mutable uint32_t knownVersion = 0, knownShape = 0;
  mutable bool still = false;
};

}  // namespace engine
