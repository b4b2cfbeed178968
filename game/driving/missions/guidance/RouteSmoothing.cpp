// Turns a dense list of points into the final line: straight where the road is clear, rounded at corners, evenly
// spaced, away from walls and on the ground. Key points stay where they are, unless the line turns sharply there.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr float groundAbove = 50;   // metres above a point, where the search for the ground begins
constexpr float groundReach = 100;  // metres that the search goes down from there

std::optional<float> RoadHeight(vec3 point) {
  Hit road;
  if (!WayPointTracker::RaycastToRoad(point + groundAbove * upwards, downwards, road, groundReach)) return {};
  return road.point.y;
}

// Rounds a position to a grid of 0.1 m.
std::pair<float, float> GridKey(vec3 p) { return {std::nearbyint(p.x * 10) / 10, std::nearbyint(p.z * 10) / 10}; }

}  // namespace

bool WayPointTracker::IsKeyPointForSmoothing(vec3 p) const { return _smoothingKeyPointSet.count(GridKey(p)); }

std::vector<vec3> WayPointTracker::SmoothFinalPath(std::vector<vec3> points, const std::vector<vec3>& keyPoints) {
  _smoothingKeyPointSet.clear();  // used by the steps below, through IsKeyPointForSmoothing()
  for (const vec3& p : keyPoints) _smoothingKeyPointSet.insert(GridKey(p));
  if (points.size() < 5) return points;
  points = WithoutClosePoints(points, 2);
  if (points.size() < 3) return points;
  points = StraightWhereClear(points);
  points = ChaikinSmoothPath(points, 0);  // no passes, because they would also move the key points
  points = PushPathAwayFromObstacles(points);
  points = RemoveTightZigzags(points);
  points = SmoothSharpCorners(points);
  const std::vector<vec3> even = EvenlyOnRoad(points);
  std::vector<vec3> line = even;
  for (size_t i = 1; i + 1 < even.size(); ++i) {
    if (IsKeyPointForSmoothing(even[i])) continue;
    const vec3 middle = (even[i - 1] + even[i] + even[i + 1]) / 3.f;
    line[i] = {middle.x, even[i].y, middle.z};
  }
  for (size_t i = 0; i + 1 < line.size(); ++i) line[i].y = GetGroundHeight(line[i]) + _followLineHeightAdjustment;
  return RemoveSelfIntersections(RemoveWeirdStartPoint(SmoothElevationChanges(line)));
}

// Leaves out points within `minSpacing` metres of the last one kept. Key points always stay.
std::vector<vec3> WayPointTracker::WithoutClosePoints(const std::vector<vec3>& points, float minSpacing) const {
  std::vector<vec3> kept{points.front()};
  for (size_t i = 1; i + 1 < points.size(); ++i)
    if (IsKeyPointForSmoothing(points[i]) || glm::distance(points[i], kept.back()) >= minSpacing)
      kept.push_back(points[i]);
  kept.push_back(points.back());
  return kept;
}

// Leaves out points for as long as the car can drive straight on without them. Key points are always kept.
std::vector<vec3> WayPointTracker::StraightWhereClear(const std::vector<vec3>& points) const {
  constexpr float farAside = 8;  // metres; points farther off the straight line are kept
  const auto cutsNothing = [&](size_t from, size_t to) {
    for (size_t k = from + 1; k < to; ++k)
      if (IsKeyPointForSmoothing(points[k]) || DistancePointToLine(points[k], points[from], points[to]) > farAside)
        return false;
    return !Blocked(points[from], points[to]) && IsDirectPathOnRoad(points[from], points[to]);
  };
  std::vector<vec3> straight{points.front()};
  for (size_t current = 0; current + 1 < points.size();) {
    size_t next = current + 1;
    while (next + 1 < points.size() && cutsNothing(current, next + 1)) ++next;
    straight.push_back(points[next]);
    current = next;
  }
  return straight;
}

