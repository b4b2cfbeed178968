#pragma once
#include "engine/draw/Material.h"
#include "engine/draw/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {

struct Frustum;

// A level of detail: the mesh for a range of distances.
struct MeshLevel {
  std::shared_ptr<Mesh> mesh;
  float from = 0, until = INFINITY;    // metres from the camera to the nearest point
  std::shared_ptr<Material> material;  // replaces the materials of the mesh
};
FIELDS(MeshLevel, mesh, from, until, material)

// Draws a mesh at its object. Moving objects with the same mesh share draw calls.
class MeshRenderer : public Component {
 public:
  std::vector<MeshLevel> levels;
  // One for each part of the mesh; null = the mesh's own material.
  std::vector<std::shared_ptr<Material>> materials;
  int forcedLevel = -1;  // index of the only level to be shown; −1 = depends on the distance
  bool castsShadow = true;
  bool hidden = false;  // not drawn, even if enabled
  // What these mean depends on the shader: for a car, its paint and lamps. common.glsl repeats the defaults.
  vec4 values0{1, 1, 1, 0}, values1{0};
  bool HasValues() const { return values0 != vec4(1, 1, 1, 0) || values1 != vec4(0); }  // differ from the defaults

  void SetMesh(std::shared_ptr<Mesh> mesh) { levels = {{std::move(mesh)}}; }

  const Bounds& WorldBounds() const;
  bool SeenBy(const Frustum& frustum, uint32_t layers) const;
  // Several levels may be shown at once. `coarser` is added to a forced level, since reflections need less detail.
  bool Shows(size_t level, float distance, int coarser = 0) const;
  bool IsStatic() const;  // static: the transform is the identity, so the vertices are in world space
  bool Casts() const;     // casts a shadow into the sun maps, which only contain static meshes
  const Material* MaterialOf(const MeshLevel& level, size_t part) const;

  void OnEnable() override;
  void OnDisable() override;
  static const std::vector<MeshRenderer*>& All();

  MEMBERS(MeshRenderer, Component, levels, materials, forcedLevel, castsShadow, hidden, values0, values1)

 private:
  mutable Bounds bounds;
  mutable uint32_t transformVersion = 0, shapeVersion = 0;
  mutable bool isStatic = false;
};

}  // namespace engine
