#include "game/driving/city/lanes/SplineContainer.h"

#include "game/driving/city/lanes/GroundPlane.h"

REGISTER(SplineContainer)

void BezierSpline::Add(const SplineKnot& knot) {
  constexpr int pieces = 32;  // between two knots
  const auto append = [this](vec3 point) {
    distances.push_back(points.empty() ? 0 : distances.back() + glm::distance(points.back(), point));
    points.push_back(point);
  };
  if (knots.empty()) {
    append(knot.position);
  } else {
    const vec3 from = knots.back().position, leaving = from + knots.back().tangentOut;
    const vec3 to = knot.position, arriving = to + knot.tangentIn;
    for (int i = 1; i <= pieces; ++i) append(ground::CubicBezier(from, leaving, arriving, to, float(i) / pieces));
  }
  knots.push_back(knot);
}

vec3 BezierSpline::At(float fraction) const {
  if (points.empty()) return vec3(0);
  const float metres = fraction * Length();
  const size_t next = size_t(std::upper_bound(distances.begin(), distances.end(), metres) - distances.begin());
  if (next == 0) return points.front();
  if (next == points.size()) return points.back();
  return Lerp(points[next - 1], points[next], (metres - distances[next - 1]) / (distances[next] - distances[next - 1]));
}
