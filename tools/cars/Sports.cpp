// The sports car: blade-shaped headlamps, vents, a wing.
// All numbers are metres on this body, adjusted by eye; z points ahead. The first condition that matches wins, so the
// order is important. Variables named after a part, such as `lamp`, are usually distances to its edge: positive inside
// windows, and negative inside other parts. Other bodies leave out vents, scoops and lamps. If you move these, also
// change their positions in Body.cpp: `paintedParts`, `blades` and `band`.
#include "tools/cars/Shape.h"

using namespace engine;
using namespace bodywork;

namespace {

std::optional<Finish> SportsCabin(const Shape& s, vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, z = p.z;
  if (zone == Zone::Glass) {
    const float low = s.belt(z) + 0.022f, high = s.top(z) - s.railDrop(z) - 0.030f;
    const float front = 0.70f - (y - 0.80f) * 0.15f, rear = -1.02f - (y - 0.86f) * 0.9f;
    const float inside = std::min({y - low, high - y, front - z, z - rear});
    if (inside > 0) {
      if (std::abs(z + 0.44f - (y - 0.9f) * 0.25f) < 0.020f) return Solid(black, 0.35f);
      return Pane(From::Side, {z, y}, 0.85f, (y - low) / (high - low) * 0.8f, {{{-0.12f, 0.985f}, true}});
    }
    if (inside > -0.016f) return Solid(black, 0.5f);
    return {};
  }
  const float w = s.railWidth(z) - 0.035f;
  const float screen = std::min({0.76f - 0.10f * ax * ax - z, z - (0.02f + 0.02f * ax), w - ax});
  if (screen > 0)
    return Pane(From::Front, {p.x, SeenFromAbove(p)}, 0.9f, (y - 0.9f) * 1.5f,
                {{{-0.31f, 0.98f}, true}, {{0.31f, 0.96f}}});
  if (screen > -0.018f) return Solid(black, 0.6f);
  const float rear = std::min({-0.80f - z, z + 1.62f, w - 0.03f - ax - (-0.8f - z) * 0.03f});
  if (rear > 0) {
    if (z < -1.15f && Repeat(-z * 7) < 0.28f) return Solid(black, 0.5f);
    return Pane(From::Behind, {p.x, SeenFromAbove(p)}, 0.78f, (y - 0.95f) * 3,
                {{{-0.28f, 0.865f}, true}, {{0.28f, 0.85f}}});
  }
  if (rear > -0.018f) return Solid(black, 0.6f);
  if (z < 0.02f && z > -0.80f && ax < w + 0.01f) return Solid(black * 1.2f, 0.85f);  // dark roof panel
  return {};
}

std::optional<Finish> Hood(vec3 p, Zone zone) {
  const float ax = std::abs(p.x), z = p.z;
  if (z < 1.9f) {
    const float vent = Box({ax - 0.36f - (z - 1.30f) * 0.12f, z - 1.30f}, {0.085f, 0.20f}, 0.03f);
    if (vent < 0) return Repeat(z * 16) < 0.5f ? Solid(black, 0.2f) : Solid(plastic, 0.2f);
    if (std::abs(vent) < 0.006f) return Solid(seam);
  }
  if (zone == Zone::Top && z < 1.95f && std::abs(ax - (0.60f + 0.08f * (1.9f - z))) < 0.0035f) return Paint(0.25f);
  if (zone == Zone::Top && std::abs(z - 0.80f) < 0.02f) return Solid(black, 0.1f);
  return {};
}

std::optional<Finish> SportsFront(vec3 p) {
  const float ax = std::abs(p.x), y = p.y, z = p.z;
  if (ax > 0.50f && z > 1.62f) {  // a slim blade that wraps round the corner
    const float t = Clamp01((z - 1.62f) / 0.45f), middle = Lerp(0.685f, 0.575f, t);
    const float half = Lerp(0.004f, 0.040f, glm::smoothstep(0.f, 0.35f, t)), d = std::abs(y - middle) - half;
    if (d < 0) {
      if (d > -0.009f) return Solid(HexColour(0xbfd4e6), 0.6f, 0.55f);
      if (ax > 0.62f && Repeat((ax - 0.62f) * 9) < 0.62f && std::abs(y - middle) < 0.016f)
        return Solid(HexColour(0xf2fbff), 0.4f, 1);
      return Solid(HexColour(0x1a2028), 0.9f);
    }
    if (d < 0.008f) return Solid(black, 0.3f);
  }
  const float intake = Box({ax, y - 0.285f}, {0.50f - (0.36f - y) * 0.35f, 0.072f}, 0.03f),
              side = Box({ax - 0.76f, y - 0.30f}, {0.125f, 0.095f}, 0.03f);
  if (intake < 0 && z > 1.9f) return Repeat(y * 28) < 0.3f ? Solid(plastic * 1.5f, 0.3f) : Solid(seam);
  if (side < 0 && z > 1.75f) return std::abs(y - 0.30f) < 0.010f ? Solid(plastic * 1.6f, 0.4f) : Solid(seam);
  if (std::min(intake, side) < 0.016f && z > 1.75f) return Solid(black, 0.5f);
  if (y < 0.185f) return Solid(black, 0.35f);
  return {};
}

std::optional<Finish> SportsRear(vec3 p) {
  const float ax = std::abs(p.x), y = p.y, z = p.z, lamp = std::abs(y - 0.745f) - 0.030f;
  if (z < -1.93f && lamp < 0) {
    if (lamp > -0.006f) return Solid(HexColour(0x46080c), 0.9f, 0.12f);
    if (ax < 0.36f) return Solid(HexColour(0x8e1016), 0.8f, 0.6f);
    return std::abs(y - 0.745f) < 0.017f ? Solid(HexColour(0xb0161a), 0.6f, 1) : Solid(HexColour(0x6a0a0e), 0.8f, 0.5f);
  }
  if (z < -1.90f && std::abs(y - 0.745f) < 0.052f) return Solid(black, 0.85f);
  if (z < -2.0f) {
    const float plate = Box({p.x, y - 0.585f}, {0.235f, 0.058f}, 0.012f);
    if (plate < 0) return plate > -0.008f ? Solid(HexColour(0x2a2d33)) : Solid(farPlate, 0.1f);
    if (Box({ax, y - 0.585f}, {0.32f, 0.085f}, 0.03f) < 0) return Solid(black, 0.3f);
  }
  const float diffuser = 0.505f - 0.09f * glm::smoothstep(0.45f, 0.80f, ax);
  if (y < diffuser) {
    if (ax < 0.62f && y < diffuser - 0.03f && Repeat(ax * 7.2f + 0.5f) < 0.16f) return Solid(plastic * 1.9f, 0.4f);
    return Solid(y > diffuser - 0.012f ? black * 1.5f : black, 0.3f);
  }
  if (z < -1.85f && Box({ax - 0.78f, y - 0.56f}, {0.07f, 0.075f}, 0.02f) < 0) return Solid(seam);
  return {};
}

std::optional<Finish> SportsSide(const Shape& s, vec3 p) {
  const float y = p.y, z = p.z;
  if (y < s.sill(z) + 0.055f && std::abs(z) < 1.8f) return Solid(black, 0.4f);
  const float doorFront = 0.60f + (y - 0.5f) * 0.10f, doorBack = -0.56f - (y - 0.5f) * 0.22f;
  if (y > 0.29f && std::min(std::abs(z - doorFront), std::abs(z - doorBack)) < 0.0045f) return Paint(0.18f);
  if (std::abs(y - 0.29f) < 0.0045f && z < doorFront && z > doorBack) return Paint(0.18f);
  if (Box({z + 0.40f, y - 0.715f}, {0.085f, 0.012f}, 0.012f) < 0) return Solid(black, 0.6f);
  const vec2 scoop(z + 0.75f, y - 0.56f);
  if (std::max({-scoop.x * 0.9f - 0.14f, scoop.x - 0.11f + scoop.y * 0.5f,
                std::abs(scoop.y + scoop.x * 0.25f) - 0.115f}) < 0)
    return Solid(scoop.x > 0.05f - scoop.y * 0.5f ? black * 1.8f : seam, 0.2f);
  const vec2 vent(z - 0.80f, y - 0.55f);
  if (std::max(std::abs(vent.x + vent.y * 0.35f) - 0.045f, std::abs(vent.y) - 0.10f) < 0)
    return Repeat((vent.y + 1) * 26) < 0.45f ? Solid(seam) : Solid(black, 0.3f);
  return {};
}

void SportsFit(const Shape&, Fittings& f, int detail) {
  const bool fine = detail == 0;
  Plate(f, {0, 0.585f, -2.24f}, 0.45f, 0);
  if (detail < 2) {
    MeshBuilder &mirrors = f.Add("mirrors", vec3(1), 160, Fittings::Look::Painted),
                &faces = f.Add("mirrors", mirrorGlass, 255);
    for (const float side : {-1.f, 1.f}) {
      Mirror(mirrors, faces, {side * 0.95f, 0.895f, 0.48f}, {0.092f, 0.052f, 0.085f}, fine ? 16 : 8);
      mirrors.Tube({side * 0.76f, 0.795f, 0.52f}, {side * 0.93f, 0.88f, 0.49f}, 0.036f, 0.026f, fine ? 10 : 4);
    }
    MeshBuilder& m = f.Add("trim", black, 35);
    for (const float side : {-1.f, 1.f})
      m.Box({side * 0.87f - 0.07f, 0.125f, -0.86f}, {side * 0.87f + 0.07f, 0.165f, 0.90f}, true);
    std::vector<vec3> edge, inner, below;  // splitter
    const int steps = fine ? 16 : 8;
    for (int i = 0; i <= steps; ++i) {
      const float t = float(i) / float(steps) * 2 - 1;
      const float z = std::max(1.72f, 2.245f - 0.62f * (1 - std::pow(1 - std::pow(std::abs(t), 2.7f), 1 / 2.7f)));
      edge.push_back({t * 0.93f, 0.125f, z});
      inner.push_back({t * 0.893f, 0.135f, z - 0.16f});
      below.push_back({t * 0.93f, 0.103f, z});
    }
    Ribbon(m, edge, inner, {0, 1, 0});
    Ribbon(m, edge, below, {0, 0, 1});
    for (const float x : {-0.42f, -0.21f, 0.f, 0.21f, 0.42f})
      m.Box({x - 0.008f, 0.335f, -2.195f}, {x + 0.008f, 0.44f, -2.0f}, true);
    for (const float x : {-0.56f, -0.44f, 0.44f, 0.56f}) {
      f.Add("exhaust", HexColour(0xa9adb5), 200)
          .Tube({x, 0.405f, -2.08f}, {x, 0.405f, -2.245f}, 0.05f, 0.05f, fine ? 16 : 8);
      f.Add("exhaust", HexColour(0x08080a), 0)
          .Tube({x, 0.405f, -2.235f}, {x, 0.405f, -2.236f}, 0.046f, 0.046f, fine ? 16 : 8, true);
    }
  }
  MeshBuilder& wing = f.Add("wing", black * 1.2f, 140);
  std::vector<vec3> front, back, lowFront, lowBack;
  const int steps = std::array{14, 6, 2}[size_t(detail)];
  for (int i = 0; i <= steps; ++i) {
    const float t = float(i) / float(steps) * 2 - 1;
    const vec3 p(t * 0.86f, 1.135f - 0.030f * t * t, -2.10f + 0.05f * t * t);
    front.push_back(p + vec3(0, 0, 0.13f));
    back.push_back(p + vec3(0, 0.035f, -0.13f));
    lowFront.push_back(p + vec3(0, -0.016f, 0.13f));
    lowBack.push_back(p + vec3(0, 0.012f, -0.13f));
  }
  Ribbon(wing, front, back, {0, 1, 0});
  Ribbon(wing, lowFront, lowBack, {0, -1, 0});
  Ribbon(wing, back, lowBack, {0, 0, -1});
  Ribbon(wing, front, lowFront, {0, 0, 1});
  for (const float side : {-1.f, 1.f}) {
    wing.Box({side * 0.865f - 0.008f, 1.03f, -2.27f}, {side * 0.865f + 0.008f, 1.17f, -1.94f}, true);
    wing.Box({side * 0.50f - 0.014f, 0.89f, -2.12f}, {side * 0.50f + 0.014f, 1.13f, -2.00f});
  }
}

}  // namespace

Shape MakeSports(ShapeData data) {
  Shape shape(std::move(data));
  shape.paint = [s = shape](vec3 p, Zone zone) {
    std::optional<Finish> found;
    if (zone != Zone::Wall && p.z < 0.98f && p.z > -1.95f) found = SportsCabin(s, p, zone);
    if (!found && zone != Zone::Wall && p.z >= 0.78f) found = Hood(p, zone);
    if (!found && zone == Zone::Wall && p.z > 1.40f) found = SportsFront(p);
    if (!found && zone == Zone::Wall && p.z < -1.75f) found = SportsRear(p);
    if (!found && zone == Zone::Wall) found = SportsSide(s, p);
    return found.value_or(Paint());
  };
  shape.fittings = SportsFit;
  return shape;
}
