#include "game/driving/city/traffic/PlayersView.h"

#include "engine/draw/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Window.h"
#include "engine/scene/Layers.h"

namespace {

constexpr float halfSize = 3, roofHeight = 1.4f;  // metres

}  // namespace

bool PlayersView::IsOnScreen(vec3 position) {
  const Camera* camera = Camera::Main();
  if (!camera) return false;
  const vec2 window = Window::Size();
  Bounds car;
  car.Add(position - halfSize);
  car.Add(position + halfSize);
  return camera->GetFrustum(window.x / window.y).Intersects(car);
}

bool PlayersView::CanSee(vec3 position) {
  if (!IsOnScreen(position)) return false;
  static const uint32_t buildings = Layers::Mask({"Building"});
  const vec3 eye = Camera::Main()->transform->WorldPosition();
  // A car is long, so it only counts as hidden if both ends are.
  const vec3 across = glm::normalize(glm::cross(vec3(0, 1, 0), position - eye)) * halfSize;
  for (const vec3 end : {position - across, position + across}) {
    const vec3 offset = end + vec3(0, roofHeight, 0) - eye;
    if (!Physics::Ray(eye, offset / glm::length(offset), glm::length(offset), buildings)) return true;
  }
  return false;
}

bool PlayersView::WouldNotice(vec3 position) {
  constexpr float maxDistance = 280;  // metres
  const Camera* camera = Camera::Main();
  if (!camera) return false;
  const vec3 offset = position - camera->transform->WorldPosition();
  // If the middle of a car is behind the camera, at most one end is in front, and that is below the picture.
  const bool behind = glm::dot(offset, camera->transform->Forward()) < 0;
  return !behind && glm::length(offset) < maxDistance && CanSee(position);
}
