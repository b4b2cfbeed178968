// Places the traffic of a mission: most of it near the course, none in the player's way.
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"
#include "game/shared/core/ExtensionMethods.h"

namespace {

using LaneNodes = TrafficSystemPiece::Lane;

float SquareOf(float metres) { return metres * metres; }
float HorizontalDistSqr(vec3 a, vec3 b) { return SquareOf(a.x - b.x) + SquareOf(a.z - b.z); }

int RoundHalfToEven(float x) { return int(std::nearbyint(x)); }

// Squared distance to the nearest segment of the course, which isn't closed.
float MinDistSqrToCourseXZ(vec3 point, const std::vector<vec3>& course) {
  float nearest = std::numeric_limits<float>::max();
  for (size_t i = 0; i + 1 < course.size(); ++i) {
    const vec3 from = Flat(course[i]), to = Flat(course[i + 1]);
    nearest = std::min(nearest, HorizontalDistSqr(point, Lerp(from, to, FractionAlong(Flat(point), from, to))));
  }
  return nearest;
}

// The areas that are kept free of traffic when a mission begins.
struct ClearAreas {
  vec3 player, ahead;  // position and direction of the player's car
  float playerRadius;
  std::optional<vec3> goal;

  bool Holds(vec3 position) const {
    constexpr float corridorLength = 52, corridorHalfWidth = 11, goalRadius = 18;  // metres
    const auto within = [&](vec3 areaCentre, float radius) {
      return glm::dot(position - areaCentre, position - areaCentre) < SquareOf(radius);
    };
    const float along = glm::dot(ahead, position - player);
    const bool isInCorridor = along > 0 && along < corridorLength &&
                              HorizontalDistSqr(position, player) - SquareOf(along) < SquareOf(corridorHalfWidth);
    return isInCorridor || within(player, playerRadius) || (goal && within(*goal, goalRadius));
  }
};

// Adds a random node of the lane that is outside the clear areas, if it has one.
void TryAddOneNodeFromList(const LaneNodes& lane, const ClearAreas& clearAreas, LaneNodes& into) {
  if (lane.empty()) return;
  const size_t first = size_t(Random::Range(0, int(lane.size())));
  for (size_t i = 0; i < lane.size(); ++i) {
    const auto& node = lane[(first + i) % lane.size()];
    if (!node || clearAreas.Holds(node->transform->WorldPosition())) continue;
    into.push_back(node);
    return;
  }
}

void CollectValidPieceNodes(const TrafficSystemPiece& piece, const ClearAreas& clearAreas, LaneNodes& into) {
  for (const LaneNodes* lane : {&piece.m_primaryRightLaneNodes, &piece.m_primaryLeftLaneNodes,
                                &piece.m_secondaryRightLaneNodes, &piece.m_secondaryLeftLaneNodes})
    TryAddOneNodeFromList(*lane, clearAreas, into);
}

// Places cars `from` to `until` of the pool on nodes, but not too close to those in `placed`. Returns the index of the
// next unused car.
size_t TryPlaceVehiclesOnNodes(const std::vector<Ref<TrafficSystemVehicle>>& pool, size_t from, size_t until,
                               const LaneNodes& nodes, std::vector<vec3>& placed) {
  constexpr float minSpacing = 19;  // metres
  size_t next = from;
  for (const auto& node : nodes) {
    if (next >= until || next >= pool.size()) break;
    if (!node) continue;
    if (!pool[next]) {
      ++next;
      continue;
    }
    const vec3 position = node->transform->WorldPosition() - pool[next]->m_offsetPosVal;
    const auto tooNear = [&](vec3 spot) { return glm::dot(spot - position, spot - position) < SquareOf(minSpacing); };
    if (std::ranges::any_of(placed, tooNear)) continue;
    pool[next++]->PlaceOn(*node);
    placed.push_back(position);
  }
  return next;
}

}  // namespace

