#include "engine/base/Math.h"

namespace engine {

quat FromEuler(vec3 degrees) {
  const vec3 a = glm::radians(degrees);
  return glm::angleAxis(a.y, vec3(0, 1, 0)) * glm::angleAxis(a.x, vec3(1, 0, 0)) * glm::angleAxis(a.z, vec3(0, 0, 1));
}

vec3 ToEuler(const quat& rotation) {
  const mat3 m = glm::mat3_cast(rotation);                      // m[column][row]
  const float horizontalLength = std::hypot(m[2][0], m[2][2]);  // of the forward vector
  vec3 a;
  a.x = std::atan2(-m[2][1], horizontalLength);
  if (horizontalLength > 0.001f) {
    a.y = std::atan2(m[2][0], m[2][2]);
    a.z = std::atan2(m[0][1], m[1][1]);
  } else {  // looking straight up or down: treat the whole rotation as yaw
    a.y = std::atan2(-m[0][2], m[0][0]);
    a.z = 0;
  }
  a = glm::degrees(a);
  for (int i = 0; i < 3; ++i) {
    if (a[i] < 0) a[i] += 360;
    if (a[i] >= 360) a[i] -= 360;
  }
  return a;
}

quat LookRotation(vec3 forward, vec3 up) {
  const float length = glm::length(forward);
  if (length < 1e-6f) return quat(1, 0, 0, 0);
  const vec3 z = forward / length;
  vec3 x = glm::cross(up, z);
  // If `up` is parallel to `forward`, uses the y axis instead, or the z axis if that is parallel, too.
  if (glm::dot(x, x) < 1e-10f) x = glm::cross(std::abs(z.y) < 0.9f ? vec3(0, 1, 0) : vec3(0, 0, -z.y), z);
  x = glm::normalize(x);
  return glm::normalize(glm::quat_cast(mat3(x, glm::cross(z, x), z)));
}

float MoveTowards(float from, float to, float step) {
  if (std::abs(to - from) <= step) return to;
  return to > from ? from + step : from - step;
}

float DeltaAngle(float from, float to) {
  const float d = std::fmod(to - from, 360.f);
  if (d > 180) return d - 360;
  return d < -180 ? d + 360 : d;
}

float LengthOf(std::span<const vec3> line) {
  float length = 0;
  for (size_t i = 1; i < line.size(); ++i) length += glm::distance(line[i - 1], line[i]);
  return length;
}

}  // namespace engine
