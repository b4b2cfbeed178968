#include "game/driving/city/lanes/NavMeshController.h"

#include "engine/navigation/Navigation.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionDataManager.h"

REGISTER(NavMeshController)

namespace {

// The areas of the mesh, by the names that tools/city gives them, in the order in which they open: GetAreaMask() takes
// the first ones, and leaves out areas that aren't listed. The walls must open with the same zones: see ZoneWallsByZone
// in tools/city/main.cpp, and GameScene.cpp for the great wall.
struct MeshArea {
  const char* name;
  int zone;  // the area opens with this zone
};
constexpr int ringZone = MissionDataManager::RingZone;
constexpr MeshArea meshAreas[]{{"Tier0", 0}, {"Tier1", 0}, {"Tier2", 1}, {"Tier4", ringZone}, {"Tier7", 4}};
constexpr float searchLimit = 1000;  // metres on x and z; the last area to open extends beyond that
constexpr int maxTries = 20;
// How often the search for the start of a route doubles its radius: up to 1024 metres. For the target it is once less.
constexpr int sampleRange = 10;

float SquaredLength(vec3 v) { return glm::dot(v, v); }
bool SamePosition(vec3 a, vec3 b) { return SquaredLength(a - b) < 1e-10f; }

vec3 RandomInUnitSphere() {
  for (;;)
    if (const vec3 p(Random::Range(-1.f, 1.f), Random::Range(-1.f, 1.f), Random::Range(-1.f, 1.f));
        SquaredLength(p) <= 1)
      return p;
}

vec3 RandomOnUnitSphere() {
  for (;;)
    if (const vec3 p = RandomInUnitSphere(); SquaredLength(p) > 1e-4f) return glm::normalize(p);
}

// Returns the first position found while the search radius doubles, starting with one metre.
std::optional<vec3> Snap(vec3 point, int doublings, uint32_t mask) {
  for (int i = 0; i <= doublings; ++i)
    if (const auto found = Navigation::Nearest(point, float(1 << i), mask)) return found;
  return {};
}

void AppendRoute(std::vector<vec3>& route, vec3 from, vec3 to, uint32_t mask) {
  std::vector<vec3> leg;
  Navigation::Route(from, to, leg, mask);
  route.insert(route.end(), leg.begin(), leg.end());
}

}  // namespace

// In OnStart(), because the mesh is only enabled with the city, after everything in it has been created.
void NavMeshController::OnStart() {
  StrictSingleton::OnStart();
  triangleCorners = Navigation::Triangles();
  triangleAreas.clear();
  for (size_t i = 0; i + 2 < triangleCorners.size(); i += 3)
    triangleAreas.push_back(glm::length(glm::cross(triangleCorners[i + 1] - triangleCorners[i],
                                                   triangleCorners[i + 2] - triangleCorners[i])) /
                            2);
  totalArea = std::accumulate(triangleAreas.begin(), triangleAreas.end(), 0.f);
  Log("[NavMeshController] {} vertices", triangleCorners.size());
}

// In free roaming, zones that were opened by an ad or the season pass count, too.
int NavMeshController::GetAreaMask(int maxAreaIndex) const {
  const PlayerInfo* player = PlayerInfo::IsTutorialShown() ? PlayerInfo::Instance() : nullptr;
  size_t count = player ? std::size(meshAreas) : 1;  // only the first one until the tutorial is completed
  if (maxAreaIndex >= 0 && player && player->IsFreeRoamZoneAvailable(ringZone))
    count = std::min(count, size_t(maxAreaIndex));
  uint32_t mask = 0;
  for (const MeshArea& area : std::span(meshAreas).first(count))
    if (!player || player->IsFreeRoamZoneAvailable(area.zone)) mask |= Navigation::Area(area.name);
  return int(mask);
}

vec3 NavMeshController::RandomNavmeshLocation(vec3 center, float minDistance, float maxDistance,
                                              int maxAreaIndex) const {
  return RandomNavmeshLocationWithMask(center, minDistance, maxDistance, GetAreaMask(maxAreaIndex));
}

