#pragma once
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// The weights of a cubic Hermite curve at `t`, from 0 to 1. Those of the slopes also have to be multiplied by the
// length of the segment.
struct HermiteWeights {
  explicit HermiteWeights(float t) {
    const float t2 = t * t, t3 = t2 * t;
    from = 2 * t3 - 3 * t2 + 1;
    leaving = t3 - 2 * t2 + t;
    to = 3 * t2 - 2 * t3;
    arriving = t3 - t2;
  }
  float from;      // of the start
  float leaving;   // of the slope at the start
  float to;        // of the end
  float arriving;  // of the slope at the end
};

// A point on the smooth curve from b to c, which comes from a and continues to d; t from 0 to 1.
vec3 SmoothBetween(vec3 a, vec3 b, vec3 c, vec3 d, float t);

// A smooth curve through points, measured in metres along it. A closed one repeats for ever, in both directions.
class Spline {
 public:
  Spline() = default;
  explicit Spline(const std::vector<vec3>& through, bool closed = false);

  float Length() const { return distances.empty() ? 0 : distances.back(); }
  vec3 At(float metres) const;
  vec3 Direction(float metres) const;  // of length 1
  float Nearest(vec3 position) const;  // in metres along the curve

 private:
  std::vector<vec3> points;      // close enough to connect them with straight lines
  std::vector<float> distances;  // metres along the curve up to each point
  bool closed = false;
};

}  // namespace engine
