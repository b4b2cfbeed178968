#pragma once
#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/Game.h"

// What all code that builds routes shares: directions on the ground plane, and ways along the streets that are open to
// the player.
namespace ground {

constexpr vec3 upwards{0, 1, 0}, downwards{0, -1, 0};

inline float FlatLength(vec3 v) { return std::hypot(v.x, v.z); }
// Of two directions: 1 when they agree, 0 across each other, −1 when one leads back.
inline float FlatDot(vec3 a, vec3 b) { return a.x * b.x + a.z * b.z; }
inline vec3 Unit(vec3 v) {  // of length 1; a zero vector stays zero
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : vec3(0);
}
inline vec3 FlatUnit(vec3 v) { return Unit(Flat(v)); }
inline vec3 LeftOf(vec3 direction) { return Unit({-direction.z, 0, direction.x}); }
// A point on the cubic curve between two ends, at `t` from 0 to 1. `leaving` and `arriving` are its control points.
inline vec3 OnBend(vec3 from, vec3 leaving, vec3 arriving, vec3 to, float t) {
  const float left = 1 - t;
  return left * left * left * from + 3 * left * left * t * leaving + 3 * left * t * t * arriving + t * t * t * to;
}
float FlatAngle(vec3 a, vec3 b);  // degrees; 0 where one has no direction
int WholeSteps(float wanted, int least);
std::string PlaceText(vec3 place);

uint32_t SolidLayers();  // of things that a line has to go round
uint32_t OpenAreas();    // of the navigation mesh; everywhere in scenes that close none
std::optional<vec3> OnMesh(vec3 point, float radius);

constexpr float levelGround = 0.9f;  // where the normal of what is hit rises higher, it is ground and no wall
// Solid things are known by the names that tools/city gives them. Parked cars stand at the kerb of nearly every street:
// a player who follows a line drives past them.
bool IsParkedCar(const std::string& name);
bool StandsBesideRoad(const std::string& name);  // parked cars, lamps, benches: no line goes round them
// Posts and bins, whatever their names: no line goes round them either. `size` is that of their bounds, in metres.
inline bool IsSlim(vec3 size) { return std::min(size.x, size.z) < 1.5f && std::max(size.x, size.z) < 3; }

struct StreetRoute {
  std::vector<vec3> corners;  // both ends included; empty: there is no way
  bool complete = false;
  float Length() const { return LengthOf(corners); }
};
// Between the places on the mesh that are nearest to these points, at most the radius away from them.
StreetRoute FindRoute(vec3 from, vec3 to, float radius);
StreetRoute FindRoute(vec3 from, float fromRadius, vec3 to, float toRadius);

}  // namespace ground
