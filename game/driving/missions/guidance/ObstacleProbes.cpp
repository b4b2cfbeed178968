// Finds obstacles on the line, and detours around them.
#include "engine/base/Format.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/missions/guidance/WayPointTracker.h"

using namespace ground;

namespace {

constexpr int maxColliders = 64;  // colliders around one position

bool IsRoad(const Collider& thing) { return thing.object->tag == "Road"; }

// Whether something right on the line is an obstacle. Slim and low things are not. Sizes are in metres.
bool IsObstacle(const Collider& thing) {
  const vec3 size = thing.GetBounds().Size();
  const bool small = std::max(size.x, size.z) < 4 && std::min(size.x, size.z) < 2;
  const std::string& name = thing.object->name;
  return !IsRoad(thing) && !small && size.y >= 3 && !IsRoadsideObject(name) && !ContainsAny(name, {"Sign"});
}

// Whether something hit by the wide sweep along the line is an obstacle. The sweep also hits the ground.
bool IsObstacleForSweep(const Hit& hit) {
  if (hit.normal.y > levelGround || IsRoad(*hit.collider)) return false;
  const std::string& name = hit.collider->object->name;
  if (IsRoadsideObject(name)) return false;
  if (ContainsAny(LowerCase(name), {"road", "asphalt", "pavement", "sidewalk", "crossing"})) return false;
  return !IsSlim(hit.collider->GetBounds().Size());
}

// Collects the corners of a detour that are on the road, or can be moved there.
class CornersOnRoad {
 public:
  CornersOnRoad(std::vector<vec3>& line, vec3 start) : line(line), last(start) {}

  void Add(vec3 corner, vec3 direction) {
    if (!WayPointTracker::IsOnRoad(corner)) corner = WayPointTracker::CenterOnRoad(corner, direction);
    if (!WayPointTracker::IsOnRoad(corner)) return;
    line.push_back(corner);
    last = corner;
  }
  vec3 Last() const { return last; }

 private:
  std::vector<vec3>& line;
  vec3 last;
};

// Continues from the end of a detour to the goal, without corners that lead back or make an unnecessary kink.
void ContinueToGoal(std::vector<vec3>& line, vec3 goal) {
  constexpr float searchRadius = 20, smallKink = 2, largeKink = 15;  // metres
  const vec3 from = line.back();
  const std::vector<vec3> corners = FindRoute(from, goal, searchRadius).corners;
  const vec3 overall = Unit(goal - from);
  CornersOnRoad way(line, from);
  for (size_t k = 1; k + 1 < corners.size(); ++k) {
    const vec3 direction = Unit(corners[k] - way.Last());
    const float ahead = FlatDot(overall, direction);
    if (ahead < -0.2f) continue;
    const float aside = WayPointTracker::DistancePointToLine(corners[k], from, goal);
    const bool canCutOff =
        ahead > 0.4f && aside > smallKink && aside < largeKink && !WayPointTracker::Blocked(way.Last(), corners[k + 1]);
    if (!canCutOff) way.Add(corners[k], Flat(direction));
  }
  line.push_back(goal);
}

}  // namespace

bool WayPointTracker::CheckSegmentHitsObstacleWithInfo(vec3 start, vec3 end, vec3& hitPoint, vec3& hitNormal, bool) {
  constexpr float sweepRadius = 6, probeRadius = 2;  // metres
  hitPoint = vec3(0);
  hitNormal = {0, 0, 1};
  const float length = FlatLength(end - start);
  if (length < 1) return false;

  Collider* found[maxColliders];
  const int samples = WholeSteps(length / 5, 2);
  for (int i = 0; i <= samples; ++i) {
    const vec3 position = Lerp(start, end, float(i) / float(samples)) + 1.5f * upwards;
    const int count = Physics::OverlapSphere(position, probeRadius, found, SolidLayers());
    for (int k = 0; k < count; ++k) {
      if (!IsObstacle(*found[k])) continue;
      hitPoint = position;
      hitNormal = Flat(Unit(position - found[k]->GetBounds().Centre()));
      return true;
    }
  }

  if (length <= sweepRadius) return false;
  for (const float height : {1.f, 2.5f}) {
    const Hit hit = Physics::Sphere(start + height * upwards, sweepRadius, FlatUnit(end - start), length - sweepRadius,
                                    SolidLayers());
    if (!hit || !IsObstacleForSweep(hit)) continue;
    hitPoint = hit.point;
    hitNormal = hit.normal;
    return true;
  }
  return false;
}

bool WayPointTracker::Blocked(vec3 start, vec3 end) {
  vec3 point, normal;
  return CheckSegmentHitsObstacleWithInfo(start, end, point, normal);
}

float WayPointTracker::DistancePointToLine(vec3 point, vec3 lineStart, vec3 lineEnd) {
  const float fraction = FractionAlong(Flat(point), Flat(lineStart), Flat(lineEnd));
  return FlatLength(point - Lerp(lineStart, lineEnd, fraction));
}

