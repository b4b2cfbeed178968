#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A camera position on a path, and what to look at from there. The CameraRig follows the virtual camera that was
// enabled last.
class VirtualCamera : public Component {
 public:
  std::vector<vec3> path;  // relative to the object; a smooth curve through all points
  bool closed = true;
  float pathPosition = 0;  // fraction of the whole path; on a closed path it wraps around
  // If null, the camera looks in the direction of its object.
  Ref<Transform> lookAt;
  vec3 lookOffset{0};  // in the local space of `lookAt`
  float fieldOfView = 55;

  vec3 Position() const;
  quat Rotation() const;

  static VirtualCamera* Live();  // null if none is enabled
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(VirtualCamera, Component, path, closed, pathPosition, lookAt, lookOffset, fieldOfView)
};

// Belongs to the camera's object. Follows the live virtual camera, and blends from one to the next.
class CameraRig : public Component {
 public:
  float blendTime = 1;  // seconds of real time

  void Cut() { followed = nullptr; }  // switches to the live camera without blending
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(CameraRig, Component, blendTime)

 private:
  struct Pose {
    vec3 target{0};
    vec3 offset{0};  // from the target to the camera, in the camera's own space
    quat rotation{1, 0, 0, 0};
    float fieldOfView = 60;
  };
  Ref<VirtualCamera> followed;
  Pose shown, blendStart;
  float blendProgress = 1;
};

}  // namespace engine
