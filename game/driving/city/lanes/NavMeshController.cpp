#include "game/driving/city/lanes/NavMeshController.h"

#include "engine/navigation/Navigation.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionDataManager.h"

REGISTER(NavMeshController)

namespace {

// The lands as tools/city names them on the mesh, in the order in which they open: GetAreaMask takes the first ones.
// Land that is missing here stays closed to all who ask here for a place or a way. The walls have to open with the same
// zones: ZoneWallsByZone in tools/city/main.cpp says when they stand, GameScene.cpp for the great one.
struct Land {
  const char* name;
  int zone;  // with which it opens
};
constexpr int ringZone = MissionDataManager::RingZone;
constexpr Land lands[]{{"Tier0", 0}, {"Tier1", 0}, {"Tier2", 1}, {"Tier4", ringZone}, {"Tier7", 4}};
constexpr float farthestSought = 1000;  // metres on x and z; the land that opens last goes on beyond
constexpr int mostTries = 20;
constexpr int sampleRange = 10;  // how often the search for the end of a way doubles its radius; once less for a target

float SquaredLength(vec3 v) { return glm::dot(v, v); }
bool SamePlace(vec3 a, vec3 b) { return SquaredLength(a - b) < 1e-10f; }

vec3 InUnitSphere() {
  for (;;)
    if (const vec3 p(Random::Range(-1.f, 1.f), Random::Range(-1.f, 1.f), Random::Range(-1.f, 1.f));
        SquaredLength(p) <= 1)
      return p;
}

vec3 OnUnitSphere() {
  for (;;)
    if (const vec3 p = InUnitSphere(); SquaredLength(p) > 1e-4f) return glm::normalize(p);
}

// The first place found while the circle around a point doubles, from one metre on.
std::optional<vec3> Snap(vec3 point, int doublings, uint32_t mask) {
  for (int i = 0; i <= doublings; ++i)
    if (const auto found = Navigation::Nearest(point, float(1 << i), mask)) return found;
  return {};
}

void AppendRoute(std::vector<vec3>& way, vec3 from, vec3 to, uint32_t mask) {
  std::vector<vec3> leg;
  Navigation::Route(from, to, leg, mask);
  way.insert(way.end(), leg.begin(), leg.end());
}

}  // namespace

// The mesh is enabled together with the city, after everything in it was created.
void NavMeshController::OnStart() {
  StrictSingleton::OnStart();
  corners = Navigation::Triangles();
  areas.clear();
  for (size_t i = 0; i + 2 < corners.size(); i += 3)
    areas.push_back(glm::length(glm::cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i])) / 2);
  totalArea = std::accumulate(areas.begin(), areas.end(), 0.f);
  Log("[NavMeshController] {} vertices", corners.size());
}

// The lands that the walls leave open: in free roam also those that an advertisement or the pass has opened.
// `maxAreaIndex` allows only that many of the first lands, but not before the ring is open; below 0: all.
int NavMeshController::GetAreaMask(int maxAreaIndex) const {
  const PlayerInfo* player = PlayerInfo::IsTutorialShown() ? PlayerInfo::Instance() : nullptr;
  size_t count = player ? std::size(lands) : 1;
  if (maxAreaIndex >= 0 && player && player->IsFreeRoamZoneAvailable(ringZone))
    count = std::min(count, size_t(maxAreaIndex));
  uint32_t mask = 0;
  for (const Land& land : std::span(lands).first(count))
    if (!player || player->IsFreeRoamZoneAvailable(land.zone)) mask |= Navigation::Area(land.name);
  return int(mask);
}

vec3 NavMeshController::RandomNavmeshLocation(vec3 center, float minDistance, float maxDistance,
                                              int maxAreaIndex) const {
  return RandomNavmeshLocationWithMask(center, minDistance, maxDistance, GetAreaMask(maxAreaIndex));
}

