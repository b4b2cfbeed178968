#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

// Particles that fly over a canvas, such as sparks after a purchase or coins on their way to the balance. They start
// when it is enabled, within `radius` of the centre of its rectangle. Lengths are in canvas units, times in seconds.
class CanvasParticles : public Widget {
 public:
  std::string icon;    // of the theme; empty = round dots
  float duration = 0;  // how long it emits `rate` particles per second
  float rate = 0;
  int burst = 12;         // emitted at once
  vec2 life{0.5f, 0.9f};  // minimum and maximum, as for speed and spin
  vec2 speed{150, 400};
  vec2 spin{0, 0};   // degrees per second
  vec2 size{20, 6};  // at the start and the end of a particle's life
  Tint colour;
  Colour endColour{1, 1, 1, 0};      // multiplied with `colour` at the end
  float heading = 90, spread = 180;  // direction in degrees, 0 = right; and the largest deviation from it
  float radius = 0;                  // particles start up to this far from the centre
  float gravity = 0;                 // units per second², downwards
  float drag = 0;                    // relative loss of speed, per second
  Ref<Transform> goal;               // where all particles end; null = they fly on

  void Burst(int count);
  float LongestLife() const { return life.y; }
  size_t Count() const { return particles.size(); }

  void OnEnable() override;
  void OnDisable() override { particles.clear(); }
  void OnUpdate() override;
  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }  // never blocks the pointer
  MEMBERS(CanvasParticles, Widget, icon, duration, rate, burst, life, speed, spin, size, colour, endColour, heading,
          spread, radius, gravity, drag, goal)

 private:
  struct Particle {
    vec2 position, velocity;
    float rotation, spin, age, life;
  };
  std::vector<Particle> particles;
  float elapsed = 0;  // seconds since it was enabled
  float pending = 0;  // particles that are still due, with a fraction for the next one
};

}  // namespace engine
