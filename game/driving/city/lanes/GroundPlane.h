#pragma once
#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/Game.h"

// Helpers for all code that builds routes: directions on the ground plane, and routes along the streets that are open
// to the player.
namespace ground {

constexpr vec3 upwards{0, 1, 0}, downwards{0, -1, 0};

inline float FlatLength(vec3 v) { return std::hypot(v.x, v.z); }
// For two directions: 1 = the same, 0 = perpendicular, −1 = opposite.
inline float FlatDot(vec3 a, vec3 b) { return a.x * b.x + a.z * b.z; }
inline vec3 Unit(vec3 v) {  // of length 1; a zero vector stays zero
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : vec3(0);
}
inline vec3 FlatUnit(vec3 v) { return Unit(Flat(v)); }
inline vec3 LeftOf(vec3 direction) { return Unit({-direction.z, 0, direction.x}); }
// A point on the cubic Bézier curve with the control points `leaving` and `arriving`, at `t` from 0 to 1.
inline vec3 CubicBezier(vec3 from, vec3 leaving, vec3 arriving, vec3 to, float t) {
  const float u = 1 - t;
  return u * u * u * from + 3 * u * u * t * leaving + 3 * u * t * t * arriving + t * t * t * to;
}
float FlatAngle(vec3 a, vec3 b);  // degrees; 0 if either vector has no direction
// `wanted`, rounded up to a whole number that is at least `least`.
int WholeSteps(float wanted, int least);
std::string PositionText(vec3 position);

uint32_t SolidLayers();  // layers of obstacles that a route must avoid
uint32_t OpenAreas();    // open areas of the navigation mesh; all areas in scenes that close none
// The nearest position on the open areas of the navigation mesh.
std::optional<vec3> OnMesh(vec3 point, float radius);

constexpr float levelGround = 0.9f;  // surfaces whose normal has a greater y are ground, not walls
// Guide lines may pass through these objects, because players steer around them by themselves. Lines along waypoints
// avoid all of them but parked cars. The names are those that tools/city gives them.
bool IsParkedCar(const std::string& name);
bool IsRoadsideObject(const std::string& name);  // parked cars, lamps, benches
// Posts and bins, whatever their names. `size` is that of their bounds, in metres.
inline bool IsSlim(vec3 size) { return std::min(size.x, size.z) < 1.5f && std::max(size.x, size.z) < 3; }

struct StreetRoute {
  std::vector<vec3> corners;  // including both ends; empty if there is no route
  bool complete = false;
  float Length() const { return LengthOf(corners); }
};
// Finds a route between the positions on the mesh that are nearest to these points, within the given radius.
StreetRoute FindRoute(vec3 from, vec3 to, float radius);
StreetRoute FindRoute(vec3 from, float fromRadius, vec3 to, float toRadius);

}  // namespace ground
