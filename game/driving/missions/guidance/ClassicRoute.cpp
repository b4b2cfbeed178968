// The line along a course: through its waypoints, with rounded corners, on the streets and away from walls.
#include "engine/base/Format.h"
#include "engine/base/Spline.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr float shortLeg = 0.5f;                          // metres; shorter legs are not checked for obstacles
constexpr std::array<float, 4> probeHeights{1, 2, 3, 5};  // metres above the road
constexpr float farDown = 200;                            // metres that the search for the ground goes down
constexpr float fromAbove = 50;                           // metres above a point where that search begins
constexpr float nearMesh = 100;                           // metres between a point and the mesh, at most

float DistanceToLeg(vec3 point, vec3 start, vec3 end) {
  return glm::distance(point, Lerp(start, end, FractionAlong(point, start, end)));
}

// Simplifies a stretch: only drops points that are within the tolerance of the simplified line. Adds all kept points
// but the first.
void KeepCorners(const std::vector<vec3>& points, size_t first, size_t last, float tolerance, std::vector<vec3>& kept) {
  size_t farthest = first;
  float largestDeviation = 0;
  for (size_t i = first + 1; i < last; ++i)
    if (const float deviation = DistanceToLeg(points[i], points[first], points[last]); deviation > largestDeviation) {
      largestDeviation = deviation;
      farthest = i;
    }
  if (largestDeviation > tolerance) {
    KeepCorners(points, first, farthest, tolerance, kept);
    KeepCorners(points, farthest, last, tolerance, kept);
  } else {
    kept.push_back(points[last]);
  }
}

// The obstacle that a ray along the leg hits, one metre above the road. Empty if what it hits first can be ignored.
Hit RaycastLeg(vec3 from, vec3 to, uint32_t layers) {
  const float length = FlatLength(to - from);
  if (length <= shortLeg) return {};
  const Hit hit = Physics::Ray(from + upwards, FlatUnit(to - from), length, layers);
  return hit && !WayPointTracker::ShouldIgnoreObstacle(hit.collider) ? hit : Hit();
}

// Adds the way along the streets to the leg's end, or only the end if there is none.
void AppendStreets(std::vector<vec3>& line, vec3 from, vec3 to) {
  const std::vector<vec3> way = WayPointTracker::GetNavMeshRoute(from, to);
  if (way.empty())
    line.push_back(to);
  else
    line.insert(line.end(), way.begin() + 1, way.end());
}

// A point on the curve from b to c. The slopes are limited. Otherwise a short leg next to a long one would run back and
// forth.
vec3 OnCurve(vec3 a, vec3 b, vec3 c, vec3 d, float t) {
  const float maxSlope = 1.5f * glm::distance(b, c);
  const auto slope = [&](vec3 from, vec3 to) {
    const vec3 full = (to - from) * 0.5f;
    return full * std::min(1.f, maxSlope / std::max(glm::length(full), 1e-5f));
  };
  const HermiteWeights weights(t);
  return b * weights.from + slope(a, c) * weights.leaving + c * weights.to + slope(b, d) * weights.arriving;
}

}  // namespace

std::vector<vec3> WayPointTracker::GenerateSmoothPathClassic(std::vector<vec3> points) const {
  if (points.size() < 2) return points;
  if (_validateNavMeshPath) points = ValidateNavMeshPathClassic(points);
  if (_simplifyLine) points = SimplifyPath(points, _simplificationTolerance);
  // The lower the tension, the more often the line is rounded. If it would then hit an obstacle, try one pass fewer.
  const float slack = 3 - std::nearbyint(_splineTension * 3);
  const int maxPasses = std::isfinite(slack) ? std::clamp(int(slack), 1, 4) : 1;
  for (int passes = maxPasses; passes > 0; --passes) {
    std::vector<vec3> rounded = points;
    for (int k = 0; k < passes; ++k) rounded = ChaikinSmooth(rounded);
    if (PathHitsObstacle(rounded)) continue;
    points = std::move(rounded);
    break;
  }
  return InterpolateWithHeightClassic(ApplyObstacleAvoidance(ValidateSmoothedPath(points)));
}

