#pragma once
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// A place on the smooth curve from b to c, after a and before d; t from 0 to 1.
vec3 SmoothBetween(vec3 a, vec3 b, vec3 c, vec3 d, float t);

// A smooth line through points, read by the metres along it. A closed one goes round for ever, in both directions.
class Spline {
 public:
  Spline() = default;
  explicit Spline(const std::vector<vec3>& through, bool closed = false);

  float Length() const { return along.empty() ? 0 : along.back(); }
  vec3 At(float metres) const;
  vec3 Direction(float metres) const;  // of length 1
  float Nearest(vec3 place) const;     // metres along

 private:
  std::vector<vec3> points;  // close enough for straight lines between them
  std::vector<float> along;  // metres up to each
  bool closed = false;
};

}  // namespace engine
