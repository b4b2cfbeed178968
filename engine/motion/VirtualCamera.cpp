#include "engine/motion/VirtualCamera.h"

#include "engine/base/Spline.h"
#include "engine/draw/Camera.h"

namespace engine {

REGISTER(VirtualCamera)
REGISTER(CameraRig)

namespace {
std::vector<VirtualCamera*> enabledCameras;  // oldest first
}

VirtualCamera* VirtualCamera::Live() { return enabledCameras.empty() ? nullptr : enabledCameras.back(); }
void VirtualCamera::OnEnable() { enabledCameras.push_back(this); }
void VirtualCamera::OnDisable() { std::erase(enabledCameras, this); }

vec3 VirtualCamera::Position() const {
  const int count = int(path.size());
  if (count < 2) return transform->ToWorld(count ? path[0] : vec3(0));
  const float fractionalIndex =
      closed ? (pathPosition - std::floor(pathPosition)) * float(count) : Clamp01(pathPosition) * float(count - 1);
  const int first = std::min(int(fractionalIndex), closed ? count - 1 : count - 2);
  const auto pointAt = [&](int i) { return path[closed ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
  return transform->ToWorld(SmoothBetween(pointAt(first - 1), pointAt(first), pointAt(first + 1), pointAt(first + 2),
                                          fractionalIndex - float(first)));
}

quat VirtualCamera::Rotation() const {
  return lookAt ? LookRotation(lookAt->ToWorld(lookOffset) - Position()) : transform->WorldRotation();
}

void CameraRig::OnEnable() {
  followed = nullptr;
  blendProgress = 1;
}

void CameraRig::OnLateUpdate() {
  VirtualCamera* live = VirtualCamera::Live();
  if (!live) return;
  if (followed != live) {
    blendStart = shown;
    blendProgress = followed ? 0.f : 1.f;  // after Cut(), it is complete at once
    followed = live;
  }
  blendProgress = blendTime > 0 ? std::min(1.f, blendProgress + Time::unscaledDelta / blendTime) : 1;
  const float t = glm::smoothstep(0.f, 1.f, blendProgress);
  const vec3 position = live->Position(), target = live->lookAt ? live->lookAt->WorldPosition() : position;
  const quat rotation = live->Rotation();
  shown = {target, glm::inverse(rotation) * (position - target), rotation, live->fieldOfView};
  // Turns around the target, and flies in an arc to another one. A straight way would often lead through them.
  if (t < 1) {
    constexpr float arcHeight = 0.175f;  // as a fraction of the distance between the targets
    const float rise = 4 * t * (1 - t) * arcHeight * glm::distance(blendStart.target, target);
    shown = {Lerp(blendStart.target, target, t) + vec3(0, rise, 0), Lerp(blendStart.offset, shown.offset, t),
             glm::slerp(blendStart.rotation, rotation, t), Lerp(blendStart.fieldOfView, live->fieldOfView, t)};
  }
  transform->SetWorldPose(shown.target + shown.rotation * shown.offset, shown.rotation);
  if (Camera* camera = Get<Camera>()) camera->fieldOfView = shown.fieldOfView;
}

}  // namespace engine
