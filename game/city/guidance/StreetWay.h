#pragma once
#include "engine/base/Spline.h"

// The way along the streets to a place: down the middle and round the corners, as one would drive it. Empty where there
// is none.
engine::Spline FindStreetWay(engine::vec3 from, engine::vec3 to);

// The same, kept for as long as it is followed: whoever leaves it, or is sent elsewhere, gets a new one.
class StreetWay {
 public:
  const engine::Spline& To(engine::vec3 goal, engine::vec3 from);

 private:
  engine::Spline way;
  engine::vec3 goal{0};
  float sought = -10;  // when, by the game's clock
};
