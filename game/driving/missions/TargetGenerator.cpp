#include "game/driving/missions/TargetGenerator.h"

#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/vehicles/ParkedCars.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TargetGenerator)

namespace {

constexpr float tutorialDistance = 100;  // metres ahead of the car, during the tutorial

const SceneObject* AnyOf(const std::vector<Ref<SceneObject>>& prefabs) {
  return prefabs.empty() ? nullptr : Random::OneOf(prefabs).Get();
}

// Whether a wall is in the way. Routes may cross one, since an open street ends at the next junction behind it.
bool WallOnTheWay(const std::vector<vec3>& way) {
  constexpr vec3 probeHeight(0, 1, 0);
  const uint32_t walls = Layers::Mask({"TrafficPassableWall"});
  for (size_t i = 1; i < way.size(); ++i)
    if (const vec3 leg = way[i] - way[i - 1]; glm::length(leg) > 0.01f)
      if (Physics::Ray(way[i - 1] + probeHeight, glm::normalize(leg), glm::length(leg), walls)) return true;
  return false;
}

// The offset from a position on the road to the nearest pavement, where the navigation mesh ends; 0 if none is near.
vec3 TowardsPavement(vec3 position) {
  constexpr int directions = 16;
  constexpr float farthest = 11;   // metres
  constexpr float beyondMesh = 1;  // metres from the mesh to the kerb; see `kerbMargin` in tools/city/Navigation.cpp
  constexpr float intoPavement = 1.2f;  // metres
  for (float metres = 0.5f; metres < farthest; metres += 0.5f)
    for (int i = 0; i < directions; ++i) {
      const float angle = 2 * pi * float(i) / directions;
      const vec3 way(std::cos(angle), 0, std::sin(angle));
      if (!Navigation::Nearest(position + way * metres, 0.2f)) return way * (metres + beyondMesh + intoPavement);
    }
  return vec3(0);
}

constexpr float passengerDistance = 4.6f;  // metres from the middle of the ring

// How far a ring moves towards the pavement, so that a passenger who stands there is just inside it.
vec3 ShiftToPavement(vec3 toPavement) {
  const float length = glm::length(toPavement);
  return length > passengerDistance ? toPavement * (1 - passengerDistance / length) : vec3(0);
}

// Passengers wait on the pavement, and the car stops next to them.
void MoveToPavement(Pickup& pickup) {
  constexpr float kerb = 0.15f;  // metres, as in content/city/streets.json
  const vec3 position = pickup.transform->WorldPosition();
  const vec3 toPavement = TowardsPavement(position), shift = ShiftToPavement(toPavement);
  if (!pickup.person || toPavement == vec3(0)) return;
  const vec3 toPerson = toPavement - shift;  // from the middle of the ring
  pickup.transform->SetWorldPosition(position + shift);
  pickup.person->transform->SetPosition(toPerson + vec3(0, kerb, 0));
  pickup.person->transform->SetRotation(LookRotation(-toPerson));
}

// Whether other cars may be in the way of a ring: parked at the kerb, or waiting at a red light.
bool CarsStandAt(vec3 ring) {
  constexpr float clear = 8;   // metres to the middle of a parked car
  constexpr float queue = 28;  // metres before the stop line, where cars wait
  constexpr float beyond = 5;  // metres behind the stop line
  constexpr float aside = 6;   // metres beside the lanes
  const ParkedCars* parked = Find<ParkedCars>();
  const auto isNear = [ring](const ParkedCar& car) { return glm::distance(car.position, ring) < clear; };
  if (parked && std::ranges::any_of(parked->cars, isNear)) return true;
  return std::ranges::any_of(FindAll<TrafficSystemTrafficLight>(), [ring](const TrafficSystemTrafficLight* light) {
    const BoxCollider* lanes = light->Get<BoxCollider>();
    const float metresToLine = light->DistanceToLine(ring);
    if (!lanes || metresToLine < -beyond || metresToLine > queue) return false;
    const float side = glm::dot(ring - light->transform->WorldPosition(), light->transform->Right());
    return std::abs(side - lanes->centre.x) < lanes->size.x / 2 + aside;
  });
}

}  // namespace

