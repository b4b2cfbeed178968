#include "game/driving/city/traffic/PlayersView.h"

#include "engine/draw/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Window.h"
#include "engine/scene/Layers.h"

namespace {

constexpr float size = 3, roof = 1.4f;  // metres

}  // namespace

bool PlayersView::InPicture(vec3 place) {
  const Camera* camera = Camera::Main();
  if (!camera) return false;
  const vec2 window = Window::Size();
  Bounds car;
  car.Add(place - size);
  car.Add(place + size);
  return camera->Look(window.x / window.y).Sees(car);
}

bool PlayersView::Sees(vec3 place) {
  if (!InPicture(place)) return false;
  static const uint32_t houses = Layers::Mask({"Building"});
  const vec3 eye = Camera::Main()->transform->WorldPosition();
  // A car is longer than high: it is hidden only when both of its ends are.
  const vec3 across = glm::normalize(glm::cross(vec3(0, 1, 0), place - eye)) * size;
  for (const vec3 end : {place - across, place + across}) {
    const vec3 way = end + vec3(0, roof, 0) - eye;
    if (!Physics::Ray(eye, way / glm::length(way), glm::length(way), houses)) return true;
  }
  return false;
}

bool PlayersView::Notices(vec3 place) {
  constexpr float hardlySeen = 280;  // metres
  const Camera* camera = Camera::Main();
  if (!camera) return false;
  const vec3 way = place - camera->transform->WorldPosition();
  const bool behind = glm::dot(way, camera->transform->Forward()) < 0;  // at most its nose is below the picture
  return !behind && glm::length(way) < hardlySeen && Sees(place);
}