std::vector<vec3> WayPointTracker::EvenlyOnRoad(const std::vector<vec3>& points) const {
  constexpr float spacing = 5, maxShift = 12;  // metres
  std::vector<vec3> even;
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const vec3 from = points[i], to = points[i + 1];
    const bool keyAtStart = IsKeyPointForSmoothing(from), hasKeysAtBothEnds = keyAtStart && IsKeyPointForSmoothing(to);
    const int steps = WholeSteps(glm::distance(from, to) / spacing, 2);
    for (int k = 0; k < steps; ++k) {
      vec3 position = Lerp(from, to, float(k) / float(steps));
      const bool isFixed = hasKeysAtBothEnds || (k == 0 && keyAtStart);
      if (!isFixed && !IsOnRoad(position))
        if (const vec3 centred = CenterOnRoad(position, Unit(to - from));
            IsOnRoad(centred) && DistancePointToLine(centred, from, to) <= maxShift)
          position = centred;
      even.push_back(position);
    }
  }
  if (!points.empty()) even.push_back(points.back());
  return even;
}

std::vector<vec3> WayPointTracker::ChaikinSmoothPath(std::vector<vec3> points, int passes) {
  if (points.size() <= 2) return points;
  for (int pass = 0; pass < passes; ++pass) {
    std::vector<vec3> rounded{points.front()};
    for (size_t i = 0; i + 1 < points.size(); ++i) {
      if (i > 0) rounded.push_back(Lerp(points[i], points[i + 1], 0.25f));
      if (i + 2 < points.size()) rounded.push_back(Lerp(points[i], points[i + 1], 0.75f));
    }
    rounded.push_back(points.back());
    points = std::move(rounded);
  }
  return points;
}

std::vector<vec3> WayPointTracker::PushPathAwayFromObstacles(std::vector<vec3> points) const {
  constexpr float reach = 8;      // metres that are searched to each side and ahead
  constexpr float tooClose = 3;   // metres; obstacles this close push a point away
  constexpr float strongest = 5;  // metres that a point is pushed, at most
  static const uint32_t layers = ~Layers::Mask({"Car", "Pedestrian", "TrafficSystem"});
  for (size_t i = 1; i + 1 < points.size(); ++i) {
    vec3& point = points[i];
    if (IsKeyPointForSmoothing(point)) continue;
    const vec3 along = Flat(Unit(points[i + 1] - points[i - 1])), side = LeftOf(along);
    float nearest = reach;
    vec3 push(0);
    const auto probe = [&](vec3 direction, std::optional<vec3> away) {  // without `away`: straight off the obstacle
      const Hit hit = Physics::Ray(point + 1.5f * upwards, direction, reach, layers);
      if (!hit || hit.distance >= nearest || hit.normal.y >= levelGround || IsParkedCar(hit.collider->object->name))
        return;
      nearest = hit.distance;
      push = away.value_or(FlatUnit(hit.normal));
    };
    probe(side, -side);
    probe(-side, side);
    probe(along, std::nullopt);
    if (nearest >= tooClose || glm::dot(push, push) <= 0.1f) continue;
    const float strength = strongest * (1 - std::min(1.f, nearest / tooClose));
    if (const auto mesh = OnMesh(point + strength * push, 10)) point = {mesh->x, point.y, mesh->z};
  }
  return points;
}

std::vector<vec3> WayPointTracker::RemoveTightZigzags(const std::vector<vec3>& points) const {
  return points.size() > 2 ? WithoutClosePoints(points, 10) : points;
}

