#pragma once
#include "game/shared/core/Singleton.h"

// Places and ways on the streets that are open to the player.
class NavMeshController : public StrictSingleton<NavMeshController> {
 public:
  int GetAreaMask(int maxAreaIndex) const;  // of the open lands; an index counts only once the Ring is open
  // Farther than the minimum if 20 tries find such a place, else the farthest of them.
  vec3 RandomNavmeshLocation(vec3 center, float minDistance, float maxDistance, int maxAreaIndex) const;
  vec3 RandomNavmeshLocationWithMask(vec3 center, float minDistance, float maxDistance, int areaMask) const;
  // The corners of the way, both ends included; none where one of them is far from any open street.
  std::vector<vec3> GetCorners(vec3 source, vec3 target) const;
  // Along the waypoints from that one on. No way is sought from the last of them to the target.
  std::vector<vec3> GetCorners(vec3 source, vec3 target, const std::vector<Ref<SceneObject>>& waypoints,
                               int currentWayPointIndex) const;
  float calculateDistance(vec3 source, vec3 target) const;  // metres to drive
  bool IsPointOnValidNavMesh(vec3 point) const;

  // All triangles of the mesh, also on land that is still closed
  float GetTriangleArea(int triangle) const;
  int GetRandomTriangleOnNavMesh() const;
  vec3 GetRandomPointOnTriangle(int triangle) const;
  vec3 GetRandomPointOnNavMesh() const;
  vec3 GetConnectedPointOnNavMesh(vec3 start) const;

  void OnStart() override;
  MEMBERS(NavMeshController, Component, autoFlagDDOL)

 private:
  std::vector<vec3> corners;  // three a triangle
  std::vector<float> areas;   // m²
  float totalArea = 0;
};
