#include "tools/city/streets/Walkways.h"

#include "engine/base/Spline.h"
#include "tools/city/streets/Traffic.h"

using namespace engine;

namespace {

// Metres from the kerb to the middle of where pedestrians walk: between the trees and the objects beside the houses.
// Streets::Kerbside() and Streets::Stalls() place both.
float FromKerb(const StreetClass& street, float pavement) {
  if (street.stalls) return pavement - 0.9f;
  return std::min(1.9f, pavement - 0.8f);
}

// Pedestrians can't walk round blocks where a curved street begins, that extend to the edge of the city, or whose
// pavements are narrow.
bool CanWalkRound(const PlanLayout& layout, const Block& b) {
  if (b.x0 <= layout.low.x || b.x1 >= layout.high.x) return false;
  const vec2 corners[] = {{b.x0, b.z0}, {b.x1, b.z0}, {b.x1, b.z1}, {b.x0, b.z1}};
  for (int i = 0; i < 4; ++i)
    if (!layout.Mouths(corners[i], corners[(i + 1) % 4]).empty()) return false;
  constexpr float roomToWalk = 2.5f;  // metres of pavement
  return std::min({b.west, b.east, b.south, b.north}) >= roomToWalk;
}

// Beside a curved street, pedestrians walk up and down each pavement, because they can't walk round its blocks.
void WalkBeside(const StreetLine& street, float kerb, std::vector<PlannedStep>& steps) {
  constexpr float apart = 10, fromJunction = 10;    // metres
  constexpr float wayThere = 1.8f, wayBack = 2.9f;  // metres from the kerb, for the way there and back
  const Spline line(street.points);
  const float length = line.Length() - 2 * fromJunction;
  const int pieces = int(length / apart);
  if (pieces < 2) return;
  for (const float side : {-1.f, 1.f}) {
    const int first = int(steps.size()), count = 2 * (pieces + 1);
    for (int i = 0; i < count; ++i) {
      const bool returns = i > pieces;
      const float at = fromJunction + length * float(returns ? count - 1 - i : i) / float(pieces);
      const vec3 right = RightVector(line.Direction(at));
      const vec3 position = line.At(at) + right * side * (street.kind.half + (returns ? wayBack : wayThere));
      steps.push_back({position + vec3(0, kerb, 0), {first + (i + 1) % count, first + (i + count - 1) % count}, -1});
    }
  }
}

}  // namespace

std::vector<PlannedStep> PlanWalkways(const PlanLayout& layout) {
  const float y = layout.plan.ground + layout.plan.kerb;
  std::vector<PlannedStep> steps;
  for (const Block& b : layout.blocks) {
    if (!CanWalkRound(layout, b)) continue;
    const float west = b.x0 + FromKerb(b.kinds[0], b.west), east = b.x1 - FromKerb(b.kinds[1], b.east),
                south = b.z0 + FromKerb(b.kinds[2], b.south), north = b.z1 - FromKerb(b.kinds[3], b.north);
    const int first = int(steps.size());
    for (const vec2 corner : {vec2(west, south), vec2(east, south), vec2(east, north), vec2(west, north)}) {
      const int i = int(steps.size()) - first;
      steps.push_back({{corner.x, y, corner.y}, {first + (i + 1) % 4, first + (i + 3) % 4}, -1});
    }
  }

  for (const StreetLine& street : layout.lines)
    if (street.points.size() > 2) WalkBeside(street, layout.plan.kerb, steps);

  const size_t corners = steps.size();
  const auto cornerNear = [&](vec2 position) {
    constexpr float near = 6;  // metres
    for (size_t i = 0; i < corners; ++i)
      if (glm::distance(vec2(steps[i].position.x, steps[i].position.z), position) < near) return int(i);
    return -1;
  };
  const std::vector<StreetPiece> junctions = JunctionsWithSignals(layout);
  for (int index = 0; index < int(junctions.size()); ++index) {
    const StreetPiece& s = junctions[index];
    // The zebra crossing has to be where road.glsl paints it.
    constexpr float zebra = 4;      // metres from the edge of the junction to the middle of the zebra crossing
    constexpr float atKerb = 0.7f;  // metres from the kerb to waiting pedestrians
    constexpr float turn = 2;       // metres from the edge of the junction to where paths round blocks turn, roughly
    const vec2 middle = s.Centre(), half((s.x1 - s.x0) / 2, (s.z1 - s.z0) / 2);
    const auto arm = [&](bool open, vec2 out) {
      const vec2 aside(std::abs(out.y), std::abs(out.x)), corner = middle + out * (half + turn);
      const int a = cornerNear(corner - aside * (half + turn)), b = cornerNear(corner + aside * (half + turn));
      if (!open || a < 0 || b < 0) return;
      for (const auto& [from, to, side] : {std::tuple(a, b, -1.f), {b, a, 1.f}}) {
        const vec2 wait = middle + out * (half + zebra) + aside * (half + atKerb) * side;
        steps[from].next.push_back(int(steps.size()));
        steps.push_back({{wait.x, y, wait.y}, {to}, index});
      }
    };
    arm(s.south, {0, -1});
    arm(s.north, {0, 1});
    arm(s.west, {-1, 0});
    arm(s.east, {1, 0});
  }
  return steps;
}
