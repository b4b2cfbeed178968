// The small car: round lamps, a white roof, upright and friendly.
// All numbers are metres on this body, adjusted by eye; z points ahead. The first condition that matches wins, so the
// order is important. Variables named after a part, such as `lamp`, are usually distances to its edge: positive inside
// windows, and negative inside other parts.
#include "tools/cars/Shape.h"

using namespace engine;
using namespace bodywork;

namespace {

const vec3 white = HexColour(0xf4f1ea), compactChrome = HexColour(0xd6dbe2);

// There is a third brake lamp between the seats.
Finish RearWindow(float x, float y) {
  if (Box({x, y - 1.135f}, {0.13f, 0.013f}, 0.01f) < 0) return Solid(HexColour(0x6a0c0e), 0.8f, 1);
  return Pane(From::Behind, {x, y}, 0.73f, (y - 1.085f) * 3, {{{-0.30f, 1.275f}, true}, {{0.30f, 1.25f}}});
}

std::optional<Finish> CompactCabin(const Shape& s, vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, z = p.z;
  if (zone == Zone::Glass) {
    const float low = s.belt(z) + 0.028f, high = s.top(z) - s.railDrop(z) - 0.040f;
    const float front = 0.86f - (y - 0.95f) * 0.25f, rear = -1.46f + (y - 1.0f) * 0.30f;
    const float inside = std::min({y - low, high - y, front - z, z - rear});
    if (inside > 0) {
      const bool post = std::abs(z + 0.22f) < 0.030f || std::abs(z + 1.06f + (y - 1.0f) * 0.10f) < 0.024f;
      if (post) return Solid(black, 0.35f);
      return Pane(From::Side, {z, y}, 1, (y - low) / (high - low) * 0.8f, {{{0.12f, 1.24f}, true}, {{-0.70f, 1.24f}}});
    }
    if (inside > -0.018f) return Solid(black, 0.4f);
    if (y > low - 0.01f) return SecondTone(white, 0.8f);
    return {};
  }
  const float w = s.railWidth(z) - 0.045f;
  const float screen = std::min({0.985f - 0.10f * ax * ax - z, z - 0.36f, w - ax});
  if (screen > 0)
    return Pane(From::Front, {p.x, SeenFromAbove(p)}, 0.95f, (y - 1.1f) * 1.5f,
                {{{-0.33f, 1.14f}, true}, {{0.33f, 1.12f}}});
  if (screen > -0.02f) return Solid(black, 0.5f);
  const float rear = std::min({-1.615f - z, z + 1.80f, w - 0.02f - ax});
  if (rear > 0) return RearWindow(p.x, y);
  if (rear > -0.02f && z < -1.5f) return Solid(black, 0.5f);
  if (ax > w && z < 0.98f && z > -1.82f) return SecondTone(white, 0.8f);  // the pillars
  if (z >= 0.36f || z <= -1.60f) return {};
  if (ax < 0.40f && z < 0.14f && z > -0.62f)  // sun roof
    return Box({ax, z + 0.24f}, {0.40f, 0.38f}, 0.06f) < -0.012f ? Solid(glass * 1.1f, 1) : Solid(black, 0.4f);
  return SecondTone(white, 0.8f);
}

std::optional<Finish> CompactFront(vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, z = p.z, fromLamp = glm::length(vec2(ax - 0.60f, y - 0.715f)),
              lamp = fromLamp - 0.112f;
  if (z > 1.5f) {
    if (lamp < -0.030f) return Solid(HexColour(0xfff6df), 0.7f, fromLamp < 0.045f ? 1 : 0.6f);
    if (lamp < -0.018f) return Solid(HexColour(0x252a31), 0.6f);
    if (lamp < 0) return Solid(compactChrome, 1);
    if (lamp < 0.008f) return Solid(seam);
  }
  if (zone != Zone::Wall) return {};
  const float grille = Box({ax, y - 0.70f}, {0.40f, 0.045f}, 0.04f),
              intake = Box({ax, y - 0.40f}, {0.56f, 0.075f}, 0.05f);
  if (z > 1.6f) {
    if (grille < 0) return Repeat(y * 40) < 0.35f ? Solid(HexColour(0x8b9098), 0.8f) : Solid(seam);
    if (grille < 0.012f) return Solid(compactChrome, 1);
    if (intake < 0) return Repeat(ax * 22) < 0.3f ? Solid(plastic * 1.5f, 0.2f) : Solid(seam);
    if (intake < 0.012f) return Solid(black, 0.4f);
  }
  if (z > 1.5f && glm::length(vec2(ax - 0.66f, y - 0.42f)) < 0.042f) return Solid(HexColour(0xfff0c8), 0.8f, 0.5f);
  if (y < 0.285f) return Solid(plastic, 0.1f);
  return {};
}

std::optional<Finish> CompactRear(vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, fromLamp = glm::length(vec2(ax - 0.64f, y - 0.835f)),
              lamp = fromLamp - 0.112f;
  if (lamp < -0.022f) {  // a ring around a second lens
    if (fromLamp < 0.036f) return Solid(HexColour(0xe8b8a8), 0.9f, 0.15f);
    return fromLamp < 0.050f ? Solid(HexColour(0x5a0608), 0.9f, 0.3f) : Solid(rearLamp, 0.9f, 1);
  }
  if (lamp < 0) return Solid(compactChrome, 1);
  if (lamp < 0.008f) return Solid(seam);
  if (zone != Zone::Wall) return {};
  if (Box({ax, y - 0.74f}, {0.235f, 0.055f}, 0.012f) < 0) return Solid(farPlate, 0.1f);
  if (Box({ax, y - 0.75f}, {0.29f, 0.085f}, 0.03f) < 0) return Paint(0.6f);
  if (Box({ax, y - 0.862f}, {0.20f, 0.012f}, 0.01f) < 0) return Solid(compactChrome, 1);
  if (std::abs(Box({ax, y - 0.90f}, {0.49f, 0.36f}, 0.08f)) < 0.004f) return Paint(0.2f);
  if (Box({ax - 0.58f, y - 0.44f}, {0.10f, 0.016f}, 0.01f) < 0) return Solid(rearLamp, 0.8f, 0.1f);
  if (y < 0.39f || (ax < 0.40f && y < 0.43f)) return Solid(plastic, 0.1f);
  return {};
}

std::optional<Finish> CompactSide(const Shape& s, vec3 p) {
  const float y = p.y, z = p.z;
  if (y < s.sill(z) + 0.075f && std::abs(z) < 1.6f) return Solid(plastic, 0.12f);
  const float front = 0.84f, middle = -0.24f, back = -1.04f + (y < 0.62f ? (0.62f - y) * 0.35f : 0);
  const float door = std::min({std::abs(z - front + 0.03f * (y - 0.9f)), std::abs(z - middle), std::abs(z - back)});
  if (y > 0.30f && door < 0.0045f && z > -1.2f) return Paint(0.18f);
  if (std::abs(y - 0.30f) < 0.0045f && z < front && z > back) return Paint(0.18f);
  for (const float handle : {-0.10f, -0.88f})
    if (Box({z - handle, y - 0.855f}, {0.07f, 0.014f}, 0.014f) < 0) return Solid(compactChrome, 1);
  if (std::abs(y - 0.50f) < 0.016f && z < 0.80f && z > -0.82f) return Solid(plastic, 0.1f);
  return {};
}

void CompactFit(const Shape& actual, Fittings& f, int detail) {
  Plate(f, {0, 0.74f, -1.87f}, 0.45f, 0.011f);
  if (detail > 1) return;
  const bool fine = detail == 0;
  MeshBuilder& mirrors = f.Add("mirrors", white, 180, Fittings::Look::SecondTone);
  MeshBuilder &trim = f.Add("trim", black, 60), &faces = f.Add("mirrors", mirrorGlass, 255);
  for (const float side : {-1.f, 1.f}) {
    Mirror(mirrors, faces, {side * 0.915f, 1.010f, 0.66f}, {0.088f, 0.062f, 0.075f}, fine ? 16 : 8);
    const vec3 arm(side * 0.82f, 0.965f, 0.66f), half(0.07f, 0.022f, 0.03f);
    trim.Box(arm - half, arm + half, true);
  }
  for (const float x : {-0.41f, 0.41f}) {
    f.Add("exhaust", HexColour(0x8d9299), 200)
        .Tube({x, 0.335f, -1.75f}, {x, 0.335f, -1.89f}, 0.036f, 0.036f, fine ? 14 : 6);
    f.Add("exhaust", seam, 0).Tube({x, 0.335f, -1.87f}, {x, 0.335f, -1.88f}, 0.033f, 0.033f, fine ? 14 : 6, true);
  }
  ArchLips(f.AddPlaced("arches", plastic, 0), actual, fine ? 22 : 14, 0.016f, 0.042f);
  // A small spoiler that continues the curve of the roof.
  MeshBuilder& roof = f.Add("roof", white, 180, Fittings::Look::SecondTone);
  std::vector<vec3> front, back, below, inside;
  const int steps = fine ? 8 : 4;
  for (int i = 0; i <= steps; ++i) {
    const float t = float(i) / float(steps) * 2 - 1, drop = 0.05f * t * t;
    front.push_back({t * 0.57f, 1.430f - drop, -1.44f});
    back.push_back({t * 0.53f, 1.425f - drop, -1.71f});
    below.push_back({t * 0.53f, 1.390f - drop, -1.70f});
    inside.push_back({t * 0.55f, 1.370f - drop, -1.58f});
  }
  Ribbon(roof, front, back, {0, 1, 0});
  Ribbon(roof, back, below, {0, 0, -1});
  Ribbon(roof, below, inside, {0, -1, 0});
  for (const size_t end : {size_t(0), front.size() - 1})
    roof.Quad(front[end], back[end], below[end], inside[end], {front[end].x, 0, 0});
}

}  // namespace

Shape MakeCompact(ShapeData data) {
  Shape shape(std::move(data));
  shape.paint = [s = shape](vec3 p, Zone zone) {
    const float ax = std::abs(p.x), z = p.z;
    std::optional<Finish> found;
    if (zone != Zone::Wall && z < 1.12f) found = CompactCabin(s, p, zone);
    if (!found && zone == Zone::Top && z >= 1.02f) {
      if (std::abs(ax - 0.56f - 0.05f * (1.6f - z)) < 0.004f) return Paint(0.25f);
      if (z < 1.04f) return Solid(black, 0.1f);
      if (ax > 0.10f && ax < 0.24f && z < 1.86f) return SecondTone(white, 0.8f);
    }
    if (!found && zone != Zone::Top && z > 1.25f) found = CompactFront(p, zone);
    if (!found && zone != Zone::Top && z < -1.55f) found = CompactRear(p, zone);
    if (!found && zone == Zone::Wall) found = CompactSide(s, p);
    return found.value_or(Paint());
  };
  shape.fittings = CompactFit;
  return shape;
}
