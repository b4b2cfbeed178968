#include "engine/draw/Camera.h"

#include "engine/draw/FieldOfView.h"
#include "engine/platform/Window.h"

namespace engine {

REGISTER(Camera)

Frustum::Frustum(const mat4& view, vec3 eye) : view(view), eye(eye) {
  const mat4 rows = glm::transpose(view);
  for (int i = 0; i < 3; ++i) {  // left and right, which Faces() checks; bottom and top; near and far
    planes[i * 2] = rows[3] + rows[i];
    planes[i * 2 + 1] = rows[3] - rows[i];
  }
}

Frustum Frustum::Mirrored(float height) const {
  const mat4 reflection = glm::translate(mat4(1), {0, 2 * height, 0}) * glm::scale(mat4(1), {1, -1, 1});
  return Frustum(view * reflection, {eye.x, 2 * height - eye.y, eye.z});
}

// Whether any of the box is on the inner side of the plane.
static bool Reaches(const vec4& plane, const Bounds& bounds) {
  const vec3 innermost(plane.x > 0 ? bounds.high.x : bounds.low.x, plane.y > 0 ? bounds.high.y : bounds.low.y,
                       plane.z > 0 ? bounds.high.z : bounds.low.z);
  return glm::dot(vec3(plane), innermost) + plane.w >= 0;
}

bool Frustum::Intersects(const Bounds& bounds) const {
  return std::ranges::all_of(planes, [&](const vec4& plane) { return Reaches(plane, bounds); });
}

bool Frustum::Faces(const Bounds& bounds) const { return Reaches(planes[0], bounds) && Reaches(planes[1], bounds); }

float VerticalFieldOfView(float fieldOfView, float aspect) {
  constexpr float minHorizontal = 50;  // degrees
  if (aspect >= 1) return fieldOfView;
  const float vertical = 2 * std::atan(std::tan(glm::radians(minHorizontal / 2)) / aspect);
  return std::max(fieldOfView, glm::degrees(vertical));
}

Frustum Camera::GetFrustum(float aspect) const {
  const float verticalFieldOfView = picture ? fieldOfView : VerticalFieldOfView(fieldOfView, aspect);
  const mat4 projection =
      orthographic
          ? glm::orthoLH_NO(-height * aspect / 2, height * aspect / 2, -height / 2, height / 2, nearest, farthest)
          : glm::perspectiveLH_NO(glm::radians(verticalFieldOfView), aspect, nearest, farthest);
  const vec3 eye = transform->WorldPosition();
  const quat rotation = transform->WorldRotation();
  Frustum frustum(projection * glm::lookAtLH(eye, eye + rotation * vec3(0, 0, 1), rotation * vec3(0, 1, 0)), eye);
  frustum.clearDistance = clearDistance;
  return frustum;
}

vec3 Camera::ToScreen(vec3 world) const {
  const vec2 size = Window::Size();
  const vec4 p = GetFrustum(size.x / size.y).view * vec4(world, 1);
  const float ahead = glm::dot(world - transform->WorldPosition(), transform->Forward());
  const float w = std::abs(p.w) < 1e-4f ? 1e-4f : p.w;
  return {(p.x / w * 0.5f + 0.5f) * size.x, (p.y / w * 0.5f + 0.5f) * size.y, ahead};
}

vec3 Camera::Ray(vec2 pixel) const {
  if (orthographic) return transform->Forward();
  const vec2 size = Window::Size();
  const vec4 far = glm::inverse(GetFrustum(size.x / size.y).view) * vec4(pixel / size * 2.f - 1.f, 1, 1);
  return glm::normalize(vec3(far) / far.w - transform->WorldPosition());
}

Camera* Camera::Main() {
  Camera* main = nullptr;
  detail::EachOfType<Camera>([&](Component* component, Camera* camera) {
    if (component->Alive() && component->Active() && !camera->picture && (!main || camera->depth < main->depth))
      main = camera;
    return true;  // visits all of them
  });
  return main;
}

std::vector<Camera*> Camera::ByDepth() {
  std::vector<Camera*> cameras = FindAll<Camera>();
  std::erase_if(cameras, [](const Camera* camera) { return !camera->Active(); });
  std::stable_sort(cameras.begin(), cameras.end(),
                   [](const Camera* a, const Camera* b) { return a->depth < b->depth; });
  return cameras;
}

}  // namespace engine
