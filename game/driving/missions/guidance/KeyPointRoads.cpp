// Aligns key points with the pieces of road that they are on, and removes those next to a house or a wall.
#include "engine/base/Format.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr float roadProbe = 50;  // metres that the search for the road goes down
constexpr const char* roadless = "__NavMeshGuide__";

bool FindRoadBelow(vec3 position, float searchHeight, Hit& road) {
  return WayPointTracker::RaycastToRoad(position + searchHeight * upwards, downwards, road, roadProbe);
}

// The middle of a piece of road. The names of junctions come from tools/city/streets/Streets.cpp.
vec3 MiddleOf(const Hit& road) {
  const bool junction = ContainsAny(road.collider->object->name, {"Cross", "Intersection"});
  const vec3 middle = junction ? road.collider->GetBounds().Centre() : road.collider->transform->WorldPosition();
  return {middle.x, road.point.y, middle.z};
}

struct RoadPoint {
  vec3 position;
  std::string road;  // its name, or `roadless` where the line leaves the road
};

// Adds one point for each piece of road below the line, and one where the line leaves the road.
void CollectRoadPoints(vec3 from, vec3 to, std::vector<RoadPoint>& points) {
  constexpr float shortest = 10;                      // metres; shorter stretches get no points
  constexpr float step = 5;                           // metres from one probe to the next
  constexpr float searchHeight = 20;                  // metres above the line, where the search for the road begins
  constexpr float meshOnRoad = 10, meshOffRoad = 20;  // metres to the navigation mesh, at most
  const float length = glm::distance(from, to);
  if (length < shortest) return;
  std::string lastRoad;
  const int steps = WholeSteps(length / step, 1);
  for (int s = 0; s <= steps; ++s) {
    const vec3 position = Lerp(from, to, float(s) / float(steps));
    Hit road;
    if (FindRoadBelow(position, searchHeight, road)) {
      const std::string& name = road.collider->object->name;
      if (name == lastRoad) continue;
      lastRoad = name;
      auto mesh = OnMesh(MiddleOf(road), meshOnRoad);
      if (!mesh) mesh = OnMesh(road.point, meshOnRoad);
      if (mesh) points.push_back({*mesh, name});
    } else if (!lastRoad.empty()) {
      if (const auto mesh = OnMesh(position, meshOffRoad)) {
        points.push_back({*mesh, roadless});
        lastRoad.clear();
      }
    }
  }
}

bool HasClearance(vec3 position, bool includeFloors) {
  constexpr float room = 5;  // metres
  static const uint32_t layers = Layers::Mask({"Obstacles", "Building", "Default"}),
                        walls = Layers::Mask({"Obstacles", "Building"});
  Collider* found[64];
  const int count = Physics::OverlapSphere(position, room, found, layers);
  return std::none_of(found, found + count, [&](const Collider* thing) {
    const std::string name = LowerCase(thing->object->name);
    if (ContainsAny(name, {"startpoint", "goalpoint", "trafficlight", "checkpoint", "gate"})) return false;
    if (includeFloors && ContainsAny(name, {"floor"})) return true;
    return ContainsAny(name, {"building", "fence", "wall", "barrier"}) || (walls >> thing->object->layer & 1);
  });
}

// A key point needs room around it, a way from the point before it, and one to the goal that is no long detour.
bool IsGoodKeyPoint(vec3 before, vec3 point, vec3 goal) {
  constexpr float searchRadius = 30;  // metres
  constexpr float detour = 3;         // multiple of the straight distance
  if (!HasClearance(point, /*includeFloors*/ false)) return false;
  if (WayPointTracker::Blocked(before, point) && !FindRoute(before, point, searchRadius).complete) return false;
  if (!WayPointTracker::Blocked(point, goal)) return true;
  const StreetRoute route = FindRoute(point, goal, searchRadius);
  return route.complete && route.Length() <= detour * glm::distance(point, goal);
}

// Where the line is blocked, adds corners of the streets with room around them. The leg to the goal stays as it is.
std::vector<vec3> BridgeGaps(const std::vector<vec3>& points) {
  constexpr float searchRadius = 30, minSpacing = 10;  // metres
  std::vector<vec3> line{points.front()};
  for (size_t i = 1; i + 1 < points.size(); ++i) {
    const vec3 from = points[i - 1], to = points[i];
    const StreetRoute route = WayPointTracker::Blocked(from, to) ? FindRoute(from, to, searchRadius) : StreetRoute();
    for (size_t k = 1; route.complete && k + 1 < route.corners.size(); ++k) {
      const vec3 corner = route.corners[k];
      if (glm::distance(corner, line.back()) > minSpacing && glm::distance(corner, to) > minSpacing &&
          WayPointTracker::IsOnRoad(corner) && HasClearance(corner, /*includeFloors*/ true))
        line.push_back(corner);
    }
    line.push_back(to);
  }
  line.push_back(points.back());
  return line;
}

}  // namespace

