#pragma once
#include "engine/scene/Component.h"

namespace engine {

// The position, rotation and scale of an object, relative to its parent unless a name says World.
class Transform : public Component {
 public:
  vec3 Position() const {
    World();  // for a Rect, this updates the position
    return position;
  }
  quat Rotation() const { return rotation; }
  vec3 Scale() const { return scale; }
  void SetPosition(vec3 value);
  void SetRotation(quat value);
  void SetScale(vec3 value);
  vec3 Angles() const { return ToEuler(rotation); }
  void SetAngles(vec3 degrees) { SetRotation(FromEuler(degrees)); }

  vec3 WorldPosition() const { return vec3(World()[3]); }
  quat WorldRotation() const;
  vec3 WorldScale() const;  // exact unless a parent is skewed
  void SetWorldPosition(vec3 value);
  void SetWorldRotation(quat value);
  void SetWorldPose(vec3 position, quat rotation);
  const mat4& World() const {  // from local to world space
    if (stale) UpdateWorld();
    return world;
  }

  vec3 Right() const { return WorldRotation() * vec3(1, 0, 0); }
  vec3 Up() const { return WorldRotation() * vec3(0, 1, 0); }
  vec3 Forward() const { return WorldRotation() * vec3(0, 0, 1); }
  vec3 ToWorld(vec3 point) const { return vec3(World() * vec4(point, 1)); }
  vec3 FromWorld(vec3 point) const;

  uint32_t Version() const;  // changes whenever the world pose may have changed

  // For physics only, which has to follow objects that rarely move. After Watch(), the next TakeMoved() contains the
  // transform whenever its world pose may have changed. Calling TakeMoved() anywhere else would hide these changes from
  // physics.
  void Watch() {
    watched = true;
    World();
  }
  static const std::vector<Ref<Transform>>& TakeMoved();  // valid until the next call
  static bool AnyMoved();

  MEMBERS(Transform, Component, Position, Rotation, Scale, Angles)

 protected:
  // For Rect, which is positioned by its anchors. UpdateLayout() is called before the pose is read, Moved() after the
  // position was set, and Changed() whenever the local pose changes.
  virtual void UpdateLayout() const {}
  virtual void Moved() {}
  virtual void Changed() {}
  void Invalidate();         // call when the local pose has changed; invalidates everything below, too
  mat4 LocalMatrix() const;  // from local to parent space
  vec3 position{0}, scale{1};
  quat rotation{1, 0, 0, 0};

 private:
  friend class SceneObject;
  const Transform* ParentTransform() const;
  void UpdateWorld() const;
  mutable mat4 world{1};
  mutable bool stale = true;
  bool watched = false;
  uint32_t version = 1;
};

}  // namespace engine
