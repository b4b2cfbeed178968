/*
 * Puts pickups and dropoffs into the city at random places. A centre and two distances become a
 * point through NavMeshController, a random prefab is copied there, and its Pickup or Dropoff is
 * returned. Pickups are then shifted towards the pavement; dropoffs stay where they were put.
 */
#include "game/missions/TargetGenerator.h"

#include "engine/navigation/Navigation.h"
#include "game/city/guidance/NavMeshController.h"
#include "game/gameplay/GameplayManager.h"
#include "game/gameplay/passengers/Passenger.h"
#include "game/missions/Pickup.h"
#include "game/vehicles/CarManager.h"

REGISTER(TargetGenerator)

namespace {

constexpr float aheadOfCar = 100;  // metres

// The upper end of Random::Range must be left out, or the index could run past the list. An empty
// list gives null, which GenerateTarget passes on.
const SceneObject* AnyOf(const std::vector<Ref<SceneObject>>& prefabs) {
  return prefabs.empty() ? nullptr : prefabs[size_t(Random::Range(0, int(prefabs.size())))].Get();
}

// The way from a place on the road to the nearest pavement; 0 where it is far.
vec3 TowardsPavement(vec3 place) {
  constexpr int directions = 16;
  constexpr float farthest = 11;                        // metres
  constexpr float beyondMesh = 1, intoPavement = 1.2f;  // the mesh ends before the kerb
  // Rings grow by half a metre, so the first gap found lies on the nearest ring that has one. The
  // last ring is at 10.5 metres.
  for (float metres = 0.5f; metres < farthest; metres += 0.5f)
    for (int i = 0; i < directions; ++i) {
      const float angle = 2 * pi * float(i) / directions;
      const vec3 way(std::cos(angle), 0, std::sin(angle));
      // No mesh within 0.2 metres counts as the road's edge. Found at 3 metres, the way returned
      // is 3 + 1 + 1.2 = 5.2 metres long.
      if (!Navigation::Nearest(place + way * metres, 0.2f)) return way * (metres + beyondMesh + intoPavement);
    }
  return vec3(0);
}

// People wait on the pavement, and the car stops beside them.
void StepOntoPavement(Pickup& pickup) {
  constexpr float reach = 4.6f, kerb = 0.15f;  // metres
  vec3 way = TowardsPavement(pickup.transform->WorldPosition());
  const float length = glm::length(way);
  // A zero way has no direction to face, so the person is left as he was.
  if (!pickup.person || length == 0) return;
  // Too far for the car to stop beside him, so the ring moves by the excess and the way shrinks to
  // match. With 5.2 metres the ring moves 0.6 and 4.6 remain, which leaves the waiting place
  // itself unchanged.
  if (length > reach) {
    const vec3 nearer = pickup.transform->WorldPosition() + way * (1 - reach / length);
    pickup.transform->SetWorldPosition(nearer);
    way *= reach / length;
  }
  // The way is an offset from the ring, not a place in the world. The person faces back along it,
  // towards the road.
  pickup.person->transform->SetPosition(way + vec3(0, kerb, 0));
  pickup.person->transform->SetRotation(LookRotation(-way));
}

}  // namespace

SceneObject* TargetGenerator::source() const {
  const VKX_CarControllerV3* car = CarManager::Available() ? CarManager::Instance()->currentCar.Get() : nullptr;
  return car ? car->object : nullptr;
}

vec3 TargetGenerator::GetRandomPointOffMesh(vec3 center, float minDist, float maxDist, int maxAreaIndex) const {
  // Without a NavMeshController the centre itself is the answer, and both distances are ignored.
  if (!NavMeshController::Available()) return center;
  return NavMeshController::Instance()->RandomNavmeshLocation(center, minDist, maxDist, maxAreaIndex);
}

SceneObject* TargetGenerator::GenerateTarget(const SceneObject* prefab, vec3 position) {
  return prefab ? CopyAt(prefab, position) : nullptr;
}

SceneObject* TargetGenerator::GenerateRandomTarget(const SceneObject* prefab, vec3 center, float minDistance,
                                                   float maxDistance, int maxAreaIndex) {
  return GenerateTarget(prefab, GetRandomPointOffMesh(center, minDistance, maxDistance, maxAreaIndex));
}

Pickup* TargetGenerator::GenerateRandomPickupTarget(float minDistance, float maxDistance, int maxAreaIndex) {
  const SceneObject* car = source();
  vec3 center = car ? car->transform->WorldPosition() : vec3(0);
  // Outside the tutorial the search centres ahead of the car, so both distances count from there
  // and not from the car. Without a car the centre is the world's origin.
  if (car && !GameplayManager::IsTutorialShown()) center += car->transform->Forward() * aheadOfCar;
  return GeneratePickupTarget(GetRandomPointOffMesh(center, minDistance, maxDistance, maxAreaIndex));
}

Dropoff* TargetGenerator::GenerateRandomDropOffIndicator(vec3 center, float minDistance, float maxDistance,
                                                         int maxAreaIndex) {
  return GenerateDropOffIndicator(GetRandomPointOffMesh(center, minDistance, maxDistance, maxAreaIndex));
}

Pickup* TargetGenerator::GeneratePickupTarget(vec3 position) {
  const SceneObject* made = GenerateTarget(AnyOf(pickupPrefabs), position);
  Pickup* pickup = made ? made->Get<Pickup>() : nullptr;
  // This may move the ring, so read its place from the Pickup and not from the position passed in.
  if (pickup) StepOntoPavement(*pickup);
  return pickup;
}

Dropoff* TargetGenerator::GenerateDropOffIndicator(vec3 position) {
  const SceneObject* made = GenerateTarget(AnyOf(dropoffPrefabs), position);
  return made ? made->Get<Dropoff>() : nullptr;
}

bool TargetGenerator::CarWithinSpeed(float withinSpeed) const {
  // source() comes first because it proves that both the manager and the car exist. A speed equal
  // to the limit is too fast.
  return source() && CarManager::Instance()->currentCar->speed < withinSpeed;
}