SceneObject* TargetGenerator::source() const {
  const VKX_CarControllerV3* car = CurrentCar();
  return car ? car->object : nullptr;
}

vec3 TargetGenerator::GetRandomPointOffMesh(vec3 center, float minDist, float maxDist, int maxAreaIndex) const {
  if (!NavMeshController::Available()) return center;
  return NavMeshController::Instance()->RandomNavmeshLocation(center, minDist, maxDist, maxAreaIndex);
}

// A position that the player can drive to. Near the edge of the city, many random ones are far beyond `maxDist`.
vec3 TargetGenerator::ReachablePoint(vec3 center, float minDist, float maxDist, int maxAreaIndex) const {
  constexpr int tries = 60;               // few are needed, except where most streets are closed
  const float farthest = 1.3f * maxDist;  // by road, which is longer than a straight line
  vec3 best = GetRandomPointOffMesh(center, minDist, maxDist, maxAreaIndex);
  if (!NavMeshController::Available()) return best;
  const auto metresTo = [&](vec3 position) {
    const std::vector<vec3> way = NavMeshController::Instance()->GetCorners(center, position);
    if (WallOnTheWay(way)) return INFINITY;
    const bool taken = CarsStandAt(position) || CarsStandAt(position + ShiftToPavement(TowardsPavement(position)));
    return LengthOf(way) + (taken ? farthest : 0);  // a taken position counts as too far away
  };
  float shortest = metresTo(best);
  for (int i = 1; i < tries && shortest > farthest; ++i) {
    const vec3 position = GetRandomPointOffMesh(center, minDist, maxDist, maxAreaIndex);
    const float metres = metresTo(position);
    if (metres >= shortest) continue;
    shortest = metres;
    best = position;
  }
  return best;
}

SceneObject* TargetGenerator::GenerateTarget(const SceneObject* prefab, vec3 position) {
  return prefab ? CopyAt(prefab, position) : nullptr;
}

SceneObject* TargetGenerator::GenerateRandomTarget(const SceneObject* prefab, vec3 center, float minDistance,
                                                   float maxDistance, int maxAreaIndex) {
  return GenerateTarget(prefab, ReachablePoint(center, minDistance, maxDistance, maxAreaIndex));
}

Pickup* TargetGenerator::GenerateRandomPickupTarget(float minDistance, float maxDistance, int maxAreaIndex) {
  const SceneObject* car = source();
  vec3 center = car ? car->transform->WorldPosition() : vec3(0);
  if (car && !GameplayManager::IsTutorialShown()) center += car->transform->Forward() * tutorialDistance;
  return GeneratePickupTarget(ReachablePoint(center, minDistance, maxDistance, maxAreaIndex));
}

Dropoff* TargetGenerator::GenerateRandomDropOffIndicator(vec3 center, float minDistance, float maxDistance,
                                                         int maxAreaIndex) {
  return GenerateDropOffIndicator(ReachablePoint(center, minDistance, maxDistance, maxAreaIndex));
}

Pickup* TargetGenerator::GeneratePickupTarget(vec3 position) {
  const SharedMission mission = ThisDrive().currentMissionData;
  const bool anybody = !mission || mission->people.empty();
  const SceneObject* made =
      GenerateTarget(anybody ? AnyOf(pickupPrefabs) : Template::Load("passengers/" + mission->people), position);
  Pickup* pickup = made ? made->Get<Pickup>() : nullptr;
  if (pickup) MoveToPavement(*pickup);
  return pickup;
}

Dropoff* TargetGenerator::GenerateDropOffIndicator(vec3 position) {
  const SceneObject* made = GenerateTarget(AnyOf(dropoffPrefabs), position);
  return made ? made->Get<Dropoff>() : nullptr;
}

bool TargetGenerator::CarWithinSpeed(float withinSpeed) const {
  const VKX_CarControllerV3* car = CurrentCar();
  return car && car->speed < withinSpeed;
}
