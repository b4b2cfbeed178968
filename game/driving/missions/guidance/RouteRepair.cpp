// The last check of the line: leads it around anything that it still runs into, and removes loops.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

// Builds a line through `points`, and leads it around obstacles.
struct RouteRepair {
  const std::vector<vec3>& points;
  const std::vector<vec3>& keyPoints;
  float lift;  // metres above the road
  std::vector<vec3> line{points.front()};

  static constexpr float searchRadius = 50;  // metres

  vec3 Goal() const { return points.back(); }
  void Add(vec3 position) { line.push_back(position + lift * upwards); }
  void AddCorner(vec3 corner, vec3 direction) {
    Add(WayPointTracker::SnapToRoad(WayPointTracker::CenterOnRoad(corner, Flat(direction))).value_or(corner));
  }

  // The ways around an obstacle. Each only adds to the line if it succeeds.
  bool AlongStreets(vec3 from, vec3 to) {
    constexpr float apart = 10;  // metres between two corners, at least
    const StreetRoute route = FindRoute(from, to, searchRadius);
    const size_t before = line.size();
    for (size_t k = 1; route.complete && k + 1 < route.corners.size(); ++k) {
      const vec3 corner = route.corners[k];
      if (glm::distance(corner, line.back()) < apart) continue;
      vec3 direction = Flat(Unit(corner - route.corners[k - 1]));
      if (glm::dot(direction, direction) < 0.01f) direction = Flat(Unit(route.corners[k + 1] - corner));
      AddCorner(corner, direction);
    }
    return line.size() > before;
  }

  bool ByDetour(vec3 from, vec3 to, vec3 hit) {
    const std::vector<vec3> detour = WayPointTracker::FindSimpleDetour(from, to, hit);
    for (const vec3& position : detour) Add(WayPointTracker::SnapToRoad(position).value_or(position));
    return !detour.empty();
  }

  // Passes the obstacle on one side, and returns to the line as far ahead as the way is clear. Returns the index of the
  // point with which the line continues, or 0 if there is no way.
  size_t ByOffset(vec3 from, size_t next, vec3 hit) {
    constexpr size_t farthestAhead = 19;  // points
    const vec3 along = Flat(Unit(points[next] - from)), side = LeftOf(along);
    for (const float back : {10.f, 20.f, 30.f, 5.f})
      for (const float aside : {20.f, -20.f, 30.f, -30.f, 40.f, -40.f, 50.f, -50.f}) {
        const auto position = WayPointTracker::SnapToRoad(hit - back * along + aside * side);
        if (!position || WayPointTracker::Blocked(from, *position)) continue;
        size_t rejoin = std::min(next + farthestAhead, points.size() - 1);
        while (rejoin >= next && WayPointTracker::Blocked(*position, points[rejoin])) --rejoin;
        if (rejoin < next) continue;
        Add(*position);
        return std::max(rejoin, next + 1);  // the next point itself is left out
      }
    return 0;
  }

  // Replaces the rest of the line with a route through the key points ahead.
  bool OverKeyPoints() {
    constexpr float minGain = 10;    // metres that a key point has to be nearer to the goal
    constexpr float minSpacing = 5;  // metres between two corners
    if (keyPoints.empty()) return false;
    const auto toGoal = [&](vec3 p) { return glm::distance(p, Goal()); };
    std::vector<vec3> ahead;
    for (const vec3& p : keyPoints)
      if (toGoal(p) < toGoal(line.back()) - minGain) ahead.push_back(p);
    std::stable_sort(ahead.begin(), ahead.end(), [&](vec3 a, vec3 b) { return toGoal(a) > toGoal(b); });

    vec3 from = line.back();
    const auto addRouteTo = [&](vec3 to, float radius) {
      const StreetRoute route = FindRoute(from, searchRadius, to, radius);
      if (!route.complete) return false;
      for (size_t k = 1; k < route.corners.size(); ++k)
        if (glm::distance(route.corners[k], line.back()) > minSpacing)
          AddCorner(route.corners[k], Unit(route.corners[k] - route.corners[k - 1]));
      from = to;
      return true;
    };
    bool reachedOne = ahead.empty();
    for (const vec3& p : ahead) reachedOne |= addRouteTo(p, searchRadius);
    if (!reachedOne) return false;
    addRouteTo(Goal(), 2 * searchRadius);
    return true;
  }

  // Tries the ways around an obstacle before the next point, the best one first. Returns the same as ByOffset().
  size_t PassObstacle(size_t next, vec3 hit) {
    const vec3 from = line.back(), to = points[next];
    if (AlongStreets(from, to) || ByDetour(from, to, hit)) return next + 1;
    if (const size_t rejoin = ByOffset(from, next, hit)) return rejoin;
    return OverKeyPoints() ? points.size() : 0;
  }
};

std::vector<vec3> WayPointTracker::ValidateFinalPathAgainstObstacles(const std::vector<vec3>& points,
                                                                     const std::vector<vec3>& keyPoints) const {
  constexpr int maxRepairs = 10;
  constexpr float atTheGoal = 50;  // metres; obstacles this close to the goal are ignored
  if (points.size() < 2) return points;
  RouteRepair repair{points, keyPoints, _followLineHeightAdjustment};
  int repairs = 0;
  for (size_t next = 1; next < points.size();) {
    vec3 hit, normal;
    const bool blocked = repairs < maxRepairs &&
                         CheckSegmentHitsObstacleWithInfo(repair.line.back(), points[next], hit, normal) &&
                         glm::distance(hit, points.back()) >= atTheGoal;
    const size_t resumeAt = blocked ? repair.PassObstacle(next, hit) : 0;
    if (resumeAt) {
      next = resumeAt;
      ++repairs;
    } else {
      repair.line.push_back(points[next++]);
    }
  }
  if (repair.line.back() != points.back()) repair.line.push_back(points.back());  // if a repair has replaced the goal
  return std::move(repair.line);
}

std::vector<vec3> WayPointTracker::RemoveSelfIntersections(const std::vector<vec3>& points) {
  if (points.size() < 4) return points;
  std::vector<vec3> line{points.front()};
  for (size_t i = 0; i + 1 < points.size();) {
    size_t loopEnd = i;  // the last segment that crosses this one, or this one if none does
    for (size_t j = points.size() - 2; j >= i + 2 && loopEnd == i; --j)
      if (SegmentsIntersect2D(points[i], points[i + 1], points[j], points[j + 1])) loopEnd = j;
    if (loopEnd > i) Log("[WayPointTracker] Removed self-intersection loop: skipped {} points", loopEnd - i);
    i = loopEnd + 1;
    line.push_back(points[i]);
  }
  return line;
}

bool WayPointTracker::SegmentsIntersect2D(vec3 a1, vec3 a2, vec3 b1, vec3 b2) {
  constexpr float fromEnds = 0.01f;  // fraction of the length; segments that only touch at their ends don't cross
  const vec3 a = a2 - a1, b = b2 - b1, apart = b1 - a1;
  const auto cross = [](vec3 p, vec3 q) { return p.x * q.z - p.z * q.x; };
  const float determinant = cross(a, b);
  if (std::abs(determinant) < 1e-4f) return false;
  const float alongA = cross(apart, b) / determinant, alongB = cross(apart, a) / determinant;
  return alongA > fromEnds && alongA < 1 - fromEnds && alongB > fromEnds && alongB < 1 - fromEnds;
}
