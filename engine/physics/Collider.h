#pragma once
#include <memory>

#include "engine/scene/SceneObject.h"

class btCollisionObject;
class btCollisionShape;

namespace engine {

class RigidBody;

// A solid shape, or a trigger that only detects other colliders. If there is a RigidBody on its object or on one of
// that object's parents, a solid shape is a part of that body, and only exists while the body is enabled. Any other
// collider follows its object. The tag and name of a collider are those of its object.
//
// Changes to its size, scale, layer, body or `isTrigger` only take effect once it is disabled and enabled again. A part
// of a body doesn't use its own layer, but the current one of the body's object.
class Collider : public Component {
 public:
  bool isTrigger = false;
  std::string material;  // surface type, which decides the grip and the sound of tyres

  RigidBody* Body() const { return body.Get(); }
  Bounds GetBounds() const;
  vec3 ClosestPoint(vec3 point) const;  // a mesh that isn't convex counts as its bounding box

  void OnEnable() override;
  void OnDisable() override;

  MEMBERS(Collider, Component, isTrigger, material)

  // The shape in the object's local space, already scaled to world size. Created when the collider is enabled.
  struct Shape {
    std::unique_ptr<btCollisionShape> shape;
    vec3 centre{0};
    std::shared_ptr<void> data;  // owns the data that the shape points to
  };
  virtual Shape MakeShape(vec3 scale) const = 0;

 private:
  friend class PhysicsWorld;
  friend class RigidBody;
  Ref<RigidBody> body;
  Shape scaled;
  std::unique_ptr<btCollisionObject> ownObject;  // null if the collider is a part of a body
  uint64_t number = 0;                           // unique, never reused
};

class BoxCollider : public Collider {
 public:
  vec3 centre{0}, size{1};
  bool continues = false;  // other boxes continue it along z, so that bodies can't hit its ends
  MEMBERS(BoxCollider, Collider, centre, size, continues)
  Shape MakeShape(vec3 scale) const override;
};

class SphereCollider : public Collider {
 public:
  vec3 centre{0};
  float radius = 0.5f;
  MEMBERS(SphereCollider, Collider, centre, radius)
  Shape MakeShape(vec3 scale) const override;
};

class CapsuleCollider : public Collider {  // upright; `height` includes both round ends
 public:
  vec3 centre{0};
  float radius = 0.5f, height = 2;
  MEMBERS(CapsuleCollider, Collider, centre, radius, height)
  Shape MakeShape(vec3 scale) const override;
};

// A collider with the shape of a mesh. `mesh` names a file or one of its parts: "city/ground#Road_12" is the part
// Road_12 of meshes/city/ground.mesh.
class MeshCollider : public Collider {
 public:
  std::string mesh;
  bool convex = false;  // uses the mesh's convex hull, which is required for bodies that physics moves
  MEMBERS(MeshCollider, Collider, mesh, convex)
  Shape MakeShape(vec3 scale) const override;
};

}  // namespace engine
