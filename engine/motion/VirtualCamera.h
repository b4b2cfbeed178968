#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A view that a camera may take: from a point of a path, looking at something. The CameraRig goes to whichever virtual
// camera was switched on last.
class VirtualCamera : public Component {
 public:
  std::vector<vec3> path;  // relative to the object; a smooth curve through all points
  bool closed = true;
  float pathPosition = 0;  // 0 to 1 along the whole path; a closed one goes on and on
  Ref<Transform> lookAt;
  vec3 lookOffset{0};
  float fieldOfView = 55;

  vec3 Place() const;
  quat Rotation() const;

  static VirtualCamera* Live();  // none when all are off
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(VirtualCamera, Component, path, closed, pathPosition, lookAt, lookOffset, fieldOfView)
};

// On the camera's object: follows the live virtual camera, and glides from one to the next.
class CameraRig : public Component {
 public:
  float blendTime = 1;  // seconds, whatever the game's time scale

  void Cut() { followed = nullptr; }  // to the live one at once
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(CameraRig, Component, blendTime)

 private:
  struct Pose {
    vec3 place{0};
    quat rotation{1, 0, 0, 0};
    float fieldOfView = 60;
  };
  Ref<VirtualCamera> followed;
  Pose shown, from;
  float blended = 1;
};

}  // namespace engine