std::vector<vec3> WayPointTracker::ValidateNavMeshPathClassic(const std::vector<vec3>& points) const {
  if (points.size() < 2) return points;
  std::vector<vec3> line{points.front()};
  for (size_t i = 0; i + 1 < points.size(); ++i)
    if (IsDirectPathOnNavMesh(points[i], points[i + 1]))
      line.push_back(points[i + 1]);
    else
      AppendStreets(line, points[i], points[i + 1]);
  return line;
}

bool WayPointTracker::IsDirectPathOnNavMesh(vec3 start, vec3 end) const {
  constexpr float endTolerance = 2, heightTolerance = 1, sideTolerance = 1.5f;  // metres
  constexpr int minSteps = 15;
  const float length = FlatLength(end - start);
  const Hit hit = Physics::Ray(start + upwards, FlatUnit(end - start), length, _obstacleLayerMask);
  if (hit && hit.distance < length - endTolerance && !ShouldIgnoreObstacle(hit.collider)) return false;
  const int steps = std::max(_navMeshValidationSamples, minSteps);
  for (int i = 1; i < steps; ++i) {
    const vec3 position = Lerp(start, end, float(i) / float(steps));
    const auto mesh = OnMesh(position, heightTolerance);
    if (!mesh || FlatLength(*mesh - position) > sideTolerance) return false;
  }
  return true;
}

// Interpolates the heights of the ends, because the mesh cuts through bumps.
std::vector<vec3> WayPointTracker::GetNavMeshRoute(vec3 start, vec3 end) {
  constexpr float offTheMesh = 50;  // metres between the ends and the mesh, at most
  std::vector<vec3> corners = FindRoute(start, end, offTheMesh).corners;
  if (corners.size() < 2) return {};
  for (size_t i = 0; i < corners.size(); ++i) corners[i].y = Lerp(start.y, end.y, float(i) / float(corners.size() - 1));
  return corners;
}

std::vector<vec3> WayPointTracker::SimplifyPath(const std::vector<vec3>& points, float tolerance) {
  if (points.size() <= 2) return points;
  std::vector<vec3> kept{points.front()};
  KeepCorners(points, 0, points.size() - 1, tolerance, kept);
  return kept;
}

std::vector<vec3> WayPointTracker::ChaikinSmooth(const std::vector<vec3>& points) {
  if (points.size() <= 2) return points;
  std::vector<vec3> rounded{points.front()};
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    rounded.push_back(Lerp(points[i], points[i + 1], 0.25f));
    rounded.push_back(Lerp(points[i], points[i + 1], 0.75f));
  }
  rounded.push_back(points.back());
  return rounded;
}

bool WayPointTracker::PathHitsObstacle(const std::vector<vec3>& points) const {
  for (size_t i = 0; i + 1 < points.size(); ++i)
    if (const Hit hit = RaycastLeg(points[i], points[i + 1], _obstacleLayerMask); hit && hit.normal.y <= levelGround)
      return true;
  return false;
}

// Only used for lines along waypoints, which also keep away from lamps and benches. Lines to a goal without waypoints
// use IsRoadsideObject() instead.
bool WayPointTracker::ShouldIgnoreObstacle(const Collider* collider) {
  if (!collider || collider->isTrigger) return true;
  const SceneObject& root = *collider->object->Root();
  const std::string& name = collider->object->name;
  if (IsParkedCar(name) || ContainsAny(name, {"Waypoint"}) || ContainsAny(root.name, {"Waypoint"})) return true;
  const vec3 size = collider->GetBounds().Size();
  if (size.y < 0.1f * std::max(size.x, size.z)) return true;  // flat: a kerb, a ramp
  return root.tag == "AiCar" || root.tag == "PlayerCar" || root.tag == "Player";
}

