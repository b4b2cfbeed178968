#include "engine/scene/Transform.h"

#include "engine/scene/SceneObject.h"

namespace engine {

REGISTER(Transform)

namespace {

std::vector<Ref<Transform>> moved;  // for the next TakeMoved()

}  // namespace

const std::vector<Ref<Transform>>& Transform::TakeMoved() {
  static std::vector<Ref<Transform>> taken;  // swapped with `moved`, so that neither list is reallocated every frame
  taken.clear();
  taken.swap(moved);
  return taken;
}

bool Transform::AnyMoved() { return !moved.empty(); }

const Transform* Transform::ParentTransform() const {
  return object && object->Parent() ? object->Parent()->transform : nullptr;
}

void Transform::Invalidate() {
  Changed();
  // If this object is stale already, so is everything below it.
  if (stale) return void(++version);
  object->Visit([](SceneObject& o) {
    const bool wasStale = o.transform->stale;
    o.transform->stale = true;
    ++o.transform->version;
    if (!wasStale && o.transform->watched) moved.push_back(o.transform);
    return !wasStale;
  });
}

void Transform::SetPosition(vec3 value) {
  UpdateLayout();
  if (value == position) return;
  position = value;
  Moved();
  Invalidate();
}
void Transform::SetRotation(quat value) {
  if (value == rotation) return;
  rotation = value;
  Invalidate();
}
void Transform::SetScale(vec3 value) {
  if (value == scale) return;
  scale = value;
  Invalidate();
}

mat4 Transform::LocalMatrix() const {
  UpdateLayout();
  mat4 localMatrix = glm::mat4_cast(rotation);
  localMatrix[0] *= scale.x;
  localMatrix[1] *= scale.y;
  localMatrix[2] *= scale.z;
  localMatrix[3] = vec4(position, 1);
  return localMatrix;
}

void Transform::UpdateWorld() const {
  const Transform* parent = ParentTransform();
  world = parent ? parent->World() * LocalMatrix() : LocalMatrix();
  stale = false;
}

uint32_t Transform::Version() const {
  World();  // clears `stale` up to the root: otherwise the next change might not be counted
  return version;
}

vec3 Transform::FromWorld(vec3 point) const {
  mat4 worldMatrix = World();
  // A depth of 0 would make the matrix singular
  if (worldMatrix[2] == vec4(0)) worldMatrix[2] = vec4(glm::cross(vec3(worldMatrix[0]), vec3(worldMatrix[1])), 0);
  return vec3(glm::inverse(worldMatrix) * vec4(point, 1));
}

quat Transform::WorldRotation() const {
  quat r = rotation;
  for (const Transform* parent = ParentTransform(); parent; parent = parent->ParentTransform())
    r = parent->rotation * r;
  return r;
}

vec3 Transform::WorldScale() const {
  const mat4& w = World();
  return {glm::length(vec3(w[0])), glm::length(vec3(w[1])), glm::length(vec3(w[2]))};
}

void Transform::SetWorldPosition(vec3 value) {
  const Transform* parent = ParentTransform();
  SetPosition(parent ? parent->FromWorld(value) : value);
}

void Transform::SetWorldRotation(quat value) {
  const Transform* parent = ParentTransform();
  SetRotation(parent ? glm::inverse(parent->WorldRotation()) * value : value);
}

void Transform::SetWorldPose(vec3 newPosition, quat newRotation) {
  SetWorldPosition(newPosition);
  SetWorldRotation(newRotation);
}

}  // namespace engine
