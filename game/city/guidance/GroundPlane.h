#pragma once
#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/Game.h"

// What all builders of routes reckon with: directions on the ground plane, and ways along the streets that are open to
// the player.
namespace ground {

constexpr vec3 upwards{0, 1, 0}, downwards{0, -1, 0};

inline vec3 Flat(vec3 v) { return {v.x, 0, v.z}; }
inline float FlatLength(vec3 v) { return std::hypot(v.x, v.z); }
inline float FlatDot(vec3 a, vec3 b) { return a.x * b.x + a.z * b.z; }
inline vec3 Unit(vec3 v) {  // of length 1; nothing stays nothing
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : vec3(0);
}
inline vec3 FlatUnit(vec3 v) { return Unit(Flat(v)); }
inline vec3 LeftOf(vec3 direction) { return Unit({-direction.z, 0, direction.x}); }
// A place on the bend between two ends, each with a point towards which it leaves.
inline vec3 OnBend(vec3 from, vec3 leaving, vec3 arriving, vec3 to, float t) {
  const float left = 1 - t;
  return left * left * left * from + 3 * left * left * t * leaving + 3 * left * t * t * arriving + t * t * t * to;
}
float FlatAngle(vec3 a, vec3 b);  // degrees; 0 where one has no direction
int WholeSteps(float wanted, int least);
std::string PlaceText(vec3 place);

uint32_t SolidLayers();  // of what a line has to lead round
uint32_t OpenAreas();    // of the navigation mesh; everywhere in scenes that close none
std::optional<vec3> OnMesh(vec3 point, float radius);

struct StreetRoute {
  std::vector<vec3> corners;  // both ends included; none: no way
  bool complete = false;
  float Length() const { return LengthOf(corners); }
};
// Between the places on the mesh that are next to these points, no farther away than the radius.
StreetRoute FindRoute(vec3 from, vec3 to, float radius);
StreetRoute FindRoute(vec3 from, float fromRadius, vec3 to, float toRadius);

}  // namespace ground
