#pragma once
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// How much both ends of a smooth curve, and its slopes there, count at `t` from 0 to 1. Their sum is the place: each
// slope times the length of the curve's stretch.
struct CurveShares {
  explicit CurveShares(float t) {
    const float t2 = t * t, t3 = t2 * t;
    from = 2 * t3 - 3 * t2 + 1;
    leaving = t3 - 2 * t2 + t;
    to = 3 * t2 - 2 * t3;
    arriving = t3 - t2;
  }
  float from, leaving, to, arriving;
};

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
