#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <glm/glm.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <span>

// Space: x right, y up, z forward (left-handed). Angles are degrees.
namespace engine {

using glm::ivec2;
using glm::mat3;
using glm::mat4;
using glm::quat;
using glm::vec2;
using glm::vec3;
using glm::vec4;

constexpr float pi = 3.14159265358979f;

// An sRGB colour, with components from 0 to 1. Values above 1 glow.
struct Colour {
  float r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Colour&) const = default;
  Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  static constexpr Colour Hex(uint32_t rgb, float alpha = 1) {
    return {((rgb >> 16) & 255) / 255.f, ((rgb >> 8) & 255) / 255.f, (rgb & 255) / 255.f, alpha};
  }
};

struct Bounds {
  vec3 low{INFINITY}, high{-INFINITY};
  bool Empty() const { return low.x > high.x; }
  vec3 Centre() const { return (low + high) * 0.5f; }
  vec3 Size() const { return high - low; }
  void Add(vec3 point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
  }
  void Add(const Bounds& other) {
    low = glm::min(low, other.low);
    high = glm::max(high, other.high);
  }
  bool Contains(vec3 point) const {
    return glm::all(glm::lessThanEqual(low, point)) && glm::all(glm::lessThanEqual(point, high));
  }
  vec3 Nearest(vec3 point) const { return glm::clamp(point, low, high); }  // the closest point inside
};

// Roll about z, then pitch about x (down is positive), then yaw about y (right is positive).
quat FromEuler(vec3 degrees);
vec3 ToEuler(const quat& rotation);                    // each 0 to 360
quat LookRotation(vec3 forward, vec3 up = {0, 1, 0});  // turns +z to `forward`

inline float Lerp(float a, float b, float t) { return a + (b - a) * t; }
inline vec3 Lerp(vec3 a, vec3 b, float t) { return a + (b - a) * t; }
inline Colour Lerp(Colour a, Colour b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}
inline float Clamp01(float x) { return std::clamp(x, 0.f, 1.f); }
// Packs a colour into one number, which a float can hold exactly. Shaders unpack it.
inline float PackColour(Colour c) {
  const auto byte = [](float x) { return std::round(Clamp01(x) * 255); };
  return byte(c.r) * 65536 + byte(c.g) * 256 + byte(c.b);
}
float MoveTowards(float from, float to, float step);
float DeltaAngle(float from, float to);  // the shortest way from one angle to the other, −180 to 180

inline vec3 Flat(vec3 v) { return {v.x, 0, v.z}; }  // on the ground plane
float LengthOf(std::span<const vec3> line);         // of the line through all points
// How far along the segment from `from` to `to` the point closest to `position` is, from 0 to 1. 0 if the segment has
// no length. To measure on the ground plane, pass flat points.
template <class V>
float FractionAlong(V position, V from, V to) {
  const V segment = to - from;
  return Clamp01(glm::dot(position - from, segment) / std::max(glm::dot(segment, segment), 1e-12f));
}

}  // namespace engine