std::vector<vec3> WayPointTracker::SmoothSharpCorners(const std::vector<vec3>& points) {
  constexpr float sharp = 20;  // degrees from which a corner is rounded
  constexpr float degreesPerStep = 15;
  constexpr float minRadius = 25;    // metres
  constexpr float extraRadius = 35;  // metres added in the sharpest corners
  constexpr float tooSmall = 5;      // metres; corners with less room aren't rounded
  if (points.size() <= 2) return points;
  std::vector<vec3> line{points.front()};
  for (size_t i = 1; i + 1 < points.size(); ++i) {
    const vec3 before = points[i - 1], corner = points[i], after = points[i + 1];
    const vec3 in = Flat(Unit(corner - before)), out = Flat(Unit(after - corner));
    const float turn = glm::degrees(std::acos(glm::clamp(glm::dot(in, out), -1.f, 1.f)));
    const float radius = std::min({minRadius + std::min(1.f, (turn - sharp) / 100) * extraRadius,
                                   0.7f * glm::distance(before, corner), 0.7f * glm::distance(corner, after)});
    if (turn <= sharp || radius <= tooSmall) {
      line.push_back(corner);
      continue;
    }
    const vec3 from = corner - radius * in, to = corner + radius * out;
    const int steps = WholeSteps(turn / degreesPerStep, 3);
    for (int k = 0; k <= steps; ++k) {
      const float t = float(k) / float(steps);
      const vec3 position = Lerp(Lerp(from, corner, t), Lerp(corner, to, t), t);
      line.push_back({position.x, corner.y, position.z});
    }
  }
  line.push_back(points.back());
  return line;
}

float WayPointTracker::GetGroundHeight(vec3 point) {
  if (const auto road = RoadHeight(point)) return *road;
  if (const Hit below = Physics::Ray(point + groundAbove * upwards, downwards, groundReach)) return below.point.y;
  const auto mesh = OnMesh(point, 10);
  return mesh ? mesh->y : point.y;
}

// Adds points where a straight stretch would run through a bump or over a dip.
std::vector<vec3> WayPointTracker::SmoothElevationChanges(const std::vector<vec3>& points) const {
  constexpr float shortest = 2, longest = 30;  // metres; other stretches are left as they are
  constexpr float small = 0.3f;                // metres; lower bumps are ignored
  constexpr float large = 0.8f;                // metres; higher bumps get up to three points
  if (points.size() < 2) return points;
  std::vector<vec3> line{points.front()};
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const vec3 from = points[i], to = points[i + 1];
    const auto bump = [&](float fraction) {  // height of the ground above the stretch
      const vec3 position = Lerp(from, to, fraction);
      const auto road = RoadHeight(position);
      return road ? *road + _followLineHeightAdjustment - position.y : 0;
    };
    const auto add = [&](float fraction, float height) {
      if (std::abs(height) > small) line.push_back(Lerp(from, to, fraction) + height * upwards);
    };
    if (const float length = glm::distance(from, to); length > shortest && length < longest) {
      const float middle = bump(0.5f);
      if (std::abs(middle) > large) add(0.25f, bump(0.25f));
      add(0.5f, middle);
      if (std::abs(middle) > large) add(0.75f, bump(0.75f));
    }
    line.push_back(to);
  }
  return line;
}

// Removes a detour at the start. The line then runs straight to its first key point, or to the first point that is
// clearly on the way to the goal.
std::vector<vec3> WayPointTracker::RemoveWeirdStartPoint(const std::vector<vec3>& points) const {
  constexpr size_t examined = 80;  // points from the start that are checked
  constexpr size_t fewest = 4;     // points that a detour has, at least
  constexpr float around = 30;     // metres from the start; closer points can't end a detour
  constexpr float beyond = 50;     // metres from which points other than key points can end it
  constexpr float farAside = 5;    // metres off the straight line that make it a detour
  if (points.size() < 10) return points;
  const vec3 start = points.front(), toGoal = Flat(Unit(points.back() - start));
  for (size_t k = 1; k < std::min(points.size(), examined); ++k) {
    const float distance = glm::distance(points[k], start);
    if (distance < around) continue;
    const bool leadsThere = distance > beyond && glm::dot(Flat(Unit(points[k] - start)), toGoal) > 0.5f;
    if (!IsKeyPointForSmoothing(points[k]) && !leadsThere) continue;
    if (k < fewest) return points;
    float aside = 0;
    for (size_t i = 1; i < k; ++i) aside = std::max(aside, DistancePointToLine(points[i], start, points[k]));
    if (aside <= farAside) return points;
    std::vector<vec3> line{start};
    line.insert(line.end(), points.begin() + std::ptrdiff_t(k), points.end());
    return line;
  }
  return points;
}