const std::vector<Ref<TrafficSystemPiece>>& TrafficAgentUpdateManager::RoadPieces() {
  if (_cachedRoadPieces.empty())
    for (TrafficSystemPiece* piece : FindAll<TrafficSystemPiece>()) _cachedRoadPieces.push_back(piece);
  return _cachedRoadPieces;
}

void TrafficAgentUpdateManager::SpawnTrafficForMission(SceneObject* car, const std::vector<Ref<SceneObject>>& waypoints,
                                                       std::optional<vec3> goal, float clearStartRadius,
                                                       float density) {
  constexpr float nearCourse = 58, nearPlayer = 420;  // metres
  static_assert(nearPlayer < minVehicleDistance, "cars farther away are switched off at once");
  constexpr float courseFraction = 0.72f;                  // of all cars, placed near the course
  constexpr float minDensity = 0.35f, maxDensity = 1.25f;  // fractions of the pool
  constexpr int paintSeed = 17;  // arbitrary; gives unpainted cars other colours than AddAgent()
  TrafficSystem* traffic = TrafficSystem::Instance();
  if (!traffic || !car) return;
  traffic->ResetTrafficVehicles();
  DeactivateAllAgents();
  if (traffic->m_spawnedVehicles.empty()) traffic->InstantiateTrafficVehicles();
  const auto& pool = traffic->m_spawnedVehicles;
  if (pool.empty()) return;
  for (size_t i = 0; i < pool.size(); ++i)
    if (pool[i]) ApplyVehiclePaintVariety(pool[i]->object, int(i) + paintSeed);
  if (RoadPieces().empty()) return;

  ClearAreas clearAreas{car->transform->WorldPosition(), car->transform->Forward(), clearStartRadius, goal};
  clearAreas.ahead.y = 0;
  if (glm::dot(clearAreas.ahead, clearAreas.ahead) > 0.001f) clearAreas.ahead = glm::normalize(clearAreas.ahead);
  std::vector<vec3> course;
  if (waypoints.size() > 1)
    for (const auto& waypoint : waypoints)
      if (waypoint) course.push_back(waypoint->transform->WorldPosition());

  LaneNodes alongCourse, elsewhere;
  for (const auto& piece : _cachedRoadPieces) {
    if (!piece) continue;
    const vec3 centre = piece->Centre();
    const bool near = !course.empty() && MinDistSqrToCourseXZ(centre, course) <= SquareOf(nearCourse);
    if (near || HorizontalDistSqr(centre, clearAreas.player) <= SquareOf(nearPlayer))
      CollectValidPieceNodes(*piece, clearAreas, near ? alongCourse : elsewhere);
  }
  StandardModule::ExtensionMethods::Shuffle(alongCourse);
  StandardModule::ExtensionMethods::Shuffle(elsewhere);

  const int poolSize = int(pool.size());
  const int usualCount =
      traffic->m_vehicleSpawnCountMax > 0 ? std::min(traffic->m_vehicleSpawnCountMax, poolSize) : poolSize;
  wantedCars =
      std::clamp(RoundHalfToEven(std::clamp(density, minDensity, maxDensity) * float(usualCount)), 1, poolSize);
  const int onCourse = course.empty() ? 0 : RoundHalfToEven(float(wantedCars) * courseFraction);
  std::vector<vec3> placed;
  size_t next = TryPlaceVehiclesOnNodes(pool, 0, size_t(onCourse), alongCourse, placed);
  next = TryPlaceVehiclesOnNodes(pool, next, size_t(wantedCars), elsewhere, placed);
  TryPlaceVehiclesOnNodes(pool, next, size_t(wantedCars), alongCourse, placed);  // if there was no room elsewhere

  for (CachedAgent& record : cachedAgents) record.SyncFromTransformImmediate();
  staggerIndex = 0;
  activeChanged = true;
  InitAllTrafficVehicles();  // from now on the cars check whether they are stuck
}
