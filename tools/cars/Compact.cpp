// The small car: round lamps, a white roof, upright and friendly.
#include "tools/cars/Shape.h"

using namespace engine;
using namespace bodywork;

namespace {

const vec3 white = HexColour(0xf4f1ea), compactChrome = HexColour(0xd6dbe2);

std::optional<Finish> CompactCabin(const Shape& s, vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, z = p.z;
  if (zone == Zone::Glass) {
    const float low = s.belt(z) + 0.028f, high = s.top(z) - s.railDrop(z) - 0.040f;
    const float front = 0.86f - (y - 0.95f) * 0.25f, rear = -1.46f + (y - 1.0f) * 0.30f;
    const float inside = std::min({y - low, high - y, front - z, z - rear});
    if (inside > 0) {
      const bool post = std::abs(z + 0.22f) < 0.030f || std::abs(z + 1.06f + (y - 1.0f) * 0.10f) < 0.024f;
      return post ? Solid(black, 0.35f) : Solid(glass, 1);
    }
    if (inside > -0.018f) return Solid(black, 0.4f);
    if (y > low - 0.01f) return SecondTone(white, 0.8f);
    return {};
  }
  const float w = s.railWidth(z) - 0.045f;
  const float screen = std::min({0.985f - 0.10f * ax * ax - z, z - 0.36f, w - ax});
  if (screen > 0) return Solid(glass, 1);
  if (screen > -0.02f) return Solid(black, 0.5f);
  const float rear = std::min({-1.615f - z, z + 1.80f, w - 0.02f - ax});
  if (rear > 0) return Solid(glass, 1);
  if (rear > -0.02f && z < -1.5f) return Solid(black, 0.5f);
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

std::optional<Finish> Rear(vec3 p, Zone zone) {
  const float ax = std::abs(p.x), y = p.y, lamp = Box({ax - 0.68f, y - 0.86f}, {0.075f, 0.125f}, 0.045f);
  if (lamp < -0.018f)
    return std::abs(y - 0.86f) < 0.030f ? Solid(HexColour(0xfff0e0), 0.8f, 0.15f)
                                        : Solid(HexColour(0xe02018), 0.7f, 0.8f);
  if (lamp < 0) return Solid(HexColour(0x7a0a0c), 0.8f, 0.3f);
  if (lamp < 0.008f) return Solid(seam);
  if (zone != Zone::Wall) return {};
  if (Box({p.x, y - 0.74f}, {0.235f, 0.055f}, 0.012f) < 0)
    return Solid(glm::mix(HexColour(0xf0f0ea), HexColour(0x14203a), PlateText(p.x / 0.225f, (y - 0.74f) / 0.052f)),
                 0.1f);
  if (Box({ax, y - 0.75f}, {0.29f, 0.085f}, 0.03f) < 0) return Paint(0.6f);
  if (std::abs(y - 0.525f) < 0.004f) return Paint(0.2f);
  if (y < 0.47f) return Solid(plastic, 0.1f);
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
  if (detail > 1) return;
  const bool fine = detail == 0;
  MeshBuilder& mirrors = f.Add("mirrors", white, 180, Fittings::Look::SecondTone);
  MeshBuilder& trim = f.Add("trim", black, 60);
  for (const float side : {-1.f, 1.f}) {
    Mirror(mirrors, {side * 0.935f, 1.015f, 0.70f}, {0.092f, 0.070f, 0.08f}, fine ? 16 : 6);
    const vec3 arm(side * 0.84f, 0.975f, 0.70f), half(0.05f, 0.014f, 0.02f);
    trim.Box(arm - half, arm + half, true);
  }
  ArchLips(f.AddPlaced("arches", plastic, 60), actual, ArchSteps(detail), 0.016f, 0.042f);
  MeshBuilder& roof = f.Add("roof", white, 180, Fittings::Look::SecondTone);  // a small spoiler
  roof.Quad({-0.54f, 1.445f, -1.46f}, {0.54f, 1.445f, -1.46f}, {0.50f, 1.425f, -1.72f}, {-0.50f, 1.425f, -1.72f},
            {0, 1, 0});
  roof.Quad({-0.54f, 1.40f, -1.46f}, {0.54f, 1.40f, -1.46f}, {0.50f, 1.40f, -1.72f}, {-0.50f, 1.40f, -1.72f},
            {0, -1, 0});
  roof.Quad({-0.50f, 1.425f, -1.72f}, {0.50f, 1.425f, -1.72f}, {0.50f, 1.40f, -1.72f}, {-0.50f, 1.40f, -1.72f},
            {0, 0, -1});
  roof.Quad({-0.54f, 1.445f, -1.46f}, {0.54f, 1.445f, -1.46f}, {0.54f, 1.40f, -1.46f}, {-0.54f, 1.40f, -1.46f},
            {0, 0, 1});
  for (const float side : {-1.f, 1.f})
    roof.Triangle({side * 0.54f, 1.445f, -1.46f}, {side * 0.54f, 1.40f, -1.46f}, {side * 0.50f, 1.41f, -1.72f},
                  {side, 0, 0});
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
    if (!found && zone != Zone::Top && z < -1.55f) found = Rear(p, zone);
    if (!found && zone == Zone::Wall) found = CompactSide(s, p);
    return found.value_or(Paint());
  };
  shape.fittings = CompactFit;
  return shape;
}
