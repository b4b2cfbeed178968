#include "engine/base/Spline.h"

#include <algorithm>

namespace engine {

namespace {

constexpr float pointSpacing = 1.5f;  // metres

// The slope at b, weighted by the distances to its neighbours, so that uneven spacing causes no loops.
vec3 Slope(vec3 a, vec3 b, vec3 c) {
  const float before = glm::distance(a, b), after = glm::distance(b, c);
  if (before + after < 1e-4f) return vec3(0);
  if (before < 1e-4f || after < 1e-4f) return (c - a) / (before + after);
  return ((b - a) / before * after + (c - b) / after * before) / (before + after);
}

}  // namespace

vec3 SmoothBetween(vec3 a, vec3 b, vec3 c, vec3 d, float t) {
  const float length = glm::distance(b, c);
  const HermiteWeights weights(t);
  return weights.from * b + weights.leaving * length * Slope(a, b, c) + weights.to * c +
         weights.arriving * length * Slope(b, c, d);
}

Spline::Spline(const std::vector<vec3>& through, bool isClosed) : closed(isClosed && through.size() > 2) {
  const int count = int(through.size()), segments = closed ? count : count - 1;
  const auto pointAt = [&](int i) { return through[closed ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
  for (int i = 0; i < segments; ++i) {
    const int pieces = std::max(1, int(glm::distance(pointAt(i), pointAt(i + 1)) / pointSpacing));
    for (int k = 0; k < pieces; ++k)
      points.push_back(
          SmoothBetween(pointAt(i - 1), pointAt(i), pointAt(i + 1), pointAt(i + 2), float(k) / float(pieces)));
  }
  if (count) points.push_back(pointAt(segments));
  for (size_t i = 0; i < points.size(); ++i)
    distances.push_back(i ? distances.back() + glm::distance(points[i - 1], points[i]) : 0);
}

vec3 Spline::At(float metres) const {
  if (points.empty()) return vec3(0);
  if (closed && Length() > 0) metres -= std::floor(metres / Length()) * Length();
  const size_t next = size_t(std::upper_bound(distances.begin(), distances.end(), metres) - distances.begin());
  if (next == 0) return points.front();
  if (next == points.size()) return points.back();
  return Lerp(points[next - 1], points[next], (metres - distances[next - 1]) / (distances[next] - distances[next - 1]));
}

vec3 Spline::Direction(float metres) const {
  if (!closed) metres = std::clamp(metres, pointSpacing / 2, std::max(Length() - pointSpacing / 2, pointSpacing / 2));
  const vec3 delta = At(metres + pointSpacing / 2) - At(metres - pointSpacing / 2);
  return glm::length(delta) > 1e-5f ? glm::normalize(delta) : vec3(0, 0, 1);
}

float Spline::Nearest(vec3 position) const {
  float smallestDistance = INFINITY, metres = 0;
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const float t = FractionAlong(position, points[i], points[i + 1]);
    const float distance = glm::distance(position, Lerp(points[i], points[i + 1], t));
    if (distance < smallestDistance) {
      smallestDistance = distance;
      metres = Lerp(distances[i], distances[i + 1], t);
    }
  }
  return metres;
}

}  // namespace engine
