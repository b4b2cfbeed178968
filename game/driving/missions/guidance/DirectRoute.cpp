// The line to a goal without waypoints. It follows the lanes of the streets wherever that is possible. Otherwise a few
// key points are refined step by step, and a dense line is laid through them.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/lanes/LaneNetwork.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr float pointSpacing = 5;         // metres from one point of the line to the next
constexpr float streetSearchRadius = 30;  // metres from the ends of a leg to the streets that it may follow

// Moves a goal in a locked area to the nearest position in an open one.
vec3 WithinReach(vec3 goal) {
  constexpr float farther = 12;  // metres by which a locked area has to be nearer to the goal than an open one
  const auto openPosition = OnMesh(goal, Navigation::anyDistance),
             anyPosition = Navigation::Nearest(goal, Navigation::anyDistance);
  if (!openPosition || !anyPosition) return goal;
  const bool isLocked = glm::distance(goal, *openPosition) > glm::distance(goal, *anyPosition) + farther;
  return isLocked ? *openPosition : goal;
}

// Adds the corners of a route along the streets, except for those that a straight line can cut off or that lead back.
void AddStreetCorners(std::vector<vec3>& keyPoints, vec3 start, vec3 goal) {
  constexpr float searchRadius = 50, smallKink = 2, largeKink = 10;  // metres
  const std::vector<vec3> corners = FindRoute(keyPoints.back(), goal, searchRadius).corners;
  const vec3 overall = Unit(goal - start);
  vec3 previous = start;
  for (size_t k = 1; k + 1 < corners.size(); ++k) {
    const vec3 corner = corners[k], next = corners[k + 1];
    const vec3 in = Unit(corner - previous), out = Unit(next - corner);
    const float ahead = FlatDot(overall, in), aside = WayPointTracker::DistancePointToLine(corner, start, goal);
    const bool canCutOff = ahead > 0.5f && aside > smallKink && aside < largeKink &&
                           !WayPointTracker::Blocked(previous, next) && !WayPointTracker::Blocked(previous, corner);
    const bool leadsBack = ahead < -0.2f;
    const bool leadsAside = FlatDot(in, out) > 0.85f && ahead < 0.3f;  // on a straight stretch
    if (canCutOff || leadsBack || leadsAside) continue;
    const vec3 position = WayPointTracker::IsOnRoad(corner) ? corner : WayPointTracker::CenterOnRoad(corner, Flat(in));
    if (!WayPointTracker::IsOnRoad(position)) continue;
    keyPoints.push_back(position);
    previous = position;
  }
}

// Whether a straight line would come too close to houses, or cut off a bend in the street.
bool NeedsStreets(vec3 from, vec3 to) {
  constexpr float probeHalfWidth = 10, tooClose = 5;  // metres
  const vec3 along = Unit(to - from), aside = LeftOf(along) * probeHalfWidth;
  if (WayPointTracker::Blocked(from, to)) return true;
  vec3 hit, normal;
  for (int j = 1; j < 5; ++j) {
    const vec3 position = Lerp(from, to, float(j) / 5);
    if (WayPointTracker::Blocked(position, to)) return true;
    if (WayPointTracker::CheckSegmentHitsObstacleWithInfo(position - aside, position + aside, hit, normal) &&
        WayPointTracker::DistancePointToLine(hit, from, to) < tooClose)
      return true;
  }
  const StreetRoute route = FindRoute(from, to, streetSearchRadius);
  return route.corners.size() >= 3 && route.Length() > 1.2f * glm::distance(from, to);
}

}  // namespace

