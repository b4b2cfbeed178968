#pragma once
#include "engine/draw/MeshRenderer.h"

namespace engine {

// Small round things that face the camera: smoke, sparks, speed lines. Particles are born at the object while it emits.
class ParticleSystem : public Component {
 public:
  bool emitting = true, additive = false, worldSpace = true;
  float rate = 10;               // per second
  int burst = 0;                 // born at once when it is enabled
  vec2 life{1, 1}, speed{1, 1};  // seconds, metres per second: each between the two
  vec2 size{0.2f, 0.2f};         // at birth and at the end, in metres
  Colour colour, endColour{1, 1, 1, 0};
  float cone = 20;      // degrees around the object's z
  float radius = 0;     // born within this distance
  float thickness = 1;  // below 1 only in a ring around z, this share of the radius wide
  float gap = 0;        // degrees of that ring which stay free above, and as many below
  float gravity = 0, drag = 0, stretch = 0;
  int most = 200;  // at a time: while there are so many, none is born

  void Burst(int count);
  void Clear() { particles.clear(); }

  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  static void Collect(std::vector<DrawInstance>& blended, std::vector<DrawInstance>& added);

  MEMBERS(ParticleSystem, Component, emitting, additive, worldSpace, rate, burst, life, speed, size, colour, endColour,
          cone, radius, thickness, gap, gravity, drag, stretch, most)

 private:
  struct Particle {
    vec3 position, velocity;
    float age, life;
  };
  void Emit();
  std::vector<Particle> particles;
  float owed = 0;
};

// What a car does to the ground: a soft shadow below it, from two boxes, and the light of its front lamps ahead.
class GroundShadow : public Component {
 public:
  vec3 half{0.9f, 1.2f, 2.1f};           // half width, height, half length
  vec4 cabin{0.9f, -1.4f, 0.6f, 0.65f};  // height where it begins, back, front, half width
  float above = 0;                       // the object's origin above the road
  Ref<MeshRenderer> body;                // the one whose values say how bright the lamps are

  void OnEnable() override;
  void OnDisable() override;
  static void Collect(vec3 eye, std::vector<DrawInstance>& shadows, std::vector<DrawInstance>& beams);

  MEMBERS(GroundShadow, Component, half, cabin, above, body)
};

}  // namespace engine
