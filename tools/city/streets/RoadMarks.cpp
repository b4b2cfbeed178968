#include "tools/city/streets/RoadMarks.h"

#include "tools/city/CityMesh.h"
#include "tools/city/Furniture.h"

using namespace engine;

namespace {
constexpr float beforeJunction = 17;            // metres from the junction to the foot of the arrows
constexpr float keptFree = beforeJunction + 7;  // metres at each end without covers and patches
}  // namespace

void RoadMarks::Build() {
  for (const StreetPiece& s : layout.pieces) {
    if (s.junction || s.kind.lanes < 2) continue;
    const vec3 along = s.northSouth ? vec3(0, 0, 1) : vec3(1, 0, 0), right = RightVector(along),
               middle(s.Centre().x, layout.plan.ground, s.Centre().y);
    const float half = s.northSouth ? (s.z1 - s.z0) / 2 : (s.x1 - s.x0) / 2;
    // Arrows at both ends of the street.
    if (s.from + 2 * half > s.length - 1) Arrows(s, along);
    if (s.from == 0) Arrows(s, -along);
    for (float at = keptFree - half; at < half - keptFree; at += rng.Between(9.f, 22.f)) {
      const float laneWidth = s.kind.half * 2 / float(s.kind.lanes), side = rng.Chance(0.5f) ? 1.f : -1.f;
      const int laneIndex = rng.Between(0, s.kind.lanes / 2 - 1);
      const vec3 position = middle + along * at + right * side * (float(laneIndex) + 0.5f) * laneWidth;
      if (rng.Chance(0.5f))
        Cover(position);
      else
        Patch(position, along * rng.Between(0.8f, 2.6f) + right * rng.Between(0.5f, 1.1f));
    }
  }
}

MeshBuilder& RoadMarks::Paint(vec3 position, uint32_t colour) {
  MeshBuilder& m = mesh.Thing(position, Surface::Road);
  m.colour = HexColour(colour);
  return m;
}

// An arrow in each lane towards the junction ahead, if there are several lanes.
void RoadMarks::Arrows(const StreetPiece& s, vec3 ahead) {
  const int lanes = s.kind.lanes / 2;
  const float half = s.northSouth ? (s.z1 - s.z0) / 2 : (s.x1 - s.x0) / 2;
  const vec3 right = RightVector(ahead), middle(s.Centre().x, layout.plan.ground, s.Centre().y);
  const vec3 first = middle + ahead * (half - beforeJunction);
  // Short streets have no arrows, and there are none where races start or end.
  if (lanes < 2 || half < 25 || layout.DistanceToRaceLines({first.x, first.z}) < 32) return;
  const vec3 end = middle + ahead * (half + 2);
  for (const StreetPiece& c : layout.pieces) {
    if (!c.junction || !c.Holds({end.x, end.z})) continue;
    const auto hasStreet = [&](vec3 way) {
      if (std::abs(way.z) > 0.5f) return way.z > 0 ? c.north : c.south;
      return way.x > 0.5f ? c.east : c.west;
    };
    const Directions all{hasStreet(-right), hasStreet(ahead), hasStreet(right)};
    for (int k = 0; k < lanes; ++k) {
      const bool inner = k == 0, outer = k + 1 == lanes;
      const Directions directions{all.left && inner, all.ahead && !(inner && all.left), all.right && outer};
      const float across = (float(k) + 0.5f) * s.kind.half / float(lanes);
      if (directions.left || directions.ahead || directions.right) Arrow(first + right * across, ahead, directions);
    }
  }
}

void RoadMarks::Arrow(vec3 foot, vec3 ahead, const Directions& directions) {
  const vec3 right = RightVector(ahead), p = foot + up * 0.012f;
  MeshBuilder& m = Paint(foot, 0xdedfdc);
  const auto bar = [&](vec3 from, vec3 to, vec3 wide) { m.Quad(from - wide, from + wide, to + wide, to - wide, up); };
  const auto head = [&](vec3 neck, vec3 way, vec3 wide) { m.Triangle(neck - wide, neck + wide, neck + way, up); };
  bar(p, p + ahead * 2.6f, right * 0.09f);
  if (directions.ahead) {
    bar(p + ahead * 2.6f, p + ahead * 3.4f, right * 0.09f);
    head(p + ahead * 3.4f, ahead * 1.2f, right * 0.38f);
  }
  for (const float side : {-1.f, 1.f}) {
    if (!(side < 0 ? directions.left : directions.right)) continue;
    const vec3 turn = p + ahead * 2.5f, neck = turn + right * side * 0.55f;
    bar(turn, neck, ahead * 0.13f);
    head(neck, right * side * 0.7f, ahead * 0.5f);
  }
}

void RoadMarks::Cover(vec3 position) {
  constexpr float radius = 0.44f;
  const vec3 p = position + up * 0.014f, x(radius, 0, 0), z(0, 0, radius);
  mesh.Thing(position, Surface::Cover)
      .Quad(p - x - z, p + x - z, p + x + z, p - x + z, up, {-1, -1}, {1, -1}, {1, 1}, {-1, 1});
}

void RoadMarks::Patch(vec3 position, vec3 half) {
  const vec3 low = position - glm::abs(half) + up * 0.006f, high = position + glm::abs(half) + up * 0.006f;
  Paint(position, rng.Chance(0.6f) ? 0x43474f : 0x4d5159)
      .Quad(low, {high.x, low.y, low.z}, high, {low.x, low.y, high.z}, up);
}
