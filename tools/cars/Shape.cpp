#include "tools/cars/Shape.h"

using namespace engine;

Shape::Shape(ShapeData given)
    : data(std::move(given)),
      top(data.top),
      belt(data.belt),
      beltWidth(data.beltWidth),
      waist(data.waist),
      waistWidth(data.waistWidth),
      sill(data.sill),
      sillWidth(data.sillWidth),
      railWidth(data.railWidth),
      railDrop(data.railDrop),
      nose(data.nose),
      tail(data.tail) {}

// Parabolas from the widest line down to the sill and up to the belt.
float Shape::HalfWidth(float z, float y) const {
  const float widest = waistWidth(z), middle = waist(z);
  const bool below = y < middle;
  const float end = below ? sill(z) : belt(z), endWidth = below ? sillWidth(z) : beltWidth(z);
  const float t = std::abs(y - middle) / std::max(0.01f, std::abs(end - middle));
  return widest - (widest - endWidth) * t * t;
}

namespace bodywork {

Finish Solid(vec3 colour, float gloss, float glow) { return {colour, Coat::Fixed, gloss, glow}; }
Finish Paint(float shade) { return {vec3(shade), Coat::Paint, 0.8f, 0}; }
Finish SecondTone(vec3 colour, float gloss) { return {colour, Coat::SecondTone, gloss, 0}; }

float Box(vec2 p, vec2 half, float round) {
  const vec2 q = glm::abs(p) - half + round;
  return glm::length(glm::max(q, vec2(0))) + std::min(std::max(q.x, q.y), 0.f) - round;
}
float Repeat(float x) { return x - std::floor(x); }

// Adds a number plate that stands out slightly from the body. Distant cars have none, and only show `farPlate`, the
// plain colour that is painted behind it.
void Plate(Fittings& into, vec3 middle, float wide, float lean) {
  const vec3 x(wide / 2, 0, 0), y(0, wide * 0.115f, lean / 2);
  into.Add("plate", vec3(1), 25, Fittings::Look::Plate)
      .Quad(middle - x - y, middle + x - y, middle + x + y, middle - x + y, {0, 0, -1}, {0, 0}, {1, 0}, {1, 1}, {0, 1});
}

// An egg-shaped shell with a flat back, which holds the mirror glass.
void Mirror(MeshBuilder& m, MeshBuilder& face, vec3 c, vec3 half, int sides) {
  constexpr int rings = 4;
  const auto around = [&](int i) {
    const float a = float(i) * 2 * pi / float(sides), x = std::cos(a), y = std::sin(a);
    return vec2(std::copysign(std::pow(std::abs(x), 0.7f), x), std::copysign(std::pow(std::abs(y), 0.7f), y));
  };
  const vec3 rear = c - vec3(0, 0, half.z * 0.8f);
  const auto at = [&](int i, int j) {
    const float t = float(j) / rings, r = std::sqrt(std::max(0.f, 1 - t * t));
    return c + vec3(around(i) * r, t * 2 - 0.8f) * half;
  };
  const auto normal = [&](vec3 p) { return glm::normalize((p - rear) / (half * half)); };
  for (int j = 0; j < rings; ++j)
    for (int i = 0; i < sides; ++i) {
      const vec3 corners[4] = {at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)};
      const uint32_t k = uint32_t(m.vertices.size());
      for (const vec3& p : corners) m.Add(p, normal(p));
      m.JoinFacing(k, k + 1, k + 2, normal((corners[0] + corners[2]) * 0.5f));
      m.JoinFacing(k, k + 2, k + 3, normal((corners[0] + corners[2]) * 0.5f));
    }
  const uint32_t k = m.Add(rear, {0, 0, -1});
  for (int i = 0; i <= sides; ++i) m.Add(rear + vec3(around(i), 0) * half, {0, 0, -1});
  for (uint32_t i = 0; i < uint32_t(sides); ++i) m.JoinFacing(k, k + 1 + i, k + 2 + i, {0, 0, -1});
  const vec3 behind = rear - vec3(0, 0, 0.004f);
  for (int i = 0; i < sides; ++i)
    face.Triangle(behind, behind + vec3(around(i), 0) * half * 0.82f, behind + vec3(around(i + 1), 0) * half * 0.82f,
                  {0, 0, -1});
}

void Ribbon(MeshBuilder& m, const std::vector<vec3>& a, const std::vector<vec3>& b, vec3 facing) {
  for (size_t i = 0; i + 1 < a.size(); ++i) m.Quad(a[i], a[i + 1], b[i + 1], b[i], facing);
}

int ArchSteps(int detail) {
  if (detail == 0) return 22;
  return detail == 1 ? 8 : 4;
}

// Adds a lip around each wheel arch. It stands out from the body by `out` metres and is `wide` metres wide.
void ArchLips(MeshBuilder& m, const Shape& s, int steps, float out, float wide) {
  const float radius = s.data.archRadius;
  for (const float axle : {s.data.axles.x, s.data.axles.y})
    for (const float side : {-1.f, 1.f})
      for (int k = 0; k < steps; ++k) {
        const auto at = [&](int step, float away, float beyond) {
          const float angle = (float(step) / float(steps) - 0.5f) * pi, r = radius + beyond;
          const float z = axle - r * std::sin(angle), y = s.data.wheelRadius + r * std::cos(angle);
          return vec3(side * (s.HalfWidth(z, y) + away), y, z);
        };
        const vec3 outward = at(k, 0, 0.1f) - at(k, 0, 0);
        m.Quad(at(k, out, -0.006f), at(k + 1, out, -0.006f), at(k + 1, 0.010f, wide), at(k, 0.010f, wide),
               {side, 0, 0});
        m.Quad(at(k, 0.010f, wide), at(k + 1, 0.010f, wide), at(k + 1, -0.01f, wide + 0.004f),
               at(k, -0.01f, wide + 0.004f), outward);
        m.Quad(at(k, out, -0.006f), at(k + 1, out, -0.006f), at(k + 1, -0.05f, -0.006f), at(k, -0.05f, -0.006f),
               -outward);
      }
}

}  // namespace bodywork
