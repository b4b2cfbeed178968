#pragma once
#include "engine/physics/Physics.h"
#include "game/Game.h"

// Finds the road and its walls with the scene's colliders and navigation mesh. Horizontal means in the x, z plane. The
// computer driver inherits these functions.
struct RoadProbes {
  static uint32_t AllCars();      // the layers of all cars in races: the player's, rivals and other players
  static uint32_t CourseWalls();  // the layers of the boards that close a course or a part of the city
  static bool IsRealWallCollider(const Collider* collider, vec3 hitNormal);
  static float MeasureWallOnlyDist(vec3 origin, vec3 direction, float maximum);  // metres to a wall in this direction
  static float MeasureMin360WallClearance(vec3 point, float maximumRadius);      // metres to the nearest wall around it
  static bool IsOnPedestrianSidewalk(vec3 point);
  // Whether a sphere that moves from `a` to `b` hits a wall. Its radius is clamped to between 0.3 and 0.45 m.
  static bool HitsRealWallObstacle(vec3 a, vec3 b, float sphereRadius);
  static bool IsDirectSegmentClearOnRoad(vec3 start, vec3 end);
  // Moves a point onto the road and away from walls. Searches across the flow of traffic first. So do the next two.
  static vec3 SanitizePointOntoAsphaltRoad(vec3 raw, vec3 flow, float clearance);
  static vec3 EnsureStreetWallClearance(vec3 point, vec3 tangent, float clearance) {
    return SanitizePointOntoAsphaltRoad(point, tangent, clearance);
  }
  static vec3 NudgeAwayFromNavMeshEdge(vec3 point, float clearance) {
    return SanitizePointOntoAsphaltRoad(point, {0, 0, 1}, clearance);
  }
  static float HorizontalDist(vec3 a, vec3 b) { return glm::length(Flat(b - a)); }

  // What counts as a wall or a lower obstacle.
  struct Limits {
    float steepest;  // maximum vertical component of the normal: 0 is a vertical side, 1 a floor
    float lowest;    // metres; lower things are no obstacles
    // Things wider than this (metres) are no obstacles either if they are lower than this fraction of their width.
    float wide, flattest;
  };
  static bool IsObstacle(const Collider* collider, vec3 hitNormal, const Limits& limits);

  // The horizontal direction of `v`, or `otherwise` if `v` has almost no horizontal length.
  static vec3 FlatDirection(vec3 v, vec3 otherwise, float minSquared = 0.001f);
  static vec3 RightOf(vec3 direction) { return {direction.z, 0, -direction.x}; }
};