std::vector<vec3> WayPointTracker::GenerateDirectPathToGoal(vec3 startPos, vec3 goalPos) {
  const vec3 goal = WithinReach(goalPos);
  std::vector<vec3> line = LaneRoute(startPos, transform->Forward(), goal);
  if (!line.empty()) return line;
  // From a park or a beach, the line goes straight to the nearest street and then along its lanes.
  const auto street = IsOnRoad(startPos) ? std::nullopt : OnMesh(startPos, Navigation::anyDistance);
  const std::vector<vec3> onwards = street ? LaneRoute(*street, *street - startPos, goal) : std::vector<vec3>();
  if (onwards.empty()) return DetourAroundHouses(GenerateKeyPointPath(startPos, goal));
  line = DetourAroundHouses(InterpolateKeyPointsToFinalPath({startPos, *street}));
  line.insert(line.end(), onwards.begin(), onwards.end());
  return line;
}

std::vector<vec3> WayPointTracker::LaneRoute(vec3 startPos, vec3 heading, vec3 goalPos) const {
  // Only the goal has to be on a road: the car may be on the pavement.
  if (!NavMeshController::Available() || !IsOnRoad(goalPos)) return {};
  std::vector<vec3> line = LaneNetwork::OfCity().FindRoute(startPos, heading, goalPos, OpenAreas());
  for (vec3& point : line) point = Lifted(SnapToRoad(point).value_or(point));
  return line;
}

std::vector<vec3> WayPointTracker::GenerateKeyPointPath(vec3 startPos, vec3 goalPos) {
  std::vector<vec3> points = KeyPointsAhead(startPos, goalPos);
  if (IsDirectPathOnRoad(points.back(), goalPos) && !Blocked(points.back(), goalPos))
    points.push_back(goalPos);
  else
    points = KeyPointsAlongStreets(std::move(points), startPos, goalPos);
  return InterpolateKeyPointsToFinalPath(CleanupZigzagFirstKeyPoint(points));
}

// Straight ahead from the start, as long as that leads towards the goal.
std::vector<vec3> WayPointTracker::KeyPointsAhead(vec3 startPos, vec3 goalPos) const {
  constexpr float usualStep = 10, farthestAhead = 50;  // metres
  const vec3 forward = FlatUnit(transform->Forward()), start = SnapToRoad(startPos).value_or(startPos);
  const float step = _initialForwardSegmentLength > 0 ? _initialForwardSegmentLength : usualStep;
  const float ahead = std::min(0.8f * FlatLength(goalPos - start), farthestAhead);
  std::vector<vec3> points{start};
  for (float metres = step; metres < ahead; metres += step) {
    const vec3 position = points.back() + forward * step;
    if (FlatDot(forward, FlatUnit(goalPos - position)) < 0.7f) break;
    const vec3 centred = CenterOnRoad(position, forward);
    std::optional<vec3> found = SnapToRoad(centred);
    if (!found) found = OnMesh(centred, 2 * step);
    if (!found || !IsOnRoad(*found)) break;
    points.push_back(*found);
  }
  return points;
}

// Continues from these points to the goal. Each step improves the result of those before it.
std::vector<vec3> WayPointTracker::KeyPointsAlongStreets(std::vector<vec3> points, vec3 startPos, vec3 goalPos) const {
  AddStreetCorners(points, startPos, goalPos);
  points.push_back(goalPos);

  points = RemoveWeirdStartKeyPoints(points, goalPos);
  points = RemoveBacktracksFromPath(points);
  points = ValidatePathAgainstObstacles(points, 0);
  points = SimplifyKeyPointsLineOfSight(points);
  points = TruncateAtFirstClearLineToGoal(points);

  points = SubdivideLongSegmentsOnRoad(points);
  CenterKeyPointsOnRoad(points);
  points = ValidateAndFixKeyPointSegments(points);
  points = ValidateKeyPointPositions(points);
  points = RemoveLocalZigzags(points);
  return TruncateAtFirstClearLineToGoal(points);
}

