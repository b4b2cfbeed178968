#pragma once
#include <vector>

#include "engine/base/Math.h"

// A smooth curve through points, without overshooting.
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
