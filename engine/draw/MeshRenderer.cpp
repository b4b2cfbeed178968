#include "engine/draw/MeshRenderer.h"

#include "engine/draw/Camera.h"

namespace engine {

REGISTER(MeshRenderer)

namespace {

std::vector<MeshRenderer*>& EnabledRenderers() {
  static std::vector<MeshRenderer*> all;
  return all;
}

Bounds TransformedBounds(const Bounds& box, const mat4& world) {
  const vec3 centre = world * vec4(box.Centre(), 1), half = box.Size() * 0.5f;
  vec3 extent(0);
  for (int i = 0; i < 3; ++i) extent += glm::abs(vec3(world[i])) * half[i];
  return {centre - extent, centre + extent};
}

}  // namespace

const std::vector<MeshRenderer*>& MeshRenderer::All() { return EnabledRenderers(); }
void MeshRenderer::OnEnable() { EnabledRenderers().push_back(this); }
void MeshRenderer::OnDisable() { std::erase(EnabledRenderers(), this); }

// Updated when the object has moved or the first level has a new shape. Changes to other levels aren't noticed.
const Bounds& MeshRenderer::WorldBounds() const {
  const uint32_t version = transform->Version();
  const uint32_t shape = levels.empty() || !levels[0].mesh ? 0 : levels[0].mesh->Version();
  if (version != transformVersion || shape != shapeVersion) {
    transformVersion = version;
    shapeVersion = shape;
    const mat4& world = transform->World();
    isStatic = world == mat4(1);
    bounds = {};
    for (const MeshLevel& level : levels)
      if (level.mesh)
        bounds.Add(isStatic ? level.mesh->GetBounds() : TransformedBounds(level.mesh->GetBounds(), world));
  }
  return bounds;
}

bool MeshRenderer::SeenBy(const Frustum& frustum, uint32_t layers) const {
  const bool inLayers = layers >> (object->layer & 31) & 1;
  return Alive() && !hidden && !levels.empty() && inLayers && frustum.Intersects(WorldBounds());
}

bool MeshRenderer::Shows(size_t level, float distance, int coarser) const {
  if (!levels[level].mesh) return false;
  if (forcedLevel >= 0) return level == std::min(size_t(forcedLevel + coarser), levels.size() - 1);
  return distance >= levels[level].from && distance < levels[level].until;
}

bool MeshRenderer::IsStatic() const {
  WorldBounds();  // updates `isStatic`
  return isStatic;
}

bool MeshRenderer::Casts() const { return castsShadow && !hidden && !levels.empty() && Alive() && IsStatic(); }

const Material* MeshRenderer::MaterialOf(const MeshLevel& level, size_t part) const {
  if (level.material) return level.material.get();
  if (part < materials.size() && materials[part]) return materials[part].get();
  static std::unordered_map<std::string, std::shared_ptr<Material>> loaded;
  const std::string& name = level.mesh->Parts()[part].material;
  std::shared_ptr<Material>& material = loaded[name];
  if (!material) material = Material::Load(name);
  return material.get();
}

}  // namespace engine
