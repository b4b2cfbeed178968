#pragma once
#include "game/shared/core/Singleton.h"

class Dropoff;
class Pickup;

// Places the rings for pickups and drop-offs on the road.
class TargetGenerator : public Singleton<TargetGenerator> {
 public:
  // Value of `maxAreaIndex` for all areas that are open to the player; see NavMeshController::GetAreaMask().
  static constexpr int allAreas = -1;

  std::vector<Ref<SceneObject>> pickupPrefabs, dropoffPrefabs;  // a random one is used

  SceneObject* source() const;  // the player's car, or null
  vec3 GetRandomPointOffMesh(vec3 center, float minDist, float maxDist, int maxAreaIndex) const;  // on a street
  Pickup* GenerateRandomPickupTarget(float minDistance, float maxDistance, int maxAreaIndex);
  Dropoff* GenerateRandomDropOffIndicator(vec3 center, float minDistance, float maxDistance, int maxAreaIndex);
  SceneObject* GenerateRandomTarget(const SceneObject* prefab, vec3 center, float minDistance, float maxDistance,
                                    int maxAreaIndex);
  SceneObject* GenerateTarget(const SceneObject* prefab, vec3 position);
  Pickup* GeneratePickupTarget(vec3 position);
  Dropoff* GenerateDropOffIndicator(vec3 position);
  bool CarWithinSpeed(float withinSpeed) const;  // km/h

  MEMBERS(TargetGenerator, Component, pickupPrefabs, dropoffPrefabs)

 private:
  vec3 ReachablePoint(vec3 center, float minDist, float maxDist, int maxAreaIndex) const;
};
