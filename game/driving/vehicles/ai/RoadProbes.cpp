#include "game/driving/vehicles/ai/RoadProbes.h"

#include "engine/base/Format.h"
#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

uint32_t WallLayers() { return ~RoadProbes::AllCars(); }  // everything that can be a wall

vec3 Heading(float degrees) { return {std::sin(glm::radians(degrees)), 0, std::cos(glm::radians(degrees))}; }

// The nearest point of the navigation mesh, if it is about below or above `point`.
std::optional<vec3> OnRoad(vec3 point) {
  constexpr float searchRadius = 1.8f;  // metres
  constexpr float maxAside = 1.1f;      // metres that the point may be off to the side
  const auto found = Navigation::Nearest(point, searchRadius);
  return found && RoadProbes::HorizontalDist(*found, point) <= maxAside ? found : std::nullopt;
}

bool IsSolidShape(const Collider& collider) {
  const MeshCollider* mesh = dynamic_cast<const MeshCollider*>(&collider);
  return !mesh || mesh->convex;
}

}  // namespace

uint32_t RoadProbes::AllCars() {
  static const uint32_t layers = Layers::Mask({"Car", "AiCar", "PlayerCar"});
  return layers;
}

uint32_t RoadProbes::CourseWalls() {
  static const uint32_t layers = Layers::Mask({"TrafficPassableWall", "ClosedRoad"});
  return layers;
}

vec3 RoadProbes::FlatDirection(vec3 v, vec3 otherwise, float minSquared) {
  const vec3 flat = Flat(v);
  return glm::dot(flat, flat) > minSquared ? glm::normalize(flat) : otherwise;
}

bool RoadProbes::IsObstacle(const Collider* collider, vec3 hitNormal, const Limits& limits) {
  if (!collider || collider->isTrigger || !collider->object->Active() || std::abs(hitNormal.y) > limits.steepest)
    return false;
  const vec3 size = collider->GetBounds().Size();
  const float footprint = std::max(size.x, size.z);
  if (size.y < limits.lowest || (footprint > limits.wide && size.y / footprint < limits.flattest)) return false;
  // Cars drive through or over these. tools/city gives them their names (Stunts.cpp, Modes.cpp).
  if (ContainsAny(LowerCase(collider->object->name), {"gate", "waypoint", "quad", "townfloor", "ramp"})) return false;
  return !collider->object->GetInParents<VKX_CarControllerV3>(Inactive::Include);
}

bool RoadProbes::IsRealWallCollider(const Collider* collider, vec3 hitNormal) {
  return IsObstacle(collider, hitNormal, {.steepest = 0.35f, .lowest = 0.52f, .wide = 4, .flattest = 0.14f});
}

float RoadProbes::MeasureWallOnlyDist(vec3 origin, vec3 direction, float maximum) {
  const Hit hit = Physics::Ray(origin, direction, maximum, WallLayers());
  return hit && IsRealWallCollider(hit.collider, hit.normal) ? hit.distance : maximum;
}

float RoadProbes::MeasureMin360WallClearance(vec3 point, float radius) {
  constexpr int directions = 12;           // all round
  constexpr vec3 doorHeight(0, 0.78f, 0);  // metres above the road
  Collider* near[32];
  const vec3 centre = point + doorHeight;
  const int count = Physics::OverlapSphere(centre, radius, near, WallLayers());
  for (int i = 0; i < count; ++i)
    if (IsSolidShape(*near[i]) && IsRealWallCollider(near[i], {1, 0, 0}))
      radius = std::min(radius, HorizontalDist(centre, near[i]->ClosestPoint(centre)));
  for (int i = 0; i < directions; ++i)
    radius = std::min(radius, MeasureWallOnlyDist(centre, Heading(360.f / directions * float(i)), radius));
  return radius;
}

bool RoadProbes::IsOnPedestrianSidewalk(vec3 point) {
  static const int layer = Layers::Named("Pedestrian");
  constexpr float above = 3.5f, below = 4;  // metres
  return layer >= 0 && Physics::Ray(point + vec3(0, above, 0), {0, -1, 0}, above + below, 1u << layer);
}

