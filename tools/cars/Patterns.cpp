#include "tools/cars/Patterns.h"

using namespace engine;
using bodywork::Repeat;

namespace {

constexpr float softEdge = 0.006f;  // width in metres of the transition between two colours

// The fraction of a line's colour at a distance from the middle of the line. `half` is half its width.
float Line(float distance, float half) { return Clamp01((half - std::abs(distance)) / softEdge + 0.5f); }
float Checkerboard(vec2 p, float size) {
  const vec2 cell = glm::floor(p / size);
  return std::fmod(std::abs(cell.x + cell.y), 2.f);
}

// Unrolls the surface of the body: x runs along the car, y from the middle of the roof down its sides. Below the belt
// line, x continues around the ends to their middle.
vec2 Unrolled(const Shape& body, vec3 p, Zone zone) {
  const float across = std::abs(p.x), belt = body.belt(p.z);
  if (zone == Zone::Wall) {
    const float round = std::max(0.f, body.waistWidth(0) - 0.1f - across);
    return {p.z + (p.z > 0 ? round : -round), body.beltWidth(p.z) + 0.25f + belt - p.y};
  }
  return {p.z, zone == Zone::Top ? across : body.railWidth(p.z) + (body.top(p.z) - p.y)};
}

// The distance to a curve around the nearer wheel arch, which is `beyond` metres outside the arch.
float FromArch(const Shape& body, vec3 p, float beyond) {
  const ShapeData& d = body.data;
  const vec2 at(p.z, p.y);
  return std::min(std::abs(glm::distance(at, {d.axles.x, d.wheelRadius}) - d.archRadius - beyond),
                  std::abs(glm::distance(at, {d.axles.y, d.wheelRadius}) - d.archRadius - beyond));
}

vec2 Full(const Shape&, vec3, Zone) { return vec2(0); }  // one colour, which also replaces the second tone

vec2 Stripes(const Shape&, vec3 p, Zone) {
  const float x = std::abs(p.x);
  return {std::max(Line(x - 0.175f, 0.105f), Line(x - 0.335f, 0.014f)), 0};
}

vec2 Lower(const Shape& body, vec3 p, Zone zone) {
  if (zone != Zone::Wall) return vec2(0);
  const float edge = Lerp(body.sill(p.z), body.belt(p.z), 0.58f) + 0.035f * (p.z - body.data.back);
  return {std::max(Clamp01((edge - p.y) / softEdge), Line(p.y - edge - 0.035f, 0.008f)), 0};
}

vec2 SideBand(const Shape& body, vec3 p, Zone zone) {
  if (zone != Zone::Wall) return vec2(0);
  const float below = body.belt(p.z) - p.y, halfWidth = Lerp(0.055f, 0.035f, Clamp01((p.z - body.data.back) / 4));
  return {std::max(Line(below - 0.115f, halfWidth), Line(below - 0.135f - halfWidth, 0.007f)), 0};
}

vec2 Hoops(const Shape& body, vec3 p, Zone) {
  const float period = 0.74f, at = Repeat((p.z - body.data.back - 0.1f) / period) * period;
  return {Line(at - period / 2, 0.15f), 0};
}

vec2 Checks(const Shape& body, vec3 p, Zone zone) {
  constexpr float size = 0.115f;
  if (zone == Zone::Wall) {
    const float below = body.belt(p.z) - 0.055f - p.y;
    return {below > 0 && below < 2 * size ? Checkerboard({p.z, below}, size) : 0, 0};
  }
  return {std::abs(p.x) < 2 * size ? Checkerboard({p.z, p.x + 4 * size}, size) : 0, 0};
}

vec2 Fade(const Shape& body, vec3 p, Zone) {
  const ShapeData& d = body.data;
  const float t = Clamp01((d.front - 0.35f - p.z + 0.5f * (p.y - 0.6f)) / (d.front - d.back - 0.7f));
  return t < 0.5f ? vec2(2 * t, 0) : vec2(2 - 2 * t, 2 * t - 1);
}

// A street map, with avenues that are wider than the streets.
vec2 Streets(const Shape& body, vec3 p, Zone zone) {
  vec2 at = Unrolled(body, p, zone);
  at += vec2(0.10f * std::sin(at.y * 2.3f + 1), 0.08f * std::sin(at.x * 1.9f));
  constexpr float block = 0.19f;
  const vec2 near = (glm::fract(at / block + 0.5f) - 0.5f) * block,
             avenue = (glm::fract(at / (4 * block)) - 0.5f) * 4.f * block;
  const float streets = std::max(Line(near.x, 0.0035f), Line(near.y, 0.0035f)) * 0.55f;
  const float avenues = std::max(Line(avenue.x, 0.012f), Line(avenue.y, 0.012f));
  const float ring = Line((Repeat((at.x * 0.55f + at.y * 0.83f) / 1.3f) - 0.5f) * 1.3f, 0.012f);
  return {std::max({streets, avenues, ring}), 0};
}

// Glowing edges, as if the car were drawn with light.
vec2 Outline(const Shape& body, vec3 p, Zone zone) {
  float line;
  if (zone == Zone::Wall)
    line = std::min(
        {std::abs(body.belt(p.z) - 0.035f - p.y), std::abs(p.y - body.sill(p.z) - 0.13f), FromArch(body, p, 0.045f)});
  else
    line = std::min(std::abs(std::abs(p.x) - body.railWidth(p.z) + 0.055f), std::abs(std::abs(p.x) - 0.20f));
  return {std::max(Line(line, 0.011f), 0.35f * Clamp01(1 - line / 0.05f)), 0};
}

vec2 Blueprint(const Shape& body, vec3 p, Zone zone) {
  const vec2 at = zone == Zone::Wall ? vec2(p.z, p.y) : vec2(p.z, p.x);
  const vec2 fine = (glm::fract(at / 0.1f + 0.5f) - 0.5f) * 0.1f, broad = (glm::fract(at / 0.5f + 0.5f) - 0.5f) * 0.5f;
  float line = std::max(0.22f * std::max(Line(fine.x, 0.002f), Line(fine.y, 0.002f)),
                        0.45f * std::max(Line(broad.x, 0.003f), Line(broad.y, 0.003f)));
  if (zone == Zone::Wall) {
    line = std::max({line, Line(FromArch(body, p, 0.05f), 0.005f), Line(body.belt(p.z) - 0.05f - p.y, 0.005f)});
    for (const float axle : {body.data.axles.x, body.data.axles.y})
      line = std::max(line, Repeat(p.y / 0.12f) < 0.7f ? Line(p.z - axle, 0.004f) : 0);
  } else
    line = std::max(line, Repeat(p.z / 0.16f) < 0.72f ? Line(p.x, 0.005f) : 0);
  return {line, 0};
}

}  // namespace

const std::map<std::string, Pattern>& Patterns() {
  static const std::map<std::string, Pattern> all{
      {"full", Full},     {"stripes", Stripes}, {"lower", Lower},     {"sideband", SideBand}, {"hoops", Hoops},
      {"checks", Checks}, {"fade", Fade},       {"streets", Streets}, {"outline", Outline},   {"blueprint", Blueprint}};
  return all;
}