std::vector<vec3> WayPointTracker::ValidateSmoothedPath(const std::vector<vec3>& points) const {
  if (points.size() < 2) return points;
  std::vector<vec3> line{points.front()};
  for (size_t i = 0; i + 1 < points.size(); ++i)
    if (RaycastLeg(points[i], points[i + 1], _obstacleLayerMask))
      AppendStreets(line, points[i], points[i + 1]);
    else
      line.push_back(points[i + 1]);
  return line;
}

float WayPointTracker::CheckObstacleDistance(vec3 point, vec3 direction) const {
  constexpr float probeRadius = 0.5f;  // metres
  float nearest = -1;
  for (const float height : probeHeights) {
    const Hit hit =
        Physics::Sphere(point + height * upwards, probeRadius, direction, _obstacleCheckDistance, _obstacleLayerMask);
    if (hit && !ShouldIgnoreObstacle(hit.collider) && (nearest < 0 || hit.distance < nearest)) nearest = hit.distance;
  }
  return nearest;
}

std::vector<vec3> WayPointTracker::ApplyObstacleAvoidance(const std::vector<vec3>& points) const {
  if (!_avoidObstacles || points.size() < 2) return points;
  const float clearance = _obstacleMinDistance;          // metres to keep free to the side
  const float clearanceAhead = 0.7f * clearance;         // metres to keep free diagonally ahead
  constexpr float extraPush = 1, extraPushAhead = 0.5f;  // extra metres that a point is pushed
  std::vector<vec3> line;
  for (size_t k = 0; k < points.size(); ++k) {
    vec3 along = Flat(Unit(k + 1 < points.size() ? points[k + 1] - points[k] : points[k] - points[k - 1]));
    if (glm::dot(along, along) < 0.001f) along = {0, 0, 1};
    along = Unit(along);
    const vec3 right = -LeftOf(along);
    vec3 push(0);
    for (const vec3 side : {right, -right}) {
      if (const float room = CheckObstacleDistance(points[k], side); room > 0 && room < clearance)
        push -= side * (clearance - room + extraPush);
      if (const float room = CheckObstacleDistance(points[k], Unit(along + side)); room > 0 && room < clearanceAhead)
        push -= side * ((clearanceAhead - room + extraPushAhead) * 0.5f);
    }
    const auto mesh = glm::dot(push, push) > 0.01f ? OnMesh(points[k] + push, 2 * clearance) : std::nullopt;
    line.push_back(mesh ? vec3(mesh->x, points[k].y, mesh->z) : points[k]);
  }
  return line;
}

std::vector<vec3> WayPointTracker::InterpolateWithHeightClassic(const std::vector<vec3>& points) const {
  if (points.size() < 2) return {};
  constexpr int minSteps = 10;
  const int steps = std::max(_samplesPerSegment / 3, minSteps), last = int(points.size()) - 1;
  const auto pointAt = [&](int i) { return points[std::clamp(i, 0, last)]; };
  const auto aboveMesh = [&](vec3 p) -> std::optional<vec3> {
    const auto mesh = OnMesh(p, nearMesh);
    if (!mesh) return {};
    return Lifted({p.x, mesh->y, p.z});
  };
  std::vector<vec3> line;
  for (int k = 0; k < last; ++k)
    for (int s = 0; s < steps; ++s) {
      const vec3 position =
          OnCurve(pointAt(k - 1), pointAt(k), pointAt(k + 1), pointAt(k + 2), float(s) / float(steps));
      if (const auto mesh = aboveMesh(position)) {
        line.push_back(*mesh);
        continue;
      }
      const Hit below = Physics::Ray(position + fromAbove * upwards, downwards, farDown);
      line.push_back(Lifted(below ? vec3(position.x, below.point.y, position.z) : position));
    }
  line.push_back(aboveMesh(points.back()).value_or(Lifted(points.back())));
  return line;
}
