#pragma once
#include "engine/scene/Component.h"

namespace engine {

// Where an object is. Positions are relative to the parent unless a name says World.
class Transform : public Component {
 public:
  vec3 Position() const {
    World();  // a rectangle gets its position only then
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
  vec3 WorldScale() const;  // exact as long as nothing above is skewed
  void SetWorldPosition(vec3 value);
  void SetWorldRotation(quat value);
  void SetWorldPose(vec3 position, quat rotation);
  const mat4& World() const {  // from own space to the world's
    if (stale) Renew();
    return world;
  }

  vec3 Right() const { return WorldRotation() * vec3(1, 0, 0); }
  vec3 Up() const { return WorldRotation() * vec3(0, 1, 0); }
  vec3 Forward() const { return WorldRotation() * vec3(0, 0, 1); }
  vec3 ToWorld(vec3 point) const { return vec3(World() * vec4(point, 1)); }
  vec3 FromWorld(vec3 point) const;

  uint32_t Version() const;  // changes whenever the world pose may have

  // For physics, which must follow what stands still most of the time: once watched, a transform is in the next
  // TakeMoved() after its world pose may have changed. Nobody else may take the list, or physics would miss the moves.
  void Watch() {
    watched = true;
    World();
  }
  static const std::vector<Ref<Transform>>& TakeMoved();  // the list holds until the next call
  static bool AnyMoved();

  MEMBERS(Transform, Component, Position, Rotation, Scale, Angles)

 protected:
  // For rectangles, which are placed by their anchors. Place() is called before the pose is read, Moved() when the
  // position was set, Changed() at every change of its own pose.
  virtual void Place() const {}
  virtual void Moved() {}
  virtual void Changed() {}
  void Touch();      // own pose changed: everything below moves too
  mat4 Own() const;  // from own space to the parent's
  vec3 position{0}, scale{1};
  quat rotation{1, 0, 0, 0};

 private:
  friend class SceneObject;
  const Transform* Above() const;
  void Renew() const;
  mutable mat4 world{1};
  mutable bool stale = true;
  bool watched = false;
  uint32_t version = 1;
};

}  // namespace engine