vec3 NavMeshController::RandomNavmeshLocationWithMask(vec3 center, float minDistance, float maxDistance,
                                                      int areaMask) const {
  vec3 middle = center;  // moved so that the whole circle lies within `farthestSought`
  for (const int axis : {0, 2}) {
    if (center[axis] - maxDistance < -farthestSought)
      middle[axis] += std::abs(center[axis] - maxDistance + farthestSought);
    else if (center[axis] + maxDistance > farthestSought)
      middle[axis] -= std::abs(center[axis] + maxDistance - farthestSought);
  }
  const float spread = std::abs(maxDistance - minDistance);
  vec3 best = middle;
  float farthest = 0;  // squared
  for (int i = 0; i < mostTries; ++i) {
    vec3 wish = middle + spread * InUnitSphere() + minDistance * OnUnitSphere();
    wish.y = glm::clamp(wish.y, 0.f, 200.f);
    const auto found = Navigation::Nearest(wish, spread, uint32_t(areaMask));
    if (!found) continue;
    const float away = SquaredLength(*found - center);
    if (away > minDistance * minDistance) {
      Log("Random point from {0}, min = {1}, max = {2}, dist = {3}, final pos = {4}, tries = {5}",
          ground::PlaceText(middle), minDistance, maxDistance, std::sqrt(away), ground::PlaceText(*found), i);
      return *found;
    }
    if (away > farthest) {
      farthest = away;
      best = *found;
    }
  }
  Log("Random point from {0}, min = {1}, max = {2}, dist = {3}, final pos = {4}, max_tried out",
      ground::PlaceText(middle), minDistance, maxDistance, std::sqrt(farthest), ground::PlaceText(best));
  return best;
}

std::vector<vec3> NavMeshController::GetCorners(vec3 source, vec3 target) const {
  const uint32_t mask = uint32_t(GetAreaMask(-1));
  const auto start = Snap(source, sampleRange, mask), end = Snap(target, sampleRange - 1, mask);
  if (!start || !end) return {};
  std::vector<vec3> way;
  if (!SamePlace(source, *start)) way.push_back(source);
  AppendRoute(way, *start, *end, mask);
  if (!SamePlace(target, *end)) way.push_back(target);
  return way;
}

std::vector<vec3> NavMeshController::GetCorners(vec3 source, vec3 target,
                                                const std::vector<Ref<SceneObject>>& waypoints,
                                                int currentWayPointIndex) const {
  const uint32_t mask = uint32_t(GetAreaMask(-1));
  const auto start = Snap(source, sampleRange, mask), end = Snap(target, sampleRange - 1, mask);
  if (!start || !end) return {};
  std::vector<vec3> way;
  if (!SamePlace(source, *start)) way.push_back(source);
  vec3 from = *start;
  for (size_t i = size_t(std::max(currentWayPointIndex, 0)); i < waypoints.size(); ++i) {
    if (!waypoints[i]) continue;
    const vec3 to = waypoints[i]->transform->WorldPosition();
    AppendRoute(way, from, to, mask);
    from = to;
  }
  if (!SamePlace(target, *end)) way.push_back(target);
  return way;
}

float NavMeshController::calculateDistance(vec3 source, vec3 target) const {
  return LengthOf(GetCorners(source, target));
}

bool NavMeshController::IsPointOnValidNavMesh(vec3 point) const {
  return Navigation::Nearest(point, 10, uint32_t(GetAreaMask(-1))).has_value();
}

float NavMeshController::GetTriangleArea(int triangle) const {
  return triangle >= 0 && size_t(triangle) < areas.size() ? areas[size_t(triangle)] : 0;
}

int NavMeshController::GetRandomTriangleOnNavMesh() const {
  float left = Random::Range(0.f, totalArea);
  for (size_t i = 0; i < areas.size(); ++i)
    if ((left -= areas[i]) <= 0) return int(i);
  return 0;
}

vec3 NavMeshController::GetRandomPointOnTriangle(int triangle) const {
  Log("{} {} {}", triangle, corners.size(), corners.size());  // indices and vertices: no two triangles share one
  if (triangle < 0 || size_t(triangle) >= areas.size()) return vec3(0);
  const vec3* p = &corners[size_t(triangle) * 3];
  const float u = Random::Value(), v = Random::Value();
  // Beyond the far side: mirrored back into the triangle.
  return u + v <= 1 ? p[0] + u * (p[1] - p[0]) + v * (p[2] - p[0])
                    : p[0] + (1 - u) * (p[1] - p[0]) + (1 - v) * (p[2] - p[0]);
}

vec3 NavMeshController::GetRandomPointOnNavMesh() const {
  return GetRandomPointOnTriangle(GetRandomTriangleOnNavMesh());
}

vec3 NavMeshController::GetConnectedPointOnNavMesh(vec3 start) const {
  std::vector<int> reached;
  float area = 0;
  std::vector<vec3> way;
  for (size_t i = 0; i < areas.size(); ++i)
    if (Navigation::Route(start, corners[i * 3], way) == RouteStatus::Complete) {
      reached.push_back(int(i));
      area += areas[i];
    }
  float left = Random::Range(0.f, area);
  for (const int triangle : reached)
    if ((left -= areas[size_t(triangle)]) <= 0) return GetRandomPointOnTriangle(triangle);
  return GetRandomPointOnTriangle(0);
}
