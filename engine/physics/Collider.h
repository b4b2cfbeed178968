#pragma once
#include <memory>

#include "engine/scene/SceneObject.h"

class btCollisionObject;
class btCollisionShape;

namespace engine {

class RigidBody;

// A shape that things run into, or a trigger that only notices them. Below a RigidBody a shape is part of that body,
// and gone while the body is switched off; otherwise it stands where its object is. Tag and name are those of its
// object.
//
// Its measures and scale, `isTrigger`, the layer of its object and its place in a body count as they are when it is
// enabled: after a change, switch it off and on again. Only the parts of a body follow the layer that the body has now.
class Collider : public Component {
 public:
  bool isTrigger = false;
  std::string material;  // of the ground: how tyres grip and sound

  RigidBody* Body() const { return body.Get(); }
  Bounds GetBounds() const;
  vec3 ClosestPoint(vec3 point) const;  // of a mesh that is not convex: of its bounds

  void OnEnable() override;
  void OnDisable() override;

  MEMBERS(Collider, Component, isTrigger, material)

  // The shape in the object's own space, with the world's scale worked in; made when the collider is enabled.
  struct Shape {
    std::unique_ptr<btCollisionShape> shape;
    vec3 centre{0};
    std::shared_ptr<void> data;  // what the shape points to
  };
  virtual Shape MakeShape(vec3 scale) const = 0;

 private:
  friend class PhysicsWorld;
  friend class RigidBody;
  Ref<RigidBody> body;
  Shape shape;
  std::unique_ptr<btCollisionObject> standing;  // its own object in the world; none when it is a part of a body
  uint64_t number = 0;                          // no later collider gets the same
};

class BoxCollider : public Collider {
 public:
  vec3 centre{0}, size{1};
  MEMBERS(BoxCollider, Collider, centre, size)
  Shape MakeShape(vec3 scale) const override;
};

class SphereCollider : public Collider {
 public:
  vec3 centre{0};
  float radius = 0.5f;
  MEMBERS(SphereCollider, Collider, centre, radius)
  Shape MakeShape(vec3 scale) const override;
};

class CapsuleCollider : public Collider {  // upright; `height` is that of the whole, with both round ends
 public:
  vec3 centre{0};
  float radius = 0.5f, height = 2;
  MEMBERS(CapsuleCollider, Collider, centre, radius, height)
  Shape MakeShape(vec3 scale) const override;
};

// "city/ground#Road_12" is the part Road_12 of meshes/city/ground.mesh.
class MeshCollider : public Collider {
 public:
  std::string mesh;
  bool convex = false;  // moving bodies need it
  MEMBERS(MeshCollider, Collider, mesh, convex)
  Shape MakeShape(vec3 scale) const override;
};

}  // namespace engine
