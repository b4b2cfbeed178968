#pragma once
#include <vector>

#include "engine/base/Math.h"

// Calculates y from x along a smooth curve through the given points, which doesn't overshoot between them. Beyond its
// ends, y stays the same.
class SmoothCurve {
 public:
  SmoothCurve() = default;
  SmoothCurve(std::vector<engine::vec2> points);
  float operator()(float x) const;
  const std::vector<engine::vec2>& Points() const { return points; }

 private:
  std::vector<engine::vec2> points;
  std::vector<float> slopes;
};
