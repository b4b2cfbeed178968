#pragma once
#include "engine/physics/Physics.h"
#include "game/Game.h"

// Finds the asphalt by the scene's colliders and navigation mesh. Horizontal means in the x, z plane. The computer
// driver inherits these functions.
struct RoadProbes {
  static uint32_t AllCars();      // the layers of all that drive in races: the player, rivals, other players
  static uint32_t CourseWalls();  // of the boards that close a course or a part of the city
  static bool IsRealWallCollider(const Collider* collider, vec3 hitNormal);
  static float MeasureWallOnlyDist(vec3 origin, vec3 direction, float maximum);
  static float MeasureMin360WallClearance(vec3 point, float maximumRadius);
  static bool IsOnPedestrianSidewalk(vec3 point);
  // Whether a ball that rolls from `a` to `b` meets a wall. Its radius is kept between 0.3 and 0.45 m.
  static bool HitsRealWallObstacle(vec3 a, vec3 b, float sphereRadius);
  static bool IsDirectSegmentClearOnRoad(vec3 start, vec3 end);
  // Moves a point onto the road, away from walls, searching across the flow of traffic first.
  static vec3 SanitizePointOntoAsphaltRoad(vec3 raw, vec3 flow, float clearance);
  static vec3 EnsureStreetWallClearance(vec3 point, vec3 tangent, float clearance) {
    return SanitizePointOntoAsphaltRoad(point, tangent, clearance);
  }
  static vec3 NudgeAwayFromNavMeshEdge(vec3 point, float clearance) {
    return SanitizePointOntoAsphaltRoad(point, {0, 0, 1}, clearance);
  }
  static float HorizontalDist(vec3 a, vec3 b) { return glm::length(Flat(b - a)); }

  // The rules that walls and lower obstacles share.
  struct Limits {
    float steepest;        // how far up a side may face: 0 is upright, 1 is a floor
    float lowest;          // metres; what is lower is no obstacle
    float wide, flattest;  // nor is what is wider than this (metres) and lower than this share of its width
  };
  static bool Stands(const Collider* collider, vec3 hitNormal, const Limits& limits);

  static vec3 FlatDirection(vec3 v, vec3 otherwise, float leastSquared = 0.001f);
  static vec3 RightOf(vec3 direction) { return {direction.z, 0, -direction.x}; }
};