// Only keeps the first and the last key point. In between come points on the roads below the line, but none behind the
// start or close to it.
std::vector<vec3> WayPointTracker::SubdivideLongSegmentsOnRoad(const std::vector<vec3>& keyPoints) {
  constexpr float aroundStart = 30, minSpacing = 30, roadlessSpacing = 50;  // metres
  constexpr float ahead = 0.3f;  // cosine of the angle at the start, between the goal and a point
  if (keyPoints.size() < 2) return keyPoints;
  const vec3 start = keyPoints.front(), toGoal = FlatUnit(keyPoints.back() - start);
  std::set<std::string> usedRoads;
  if (Hit road; FindRoadBelow(start, 20, road)) usedRoads.insert(road.collider->object->name);
  std::vector<RoadPoint> points;
  for (size_t i = 0; i + 1 < keyPoints.size(); ++i) CollectRoadPoints(keyPoints[i], keyPoints[i + 1], points);

  std::vector<vec3> line{start};
  for (const RoadPoint& point : points) {
    const bool onRoad = point.road != roadless;
    if (onRoad && usedRoads.count(point.road)) continue;
    const bool behind = FlatDot(toGoal, FlatUnit(point.position - start)) < ahead;
    const bool isTooEarly = glm::distance(point.position, start) < aroundStart || behind;
    if (!isTooEarly) {
      if (glm::distance(point.position, line.back()) < (onRoad ? minSpacing : roadlessSpacing)) continue;
      line.push_back(point.position);
    }
    if (onRoad) usedRoads.insert(point.road);
  }
  line.push_back(keyPoints.back());
  return line;
}

void WayPointTracker::CenterKeyPointsOnRoad(std::vector<vec3>& keyPoints) {
  constexpr float maxShift = 15;  // metres
  for (size_t i = 1; i + 1 < keyPoints.size(); ++i) {
    vec3& point = keyPoints[i];
    Hit road;
    if (!FindRoadBelow(point, 10, road)) continue;
    vec3 side = LeftOf(FlatUnit(keyPoints[i + 1] - point));
    if (glm::dot(side, side) < 0.01f) side = {1, 0, 0};
    const float offset = glm::dot(side, road.collider->GetBounds().Centre() - point);
    const vec3 centred = point + side * glm::clamp(offset, -maxShift, maxShift);
    if (!IsOnRoad(centred)) continue;
    if (const auto mesh = OnMesh(centred, 5)) point = {mesh->x, point.y, mesh->z};
  }
}

// Where the line is blocked, adds the corners of the streets, moved to the middle of the road.
std::vector<vec3> WayPointTracker::ValidateAndFixKeyPointSegments(const std::vector<vec3>& keyPoints) {
  constexpr float searchRadius = 50, minSpacing = 15;  // metres
  if (keyPoints.size() < 2) return keyPoints;
  std::vector<vec3> line{keyPoints.front()};
  for (size_t i = 0; i + 1 < keyPoints.size(); ++i) {
    const vec3 from = keyPoints[i], to = keyPoints[i + 1];
    const StreetRoute route = Blocked(from, to) ? FindRoute(from, to, searchRadius) : StreetRoute();
    for (size_t k = 1; route.complete && k + 1 < route.corners.size(); ++k) {
      const vec3 corner = route.corners[k];
      if (glm::distance(corner, line.back()) < minSpacing || glm::distance(corner, to) < minSpacing) continue;
      const vec3 centred = CenterOnRoad(corner, Flat(Unit(route.corners[k + 1] - corner)));
      line.push_back(SnapToRoad(centred).value_or(corner));
    }
    line.push_back(to);
  }
  return line;
}

std::vector<vec3> WayPointTracker::ValidateKeyPointPositions(const std::vector<vec3>& keyPoints) {
  if (keyPoints.size() < 3) return keyPoints;
  const vec3 goal = keyPoints.back();
  std::vector<vec3> kept{keyPoints.front()};
  for (size_t i = 1; i + 1 < keyPoints.size(); ++i)
    if (IsGoodKeyPoint(kept.back(), keyPoints[i], goal)) kept.push_back(keyPoints[i]);
  kept.push_back(goal);
  return kept.size() < keyPoints.size() ? BridgeGaps(kept) : kept;
}
