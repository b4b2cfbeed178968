#pragma once
#include "game/shared/core/Singleton.h"

// Finds positions and routes on the streets that are open to the player.
class NavMeshController : public StrictSingleton<NavMeshController> {
 public:
  static constexpr int allAreas = -1;  // as `maxAreaIndex`: no limit
  // Returns the mask of the areas that aren't behind walls. Once the Ring zone is open, it only contains the first
  // `maxAreaIndex` areas.
  int GetAreaMask(int maxAreaIndex) const;
  // Returns a random position on the open streets: beyond `minDistance` if one of 20 tries finds such a position,
  // otherwise the farthest one found. If no try finds a street, returns the centre of the search.
  vec3 RandomNavmeshLocation(vec3 center, float minDistance, float maxDistance, int maxAreaIndex) const;
  vec3 RandomNavmeshLocationWithMask(vec3 center, float minDistance, float maxDistance, int areaMask) const;
  // The corners of the route, including both ends. Empty if either end is far from all open streets.
  std::vector<vec3> GetCorners(vec3 source, vec3 target) const;
  // The same along the waypoints, starting with `currentWayPointIndex`. From the last waypoint the route goes straight
  // to the target.
  std::vector<vec3> GetCorners(vec3 source, vec3 target, const std::vector<Ref<SceneObject>>& waypoints,
                               int currentWayPointIndex) const;
  float calculateDistance(vec3 source, vec3 target) const;  // metres along the route
  bool IsPointOnValidNavMesh(vec3 point) const;

  // These use all triangles of the mesh, including those in closed areas.
  float GetTriangleArea(int triangle) const;
  int GetRandomTriangleOnNavMesh() const;
  vec3 GetRandomPointOnTriangle(int triangle) const;
  vec3 GetRandomPointOnNavMesh() const;
  vec3 GetConnectedPointOnNavMesh(vec3 start) const;

  void OnStart() override;
  MEMBERS(NavMeshController, Component, autoFlagDDOL)

 private:
  std::vector<vec3> triangleCorners;  // three per triangle
  std::vector<float> triangleAreas;   // m²
  float totalArea = 0;
};