vec3 NavMeshController::RandomNavmeshLocationWithMask(vec3 center, float minDistance, float maxDistance,
                                                      int areaMask) const {
  vec3 middle = center;  // moved so that the whole circle lies within `searchLimit`
  for (const int axis : {0, 2}) {
    if (center[axis] - maxDistance < -searchLimit)
      middle[axis] += std::abs(center[axis] - maxDistance + searchLimit);
    else if (center[axis] + maxDistance > searchLimit)
      middle[axis] -= std::abs(center[axis] + maxDistance - searchLimit);
  }
  const float spread = std::abs(maxDistance - minDistance);
  vec3 best = middle;
  float farthest = 0;  // squared
  for (int i = 0; i < maxTries; ++i) {
    vec3 candidate = middle + spread * RandomInUnitSphere() + minDistance * RandomOnUnitSphere();
    candidate.y = glm::clamp(candidate.y, 0.f, 200.f);
    const auto found = Navigation::Nearest(candidate, spread, uint32_t(areaMask));
    if (!found) continue;
    const float distanceSqr = SquaredLength(*found - center);
    if (distanceSqr > minDistance * minDistance) {
      Log("Random point from {0}, min = {1}, max = {2}, dist = {3}, final pos = {4}, tries = {5}",
          ground::PositionText(middle), minDistance, maxDistance, std::sqrt(distanceSqr), ground::PositionText(*found),
          i);
      return *found;
    }
    if (distanceSqr > farthest) {
      farthest = distanceSqr;
      best = *found;
    }
  }
  Log("Random point from {0}, min = {1}, max = {2}, dist = {3}, final pos = {4}, max_tried out",
      ground::PositionText(middle), minDistance, maxDistance, std::sqrt(farthest), ground::PositionText(best));
  return best;
}

std::vector<vec3> NavMeshController::GetCorners(vec3 source, vec3 target) const {
  const uint32_t mask = uint32_t(GetAreaMask(allAreas));
  const auto start = Snap(source, sampleRange, mask), end = Snap(target, sampleRange - 1, mask);
  if (!start || !end) return {};
  std::vector<vec3> route;
  if (!SamePosition(source, *start)) route.push_back(source);
  AppendRoute(route, *start, *end, mask);
  if (!SamePosition(target, *end)) route.push_back(target);
  return route;
}

std::vector<vec3> NavMeshController::GetCorners(vec3 source, vec3 target,
                                                const std::vector<Ref<SceneObject>>& waypoints,
                                                int currentWayPointIndex) const {
  const uint32_t mask = uint32_t(GetAreaMask(allAreas));
  const auto start = Snap(source, sampleRange, mask), end = Snap(target, sampleRange - 1, mask);
  if (!start || !end) return {};
  std::vector<vec3> route;
  if (!SamePosition(source, *start)) route.push_back(source);
  vec3 from = *start;
  for (size_t i = size_t(std::max(currentWayPointIndex, 0)); i < waypoints.size(); ++i) {
    if (!waypoints[i]) continue;
    const vec3 to = waypoints[i]->transform->WorldPosition();
    AppendRoute(route, from, to, mask);
    from = to;
  }
  if (!SamePosition(target, *end)) route.push_back(target);
  return route;
}

float NavMeshController::calculateDistance(vec3 source, vec3 target) const {
  return LengthOf(GetCorners(source, target));
}

bool NavMeshController::IsPointOnValidNavMesh(vec3 point) const {
  return Navigation::Nearest(point, 10, uint32_t(GetAreaMask(allAreas))).has_value();
}

float NavMeshController::GetTriangleArea(int triangle) const {
  return triangle >= 0 && size_t(triangle) < triangleAreas.size() ? triangleAreas[triangle] : 0;
}

int NavMeshController::GetRandomTriangleOnNavMesh() const {
  float remaining = Random::Range(0.f, totalArea);
  for (size_t i = 0; i < triangleAreas.size(); ++i) {
    remaining -= triangleAreas[i];
    if (remaining <= 0) return int(i);
  }
  return 0;
}

vec3 NavMeshController::GetRandomPointOnTriangle(int triangle) const {
  // Logs how many indices and vertices there are: equally many, because triangles share no vertices.
  Log("{} {} {}", triangle, triangleCorners.size(), triangleCorners.size());
  if (triangle < 0 || size_t(triangle) >= triangleAreas.size()) return vec3(0);
  const vec3* p = &triangleCorners[size_t(triangle) * 3];
  const float u = Random::Value(), v = Random::Value();
  // A point beyond the third side is mirrored back into the triangle.
  return u + v <= 1 ? p[0] + u * (p[1] - p[0]) + v * (p[2] - p[0])
                    : p[0] + (1 - u) * (p[1] - p[0]) + (1 - v) * (p[2] - p[0]);
}

vec3 NavMeshController::GetRandomPointOnNavMesh() const {
  return GetRandomPointOnTriangle(GetRandomTriangleOnNavMesh());
}

vec3 NavMeshController::GetConnectedPointOnNavMesh(vec3 start) const {
  std::vector<int> reached;
  float area = 0;
  std::vector<vec3> route;
  for (size_t i = 0; i < triangleAreas.size(); ++i)
    if (Navigation::Route(start, triangleCorners[i * 3], route) == RouteStatus::Complete) {
      reached.push_back(int(i));
      area += triangleAreas[i];
    }
  float remaining = Random::Range(0.f, area);
  for (const int triangle : reached) {
    remaining -= triangleAreas[triangle];
    if (remaining <= 0) return GetRandomPointOnTriangle(triangle);
  }
  return GetRandomPointOnTriangle(0);
}