bool RoadProbes::HitsRealWallObstacle(vec3 a, vec3 b, float sphereRadius) {
  constexpr float minHorizontal = 0.8f, minLength = 0.6f;  // metres; nothing fits between points this close
  constexpr float endMargin = 0.35f;                       // metres before `b`, which may be close to a wall itself
  constexpr vec3 doorHeight(0, 0.8f, 0);                   // metres above the road
  const vec3 way = b - a;
  const float length = glm::length(way);
  if (HorizontalDist(a, b) < minHorizontal || length < minLength) return false;
  const Hit hit = Physics::Sphere(a + doorHeight, glm::clamp(sphereRadius, 0.3f, 0.45f), way / length,
                                  std::max(length - endMargin, 0.2f), WallLayers());
  return hit && IsRealWallCollider(hit.collider, hit.normal);
}

bool RoadProbes::IsDirectSegmentClearOnRoad(vec3 start, vec3 end) {
  const float length = HorizontalDist(start, end);
  constexpr float shortEnough = 2;           // metres that need no check
  constexpr float step = 5;                  // metres between two checks
  constexpr float sight = 2.8f;              // metres to both sides that are checked for walls
  constexpr float tooNarrow = 2.1f;          // metres to a wall beside the car; any closer, the road is too narrow
  constexpr vec3 bumperHeight(0, 0.72f, 0);  // metres above the road
  if (length < shortEnough) return true;
  const vec3 side = RightOf(FlatDirection(end - start, {0, 0, 1}));
  if (const auto ground = Navigation::Nearest(start, 3)) start.y = ground->y;
  const int steps = glm::clamp(int(std::ceil(length / step)), 2, 64);
  vec3 previous = start;
  for (int k = 1; k <= steps; ++k) {
    const auto position = OnRoad(Lerp(start, end, float(k) / float(steps)));
    if (!position || (k < steps && IsOnPedestrianSidewalk(*position)) ||
        HitsRealWallObstacle(previous, *position, 0.45f))
      return false;
    if (k % 2 == 0 && k < steps)
      for (const vec3& way : {side, -side})
        if (MeasureWallOnlyDist(*position + bumperHeight, way, sight) < tooNarrow) return false;
    previous = *position;
  }
  return true;
}

// Tries five steps in each of eight directions. Positions score by their distance to walls, minus a little for their
// distance from `raw`.
vec3 RoadProbes::SanitizePointOntoAsphaltRoad(vec3 raw, vec3 flow, float clearance) {
  if (const auto ground = Navigation::Nearest(raw, 4)) raw.y = ground->y;
  const float rawRoom = MeasureMin360WallClearance(raw, clearance + 0.8f);
  const bool sidewalk = IsOnPedestrianSidewalk(raw);
  if (!sidewalk && rawRoom >= clearance) return raw;

  constexpr float scorePerRoom = 10;                                  // for each metre of free space around the point
  constexpr float scorePerDistance = 0.45f;                           // subtracted for each metre away from `raw`
  constexpr float pavementScore = -15;                                // for `raw` itself, if it is on a pavement
  constexpr float step = 1.15f, minFreeStep = 1.25f, minRoom = 1.7f;  // metres

  const vec3 right = RightOf(FlatDirection(flow, {0, 0, 1}));
  const vec3 ways[] = {right, -right, Heading(0), Heading(60), Heading(120), Heading(180), Heading(240), Heading(300)};
  float bestScore = (sidewalk ? pavementScore : 0.f) + scorePerRoom * std::min(rawRoom, clearance + 0.5f);
  vec3 best = raw;
  for (const vec3& way : ways) {
    vec3 last = raw;
    for (int j = 1; j <= 5; ++j) {
      if (MeasureWallOnlyDist(last + vec3(0, 0.72f, 0), way, 1.35f) < minFreeStep) break;
      const auto position = OnRoad(raw + way * (step * float(j)));
      if (!position) break;
      last = *position;
      if (IsOnPedestrianSidewalk(last)) continue;
      const float room = MeasureMin360WallClearance(last, clearance + 0.8f);
      if (room < minRoom) continue;
      const float score =
          scorePerRoom * std::min(room, clearance + 0.5f) - scorePerDistance * HorizontalDist(raw, last);
      if (score > bestScore) {
        bestScore = score;
        best = last;
      }
    }
  }
  return best;
}
