#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"

namespace engine {

// Small things that fly over a canvas: sparks of a purchase, coins on their way to the purse. They start within
// `radius` of the middle of its rectangle whenever it is enabled. Measures are canvas units and seconds.
class CanvasParticles : public Widget {
 public:
  std::string icon;    // of the theme; none: round dots
  float duration = 0;  // how long `rate` particles a second are born
  float rate = 0;
  int burst = 12;         // born at once
  vec2 life{0.5f, 0.9f};  // each between the two, speed and spin too
  vec2 speed{150, 400};
  vec2 spin{0, 0};   // degrees a second
  vec2 size{20, 6};  // at birth and at the end
  Tint colour;
  Colour endColour{1, 1, 1, 0};      // what the colour is multiplied with in the end
  float heading = 90, spread = 180;  // degrees from the right, and how far to both sides of it
  float radius = 0, gravity = 0, drag = 0;
  Ref<Transform> goal;  // where they all end; none: they fly on

  void Burst(int count);
  float LongestLife() const { return life.y; }
  size_t Count() const { return particles.size(); }

  void OnEnable() override;
  void OnDisable() override { particles.clear(); }
  void OnUpdate() override;
  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }  // nobody presses a spark
  MEMBERS(CanvasParticles, Widget, icon, duration, rate, burst, life, speed, spin, size, colour, endColour, heading,
          spread, radius, gravity, drag, goal)

 private:
  struct Particle {
    vec2 place, velocity;
    float turned, spin, age, life;
  };
  std::vector<Particle> particles;
  float elapsed = 0, owed = 0;
};

}  // namespace engine