std::vector<vec3> WayPointTracker::InterpolateKeyPointsToFinalPath(const std::vector<vec3>& keyPoints) {
  if (keyPoints.size() < 2) return keyPoints;
  std::vector<vec3> points;
  for (size_t i = 0; i + 1 < keyPoints.size(); ++i) {
    const vec3 from = keyPoints[i], to = keyPoints[i + 1], along = Unit(to - from);
    const bool byStreets = i == 0 && NeedsStreets(from, to);
    if (byStreets && AppendStreetRoute(from, to, points)) continue;
    const bool isStraightStart = i == 0 && !byStreets;  // other legs follow the middle of the road
    const int samples = WholeSteps(glm::distance(from, to) / pointSpacing, 5);
    points.push_back(Lifted(SnapToRoad(from).value_or(from)));
    for (int s = 1; s < samples; ++s) {
      const vec3 position = Lerp(from, to, float(s) / float(samples));
      points.push_back(Lifted(isStraightStart ? SnapToRoad(position).value_or(position) : Centred(position, along)));
    }
  }
  points.push_back(Lifted(SnapToRoad(keyPoints.back()).value_or(keyPoints.back())));
  return ValidateFinalPathAgainstObstacles(SmoothFinalPath(points, keyPoints), keyPoints);
}

bool WayPointTracker::AppendStreetRoute(vec3 from, vec3 to, std::vector<vec3>& points) const {
  const std::vector<vec3> corners = FindRoute(from, to, streetSearchRadius).corners;
  if (corners.size() < 3) return false;
  for (size_t k = 0; k + 1 < corners.size(); ++k)
    if (Blocked(corners[k], corners[k + 1])) return false;
  for (const vec3& corner : corners) points.push_back(Lifted(SnapToRoad(corner).value_or(corner)));
  return true;
}

// Moves a position to the middle of the road, at the height of the ground there.
vec3 WayPointTracker::Centred(vec3 position, vec3 direction) const {
  const vec3 middle = CenterOnRoad(position, direction);
  if (const auto road = SnapToRoad(middle)) return *road;
  const auto atHeight = [&](float height) { return vec3(middle.x, height, middle.z); };
  if (const auto road = SnapToRoad(position)) return atHeight(road->y);
  if (const auto mesh = OnMesh(middle, 50)) return atHeight(mesh->y);
  if (const Hit below = Physics::Ray(middle + 50.f * upwards, downwards, 200)) return atHeight(below.point.y);
  return position;
}

// Replaces stretches that still run through a house after the repairs with a route along the streets.
std::vector<vec3> WayPointTracker::DetourAroundHouses(const std::vector<vec3>& points) const {
  static const uint32_t houses = Layers::Mask({"Building"});
  const auto meetsHouse = [](vec3 from, vec3 to) {
    return bool(Physics::Ray(from + upwards, Unit(to - from), glm::distance(from, to), houses));
  };
  std::vector<vec3> line;
  for (size_t i = 0, next = 0; i < points.size(); i = next) {
    line.push_back(points[i]);
    next = i + 1;
    if (next == points.size() || !meetsHouse(points[i], points[next])) continue;
    // Yards are dead ends, so the new route starts at the last point on a street, and ends at the next one with a clear
    // way ahead.
    while (line.size() > 1 && !IsOnRoad(line.back())) line.pop_back();
    size_t rejoin = next;
    while (rejoin + 1 < points.size() && (!IsOnRoad(points[rejoin]) || meetsHouse(points[rejoin], points[rejoin + 1])))
      ++rejoin;
    const std::vector<vec3> corners = GetNavMeshRoute(line.back(), points[rejoin]);
    for (size_t k = 1; k < corners.size(); ++k) {
      const int pieces = WholeSteps(glm::distance(corners[k - 1], corners[k]) / pointSpacing, 1);
      for (int s = 1; s <= pieces; ++s) {
        const vec3 position = Lerp(corners[k - 1], corners[k], float(s) / float(pieces));
        line.push_back(Lifted(SnapToRoad(position).value_or(position)));
      }
    }
    if (!corners.empty()) next = rejoin;
  }
  return line;
}
