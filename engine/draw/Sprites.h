#pragma once
#include "engine/draw/MeshRenderer.h"

namespace engine {

// Emits small round particles that face the camera: smoke, sparks, speed lines.
class ParticleSystem : public Component {
 public:
  bool emitting = true;
  bool additive = false;   // brightens what is behind, as sparks do
  bool worldSpace = true;  // particles stay behind when the object moves
  float rate = 10;         // per second
  int burst = 0;           // emitted at once when enabled
  vec2 life{1, 1};         // seconds, minimum and maximum
  vec2 speed{1, 1};        // metres per second, minimum and maximum
  vec2 size{0.2f, 0.2f};   // radius in metres, at the start and end of a particle's life
  Colour colour, endColour{1, 1, 1, 0};
  float cone = 20;      // largest angle between their path and the object's z axis, in degrees
  float radius = 0;     // particles start up to this many metres from the object along each axis
  float thickness = 1;  // below 1, particles start in a ring around the z axis, this fraction of the radius wide
  float gap = 0;        // degrees of the ring that stay empty at the top, and as many at the bottom
  float gravity = 0;    // metres per second², downwards
  float drag = 0;       // deceleration, in m/s² for each m/s of speed
  float stretch = 0;    // seconds; a particle is longer at both ends by the distance that it flies in this time
  float above = 0;      // metres from the ground up to the object; particles fade near the ground. 0 = no ground
  int most = 200;       // particles at a time

  void Burst(int count);
  void Clear() { particles.clear(); }

  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  // Adds the particles of all systems to one of the lists, by how they are blended.
  static void Collect(std::vector<DrawInstance>& blended, std::vector<DrawInstance>& added);

  MEMBERS(ParticleSystem, Component, emitting, additive, worldSpace, rate, burst, life, speed, size, colour, endColour,
          cone, radius, thickness, gap, gravity, drag, stretch, above, most)

 private:
  struct Particle {
    vec3 position, velocity;
    float age, life;
    float ground = -1e4f;  // height of the ground; by default far below everything
  };
  void Emit();
  std::vector<Particle> particles;
  float pending = 0;  // particles that are still due, with a fraction for the next one
};

// Draws a car's soft shadow on the ground, computed from two boxes, and the beam of its headlights.
class GroundShadow : public Component {
 public:
  vec3 half{0.9f, 1.2f, 2.1f};  // x: half the width, y: the height, z: half the length, in metres
  // x: the height at which the cabin begins, y: its back, z: its front, w: half its width
  vec4 cabin{0.9f, -1.4f, 0.6f, 0.65f};
  float above = 0;         // height of the object's origin above the road while it stands there
  Ref<MeshRenderer> body;  // its values contain the brightness of the headlights

  // Where the road is at present, as seen from the object. Cars update this, because they lean and jump.
  vec3 roadNormal{0, 1, 0};
  float lift = 0;  // metres by which the origin is higher than `above`

  void OnEnable() override;
  void OnDisable() override;
  static void Collect(vec3 eye, std::vector<DrawInstance>& shadows, std::vector<DrawInstance>& beams);

  MEMBERS(GroundShadow, Component, half, cabin, above, body)
};

}  // namespace engine
