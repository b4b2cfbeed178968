#pragma once
#include "game/core/Singleton.h"

// Places and ways on the streets that are open to the player.
class NavMeshController : public StrictSingleton<NavMeshController> {
 public:
  int GetAreaMask(int maxAreaIndex) const;
  vec3 RandomNavmeshLocation(vec3 center, float minDistance, float maxDistance, int maxAreaIndex) const;
  vec3 RandomNavmeshLocationWithMask(vec3 center, float minDistance, float maxDistance, int areaMask) const;
  std::vector<vec3> GetCorners(vec3 source, vec3 target) const;
  std::vector<vec3> GetCorners(vec3 source, vec3 target, const std::vector<Ref<SceneObject>>& waypoints,
                               int currentWayPointIndex) const;
  float calculateDistance(vec3 source, vec3 target) const;
  bool IsPointOnValidNavMesh(vec3 point) const;
  float GetTriangleArea(int triangle) const;
  int GetRandomTriangleOnNavMesh() const;
  vec3 GetRandomPointOnTriangle(int triangle) const;
  vec3 GetRandomPointOnNavMesh() const;
  vec3 GetConnectedPointOnNavMesh(vec3 start) const;

  MEMBERS(NavMeshController, Component)
};