WayPointTracker::ClearOffset WayPointTracker::FindClearOffsetPreferRoad(vec3 start, vec3 end, vec3 hitPoint,
                                                                        vec3 direction, float stepSize,
                                                                        float maxOffset) {
  ClearOffset offRoad;
  for (float offset = stepSize; offset <= maxOffset; offset += stepSize) {
    const auto mesh = OnMesh(hitPoint + direction * offset, 5);
    if (!mesh) continue;
    const vec3 position(mesh->x, hitPoint.y, mesh->z);
    if (Blocked(start, position) || Blocked(position, end)) continue;
    if (IsOnRoad(position)) return {offset, true};
    if (offRoad.offset < 0) offRoad.offset = offset;
  }
  return offRoad;
}

vec3 WayPointTracker::SnapDetourPointToNavMesh(vec3 point, vec3 direction, float referenceY) {
  if (const vec3 centred = CenterOnRoad(point, direction); IsOnRoad(centred)) return centred;
  const auto mesh = OnMesh(point, 10);
  return mesh ? vec3(mesh->x, referenceY, mesh->z) : point;
}

std::vector<vec3> WayPointTracker::FindSimpleDetour(vec3 start, vec3 end, vec3 hitPoint) {
  constexpr float step = 2, farthest = 50;  // metres to the side that are searched
  constexpr float beyond = 12;              // metres farther out than the first clear position
  constexpr float maxSwing = 60;            // metres that the line may swing out
  // The line starts to swing out between these distances before the obstacle, in metres.
  constexpr float minApproach = 25, maxApproach = 60;
  const vec3 ahead = FlatUnit(end - start), side = LeftOf(ahead);
  const ClearOffset left = FindClearOffsetPreferRoad(start, end, hitPoint, side, step, farthest),
                    right = FindClearOffsetPreferRoad(start, end, hitPoint, -side, step, farthest);
  if (left.offset < 0 && right.offset < 0) return {};

  // If only one side is on the road, choose that one, otherwise the nearer one.
  bool toLeft = left.onRoad;
  if (left.onRoad == right.onRoad) toLeft = left.offset > 0 && (right.offset < 0 || left.offset <= right.offset);
  const vec3 chosen = toLeft ? side : -side;
  const float offset = (toLeft ? left : right).offset + beyond;
  if (offset > maxSwing) {
    Log("[WayPointTracker] Skipping detour - offset {:.1f}m exceeds max {}m", offset, maxSwing);
    return {};
  }

  const float approach =
      std::max(std::min({4 * offset, 0.85f * FlatLength(hitPoint - start), maxApproach}), minApproach);
  Log("[WayPointTracker] Smooth detour: approach → apex, offset {:.1f}m, approach {:.0f}m", offset, approach);
  return {SnapDetourPointToNavMesh(hitPoint - ahead * approach + chosen * (0.3f * offset), ahead, hitPoint.y),
          SnapDetourPointToNavMesh(hitPoint + chosen * offset, ahead, hitPoint.y)};
}

std::vector<vec3> WayPointTracker::ValidatePathAgainstObstacles(const std::vector<vec3>& points,
                                                                int skipFirstNSegments) {
  constexpr size_t maxDetours = 8;
  constexpr float sameObstacle = 15, searchRadius = 20;  // metres
  if (points.size() < 2) return points;
  std::vector<vec3> line{points.front()}, handled;
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const vec3 from = points[i], to = points[i + 1];
    vec3 hit, normal;
    const bool blocked = int(i) >= skipFirstNSegments && CheckSegmentHitsObstacleWithInfo(from, to, hit, normal);
    const bool known = std::any_of(handled.begin(), handled.end(),
                                   [&](vec3 other) { return glm::distance(other, hit) <= sameObstacle; });
    if (!blocked || known || handled.size() >= maxDetours) {
      line.push_back(to);
      continue;
    }
    Log("[WayPointTracker] Obstacle hit at {}, finding detour", PositionText(hit));
    if (const std::vector<vec3> detour = FindSimpleDetour(from, to, hit); !detour.empty()) {
      line.insert(line.end(), detour.begin(), detour.end());
      ContinueToGoal(line, points.back());
      return line;
    }

    Log("[WayPointTracker] Simple detour failed, trying NavMesh pathfinding from {} to {}", PositionText(from),
        PositionText(to));
    const std::vector<vec3> corners = FindRoute(from, to, searchRadius).corners;
    if (corners.size() < 3) {
      Log("[WayPointTracker] NavMesh fallback also failed, proceeding through obstacle");
      line.push_back(to);
      continue;
    }
    Log("[WayPointTracker] NavMesh fallback found {} corners", corners.size());
    CornersOnRoad way(line, from);
    for (size_t k = 1; k < corners.size(); ++k) way.Add(corners[k], Unit(corners[k] - way.Last()));
    handled.push_back(hit);
  }
  return line;
}
