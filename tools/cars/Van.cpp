// The van: cream above the belt line, big windows, a surfboard on the roof.
// All numbers are metres on this body, adjusted by eye; z points ahead. The first condition that matches wins, so the
// order is important. Variables named after a part, such as `lamp`, are usually distances to its edge: positive inside
// windows, and negative inside other parts.
#include "tools/cars/Shape.h"

using namespace engine;
using namespace bodywork;

namespace {

const vec3 cream = HexColour(0xf3ead8), vanChrome = HexColour(0xc8d2dc);

std::optional<Finish> VanCabin(const Shape& s, vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, z = p.z;
  if (zone == Zone::Glass) {
    const float low = s.belt(z) + 0.045f, high = s.top(z) - s.railDrop(z) - 0.060f, front = 1.90f - (y - 1.1f) * 0.62f;
    float inside = -1;
    for (const vec2 window : {vec2(0.62f, 1.9f), vec2(-0.62f, 0.52f), vec2(-2.12f, -0.72f)}) {
      const vec2 centre((window.x + window.y) / 2, (low + high) / 2), half((window.y - window.x) / 2, (high - low) / 2);
      inside = std::max(inside, std::min(-Box(vec2(z, y) - centre, half, 0.05f), front - z));
    }
    if (inside > 0)
      return Pane(From::Side, {z, y}, 1, (y - low) / (high - low) * 0.8f,
                  {{{1.02f, 1.52f}, true}, {{0.0f, 1.46f}}, {{-0.95f, 1.46f}}, {{-1.65f, 1.46f}}});
    return inside > -0.020f ? Solid(black, 0.4f) : SecondTone(cream, 0.75f);
  }
  const float screen = std::min({1.915f - 0.06f * ax * ax - z, z - 1.36f, s.railWidth(z) - 0.05f - ax});
  if (screen > 0)
    return Pane(From::Front, {p.x, SeenFromAbove(p)}, 1, (y - 1.3f) * 1.2f,
                {{{-0.42f, 1.17f}, true}, {{0.42f, 1.13f}}});
  if (screen > -0.022f) return Solid(black, 0.5f);
  if (z < 1.36f) return Repeat(ax * 5 + 0.5f) < 0.06f ? SecondTone(cream * 0.8f, 0.6f) : SecondTone(cream, 0.75f);
  return {};
}

Finish Doors(const Shape& s, vec3 p) {
  const float ax = std::abs(p.x), y = p.y, window = -Box({ax - 0.37f, y - 1.44f}, {0.30f, 0.24f}, 0.05f);
  if (window > 0)
    return Pane(From::Behind, {p.x, y}, 0.78f, (y - 1.2f) * 1.8f, {{{-0.37f, 1.48f}, true}, {{0.37f, 1.44f}}});
  if (window > -0.02f) return Solid(black, 0.4f);
  const float doors = Box({ax, y - 1.23f}, {0.765f, 0.61f}, 0.06f);
  if (std::abs(doors) < 0.006f || (doors < 0 && ax < 0.006f)) return Paint(0.15f);
  for (const float hinge : {0.76f, 1.14f, 1.72f})
    if (Box({ax - 0.765f, y - hinge}, {0.028f, 0.030f}, 0.01f) < 0) return Solid(plastic, 0.4f);
  const float lamp = Box({ax - 0.845f, y - 0.93f}, {0.055f, 0.20f}, 0.03f);
  if (lamp < -0.014f) {
    if (std::abs(y - 0.93f) < 0.04f) return Solid(HexColour(0xfff0e0), 0.8f, 0.15f);
    return y > 1.02f ? Solid(HexColour(0xffa020), 0.7f, 0.35f) : Solid(rearLamp, 0.7f, 1);
  }
  if (lamp < 0) return Solid(HexColour(0x7a0a0c), 0.8f, 0.2f);
  if (Box({p.x + 0.37f, y - 0.82f}, {0.24f, 0.060f}, 0.012f) < 0) return Solid(farPlate, 0.1f);
  if (Box({p.x + 0.37f, y - 0.83f}, {0.29f, 0.090f}, 0.03f) < 0) return Paint(0.6f);
  if (Box({ax, y - 1.80f}, {0.11f, 0.014f}, 0.01f) < 0) return Solid(rearLamp, 0.8f, 1);
  if (Box({p.x - 0.07f, y - 1.04f}, {0.022f, 0.075f}, 0.018f) < 0) return Solid(vanChrome, 0.9f);
  if (y > s.belt(p.z)) return SecondTone(cream, 0.75f);
  if (y < 0.60f) {  // a step with a ribbed tread
    if (ax > 0.62f || y < 0.49f || y > 0.575f) return Solid(plastic, 0.1f);
    return Solid(Repeat(y * 58) < 0.5f ? HexColour(0x6a7079) : plastic, 0.3f);
  }
  return Paint();
}

std::optional<Finish> VanFront(vec3 p) {
  const float ax = std::abs(p.x), y = p.y,
              lamp = Box({ax - 0.70f - 0.05f * (y - 0.8f), y - 0.80f}, {0.15f, 0.085f}, 0.05f);
  if (lamp < 0) {
    if (lamp > -0.016f) return Solid(vanChrome, 1);
    if (glm::length(vec2(ax - 0.67f, y - 0.80f)) < 0.050f) return Solid(HexColour(0xfffaf0), 0.7f, 1);
    return ax > 0.77f ? Solid(HexColour(0xffa030), 0.7f, 0.4f) : Solid(HexColour(0x3a424c), 0.8f);
  }
  if (lamp < 0.008f) return Solid(seam);
  const float grille = Box({ax, y - 0.80f}, {0.47f, 0.075f}, 0.03f);
  if (grille < 0) return Repeat(y * 22) < 0.32f ? Solid(HexColour(0xb9c0c8), 0.9f) : Solid(seam);
  if (grille < 0.012f) return Solid(vanChrome, 1);
  if (Box({ax, y - 0.42f}, {0.60f, 0.065f}, 0.04f) < 0) return Solid(seam);
  if (y < 0.54f) return Solid(plastic, 0.12f);
  return {};
}

std::optional<Finish> VanSide(const Shape& s, vec3 p) {
  const float y = p.y, z = p.z;
  if (y < s.sill(z) + 0.10f) return Solid(plastic, 0.12f);
  if (std::abs(y - s.belt(z) + 0.012f) < 0.014f) return SecondTone(cream, 0.7f);
  // Door edges. The front one leans, and ends above the wheel.
  for (const float door : {1.62f, 0.57f, -0.66f})
    if (std::abs(z - door - (door > 1 ? (y - 0.9f) * -0.25f : 0)) < 0.005f && y > 0.34f && (door < 1 || y > 0.80f))
      return Paint(0.18f);
  if (std::abs(y - 0.34f) < 0.005f && z < 1.1f && z > -0.66f) return Paint(0.18f);
  if (std::abs(y - 1.0f) < 0.008f && z < -0.66f && z > -2.3f) return Solid(black, 0.1f);
  for (const float handle : {0.72f, 0.42f})
    if (Box({z - handle, y - 0.93f}, {0.07f, 0.016f}, 0.014f) < 0) return Solid(black, 0.5f);
  if (std::abs(y - 0.60f) < 0.025f && std::abs(z) < 1.1f) return Solid(plastic, 0.1f);
  return {};
}

void VanFit(const Shape& actual, Fittings& f, int detail) {
  Plate(f, {-0.37f, 0.82f, -2.50f}, 0.47f, 0);
  if (detail > 1) return;
  const bool fine = detail == 0;
  MeshBuilder &trim = f.Add("mirrors", plastic, 40), &faces = f.Add("mirrors", mirrorGlass, 255);
  for (const float side : {-1.f, 1.f}) {
    Mirror(trim, faces, {side * 1.065f, 1.27f, 1.64f}, {0.085f, 0.135f, 0.07f}, fine ? 16 : 6);
    const vec3 arm(side * 0.96f, 1.16f, 1.66f), half(0.06f, 0.02f, 0.03f);
    trim.Box(arm - half, arm + half, true);
  }
  ArchLips(f.AddPlaced("arches", plastic, 0), actual, fine ? 22 : 14, 0.014f, 0.045f);
  MeshBuilder& rack = f.Add("roof", HexColour(0x3b3f46), 40);
  const auto bar = [&](vec3 centre, vec3 half) { rack.Box(centre - half, centre + half, true); };
  for (const float z : {0.7f, -0.2f, -1.1f, -2.0f}) bar({0, 2.045f, z}, {0.72f, 0.014f, 0.022f});
  for (const float side : {-1.f, 1.f}) {
    bar({side * 0.70f, 2.045f, -0.65f}, {0.018f, 0.018f, 1.42f});
    for (const float z : {0.7f, -2.0f}) bar({side * 0.70f, 2.0f, z}, {0.018f, 0.04f, 0.018f});
  }

  // The surfboard: pointed at both ends, which bend upwards.
  std::vector<vec3> left, right, ridge;
  const int steps = fine ? 18 : 8;
  for (int i = 0; i <= steps; ++i) {
    const float t = float(i) / float(steps) * 2 - 1,
                w = 0.26f * std::pow(std::max(0.f, 1 - std::pow(std::abs(t), 2.6f)), 0.6f);
    const float z = -0.6f + t * 1.15f, y = 2.10f + 0.05f * t * t * t * t;
    left.push_back({0.25f - w, y, z});
    right.push_back({0.25f + w, y, z});
    ridge.push_back({0.25f, y + 0.02f, z});
  }
  Ribbon(f.Add("roof", HexColour(0xff7a59), 150), left, ridge, {0, 1, 0});
  Ribbon(f.Add("roof", HexColour(0xfff4dd), 150), ridge, right, {0, 1, 0});
  Ribbon(f.Add("roof", HexColour(0xe8d8c0), 150), left, right, {0, -1, 0});
}

}  // namespace

Shape MakeVan(ShapeData data) {
  Shape shape(std::move(data));
  shape.paint = [s = shape](vec3 p, Zone zone) -> Finish {
    const float z = p.z;
    if (z < -2.36f) return Doors(s, p);
    std::optional<Finish> found;
    if (zone != Zone::Wall && z < 2.05f) found = VanCabin(s, p, zone);
    if (!found && zone == Zone::Top && z >= 1.93f && z < 1.965f) return Solid(black, 0.1f);
    if (!found && zone == Zone::Wall && z > 1.9f) found = VanFront(p);
    if (!found && zone == Zone::Wall) found = VanSide(s, p);
    return found.value_or(Paint());
  };
  shape.fittings = VanFit;
  return shape;
}
