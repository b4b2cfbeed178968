// The line along a course as one smooth curve, which follows the streets between its points.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/lanes/SplineContainer.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr float anyMeshDistance = 1e10f;

vec3 OnNearestMesh(vec3 point) { return OnMesh(point, anyMeshDistance).value_or(point); }

// Merges corners that are close together, and interpolates the heights between those of the ends.
std::vector<vec3> MergeCorners(const std::vector<vec3>& corners, vec3 from, vec3 to, float closest) {
  const size_t count = corners.size();
  std::vector<vec3> merged{{corners[0].x, from.y, corners[0].z}};
  for (size_t k = 1; k + 1 < count; ++k) {
    vec3 position = corners[k];
    const float height = Lerp(from.y, to.y, Clamp01(float(k) / float(count)));
    if (glm::distance(corners[k], corners[k + 1]) < closest) {
      position = (corners[k] + corners[k + 1]) * 0.5f;
      ++k;  // the next corner is merged into this one
    }
    merged.push_back({position.x, height, position.z});
  }
  merged.push_back({corners.back().x, to.y, corners.back().z});
  return merged;
}

}  // namespace

std::vector<vec3> WayPointTracker::GenerateSplinePath(const std::vector<vec3>& route, bool toGoalLine) {
  if (!followLineSplineContainer || route.size() < 2) return {};
  followLineSplineContainer->splines.assign(1, {});
  BezierSpline& curve = followLineSplineContainer->splines.front();
  const size_t legs = route.size() - 1;
  vec3 lastKnot = route.front();  // the last inner knot, or the end of a leg that has none
  for (size_t i = 0; i < legs; ++i) {
    const std::vector<vec3> leg = SplineLeg(route, i);
    if (leg.empty()) continue;
    AddKnots(curve, leg, i > 0 ? std::optional(route[i - 1]) : std::nullopt, lastKnot);
    lastKnot = leg.size() > 2 ? leg[leg.size() - 2] : leg[1];
  }
  const vec3 goal = route.back(), tangent = _followLineSmoothness * (goal - lastKnot);
  curve.Add({goal, -tangent, tangent});

  // The points are spread evenly along the whole curve, so those of a leg don't start exactly at a point of the route.
  constexpr int pointsPerLeg = 100;  // even if no way was found for it
  std::vector<vec3> line;
  const auto isBelowBridge = [&](vec3 position) {
    return OnNearestMesh(position).y - position.y > _followLineAirThreshold;
  };
  for (size_t i = 0; i < legs; ++i) {
    const float legStart = float(i) / float(legs), legEnd = float(i + 1) / float(legs);
    const bool keepsHeight = isBelowBridge(curve.At(legStart)) || isBelowBridge(curve.At(legEnd));
    for (int k = 0; k < pointsPerLeg; ++k) {
      const vec3 position = curve.At(Lerp(legStart, legEnd, float(k) / pointsPerLeg));
      line.push_back(keepsHeight ? position : Lifted(OnNearestMesh(position)));
    }
  }
  line.push_back(toGoalLine ? goal : Lifted(OnNearestMesh(goal)));
  return line;
}

// The way along the streets from one point of a route to the next; empty if there is none.
std::vector<vec3> WayPointTracker::SplineLeg(const std::vector<vec3>& route, size_t number) const {
  const vec3 from = route[number], to = route[number + 1];
  const auto start = OnMesh(from, anyMeshDistance), end = OnMesh(to, anyMeshDistance);
  if (!start || !end) return {};
  std::vector<vec3> corners;
  Navigation::Route(*start, *end, corners, OpenAreas());
  if (corners.empty()) {
    LogWarning("[WayPointTracker] NavMesh path FAILED for segment {} - no corners returned", number);
    return {};
  }
  const vec3 expected = number == 0 ? transform->Forward() : Unit(from - route[number - 1]);
  const bool isLast = route.size() > 2 && number + 2 == route.size();
  const bool isStraight = isLast && IsPathGoingBackwards(corners, expected, *start, *end);
  std::vector<vec3> leg = isStraight ? std::vector<vec3>{{start->x, from.y, start->z}, {end->x, to.y, end->z}}
                                     : MergeCorners(corners, from, to, _followLineCornerMergeThreshold);
  if (_roadCenteringStrength > 0)
    for (size_t k = 0; k < leg.size(); ++k) {
      const vec3 along = Unit(k + 1 < leg.size() ? leg[k + 1] - leg[k] : leg[k] - leg[k - 1]);
      const vec3 centred = CenterPointOnRoad(leg[k], along);
      leg[k] = {centred.x, leg[k].y, centred.z};
    }
  return leg;
}

// Adds a knot for each point of a leg except its end, where the next leg begins.
void WayPointTracker::AddKnots(BezierSpline& curve, const std::vector<vec3>& leg, std::optional<vec3> routeBefore,
                               vec3 lastKnot) const {
  if (leg.size() == 2) {
    const float length = glm::distance(leg[0], leg[1]);
    const vec3 out = Unit(leg[1] - leg[0]), in = routeBefore ? Unit(leg[0] - *routeBefore) : out;
    return curve.Add({leg[0], -in * length * _followLineSmoothness, out * length * _followLineSmoothness});
  }
  for (size_t k = 0; k + 1 < leg.size(); ++k) {
    const vec3 before = k > 0 ? leg[k - 1] : lastKnot, after = leg[k + 1], along = Unit(after - before);
    curve.Add({leg[k], -along * glm::distance(leg[k], before) * _followLineSmoothness,
               along * glm::distance(after, leg[k]) * _followLineSmoothness});
  }
}

bool WayPointTracker::IsPathGoingBackwards(const std::vector<vec3>& corners, vec3 expectedDirection, vec3 startPoint,
                                           vec3 endPoint) const {
  if (corners.size() < 2) return false;
  if (CalculatePathLength(corners) > glm::distance(startPoint, endPoint) * _loopDetectionPathLengthMultiplier)
    return true;
  constexpr float turnedRound = -0.5f;  // the cosine of 120 degrees
  return glm::dot(FlatUnit(Unit(corners[1] - corners[0])), FlatUnit(expectedDirection)) < turnedRound;
}

float WayPointTracker::CalculatePathLength(const std::vector<vec3>& corners) { return LengthOf(corners); }

vec3 WayPointTracker::CenterPointOnRoad(vec3 point, vec3 pathDirection) const {
  if (_roadCenteringStrength <= 0) return point;
  vec3 left = LeftOf(pathDirection);
  if (glm::dot(left, left) < 0.01f) left = {1, 0, 0};
  const float toRight = FindDistanceToNavMeshEdge(point, -left), toLeft = FindDistanceToNavMeshEdge(point, left);
  return OnMesh(point + left * (_roadCenteringStrength * (toLeft - toRight) * 0.5f), 5).value_or(point);
}

float WayPointTracker::FindDistanceToNavMeshEdge(vec3 origin, vec3 direction) const {
  static const uint32_t sidewalks = Layers::Mask({"Pedestrian"});
  for (float metres = 1; metres <= _roadCenteringSampleDistance; ++metres) {
    const auto mesh = OnMesh(origin + direction * metres, 0.6f);
    if (!mesh || Physics::Ray(*mesh + 5.f * upwards, downwards, 20, sidewalks)) return metres - 1;
  }
  return _roadCenteringSampleDistance;
}
