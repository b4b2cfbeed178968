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
  const float along =
      closed ? (pathPosition - std::floor(pathPosition)) * float(count) : Clamp01(pathPosition) * float(count - 1);
  const int first = std::min(int(along), closed ? count - 1 : count - 2);
  const auto at = [&](int i) { return path[size_t(closed ? (i + count) % count : std::clamp(i, 0, count - 1))]; };
  return transform->ToWorld(
      SmoothBetween(at(first - 1), at(first), at(first + 1), at(first + 2), along - float(first)));
}

quat VirtualCamera::Rotation() const {
  return lookAt ? LookRotation(lookAt->ToWorld(lookOffset) - Position()) : transform->WorldRotation();
}

void CameraRig::OnEnable() {
  followed = nullptr;
  blended = 1;
}

void CameraRig::OnLateUpdate() {
  VirtualCamera* live = VirtualCamera::Live();
  if (!live) return;
  if (followed != live) {
    from = shown;
    blended = followed == nullptr ? 1.f : 0.f;
    followed = live;
  }
  blended = blendTime > 0 ? std::min(1.f, blended + Time::unscaledDelta / blendTime) : 1;
  const float t = glm::smoothstep(0.f, 1.f, blended);
  shown = {live->Position(), live->Rotation(), live->fieldOfView};
  if (t < 1)
    shown = {Lerp(from.position, shown.position, t), glm::slerp(from.rotation, shown.rotation, t),
             Lerp(from.fieldOfView, shown.fieldOfView, t)};
  transform->SetWorldPose(shown.position, shown.rotation);
  if (Camera* camera = Get<Camera>()) camera->fieldOfView = shown.fieldOfView;
}

}  // namespace engine
