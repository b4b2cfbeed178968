// Finds the road: objects with the tag "Road" on the layer "Default".
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr float probeAbove = 10, probeLength = 50;  // metres: finds road from 10 above to 40 below
constexpr int maxHits = 32;

uint32_t RoadLayer() {
  static const uint32_t layer = Layers::Mask({"Default"});
  return layer;
}

}  // namespace

bool WayPointTracker::RaycastToRoad(vec3 origin, vec3 direction, Hit& roadHit, float maxDistance) {
  Hit hits[maxHits];
  roadHit = {};
  const int count = Physics::RayAll(origin, direction, maxDistance, hits, RoadLayer());
  const auto road =
      std::find_if(hits, hits + count, [](const Hit& hit) { return hit.collider->object->tag == "Road"; });
  if (road == hits + count) return false;
  roadHit = *road;
  return true;
}

std::optional<vec3> WayPointTracker::SnapToRoad(vec3 position) {
  Hit road;
  if (!RaycastToRoad(position + probeAbove * upwards, downwards, road, probeLength)) return {};
  return vec3(position.x, road.point.y, position.z);
}

bool WayPointTracker::IsOnRoad(vec3 position) { return SnapToRoad(position).has_value(); }

bool WayPointTracker::IsDirectPathOnRoad(vec3 start, vec3 end) {
  const int steps = WholeSteps(glm::distance(start, end) / 3, 5);  // at least 5, of 3 metres or less
  for (int k = 0; k <= steps; ++k)
    if (!IsOnRoad(Lerp(start, end, float(k) / float(steps)))) return false;
  return true;
}

bool WayPointTracker::CheckSegmentHitsObstacleWithName(vec3 start, vec3 end, vec3& hitPoint,
                                                       std::string& obstacleName) {
  hitPoint = vec3(0);
  obstacleName.clear();
  const float length = FlatLength(end - start);
  if (length < 1) return false;
  for (const float height : {0.5f, 1.5f, 3.f}) {
    const Hit hit = Physics::Ray(start + height * upwards, FlatUnit(end - start), length, SolidLayers());
    if (!hit || hit.normal.y > levelGround || hit.collider->object->tag == "Road") continue;
    const std::string& name = hit.collider->object->name;
    if (IsRoadsideObject(name) || IsSlim(hit.collider->GetBounds().Size())) continue;
    hitPoint = hit.point;
    obstacleName = name;
    return true;
  }
  return false;
}

std::vector<vec3> WayPointTracker::TruncateAtFirstClearLineToGoal(const std::vector<vec3>& keyPoints) {
  constexpr float inSight = 150;  // metres from the goal, at most
  if (keyPoints.size() <= 2) return keyPoints;
  const vec3 goal = keyPoints.back();
  vec3 hitPoint;
  std::string name;
  for (size_t i = 0; i + 1 < keyPoints.size(); ++i) {
    const vec3 from = keyPoints[i];
    if (glm::distance(from, goal) > inSight || !IsDirectPathOnRoad(from, goal) ||
        CheckSegmentHitsObstacleWithName(from, goal, hitPoint, name))
      continue;
    std::vector<vec3> cut(keyPoints.begin(), keyPoints.begin() + std::ptrdiff_t(i) + 1);
    cut.push_back(goal);
    return cut;
  }
  return keyPoints;
}

vec3 WayPointTracker::CenterOnRoad(vec3 position, vec3 direction) {
  constexpr int maxDistanceToEdge = 20;           // metres, in steps of one
  constexpr float maxShift = 2, minShift = 0.5f;  // metres
  const vec3 left = glm::length(Flat(direction)) > 1e-5f ? LeftOf(direction) : vec3(1, 0, 0);
  const auto roadTowards = [&](vec3 side) {
    int metres = 0;
    while (metres < maxDistanceToEdge && IsOnRoad(position + float(metres + 1) * side)) ++metres;
    return metres;
  };
  const int toRight = roadTowards(-left), toLeft = roadTowards(left);
  const bool atEdgeOfJunction = (toRight <= 1 && toLeft > 10) || (toRight > 10 && toLeft <= 1);
  if ((!toRight && !toLeft) || atEdgeOfJunction) return position;
  const float shift = glm::clamp(float(toLeft - toRight) * 0.5f, -maxShift, maxShift);
  if (std::abs(shift) < minShift) return position;
  const vec3 moved = position + left * shift;
  return SnapToRoad(moved).value_or(moved);
}
