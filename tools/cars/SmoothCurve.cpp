#include "tools/cars/SmoothCurve.h"

#include "engine/base/Spline.h"

using namespace engine;

SmoothCurve::SmoothCurve(std::vector<vec2> through) : points(std::move(through)) {
  std::sort(points.begin(), points.end(), [](vec2 a, vec2 b) { return a.x < b.x; });
  const size_t n = points.size();
  slopes.assign(n, 0);
  if (n < 2) return;
  std::vector<float> rise(n - 1);
  for (size_t i = 0; i + 1 < n; ++i) rise[i] = (points[i + 1].y - points[i].y) / (points[i + 1].x - points[i].x);
  slopes[0] = rise[0];
  slopes[n - 1] = rise[n - 2];
  for (size_t i = 1; i + 1 < n; ++i) {
    if (rise[i - 1] * rise[i] <= 0) continue;
    const float before = points[i].x - points[i - 1].x, after = points[i + 1].x - points[i].x;
    const float w1 = 2 * after + before, w2 = after + 2 * before;
    slopes[i] = (w1 + w2) / (w1 / rise[i - 1] + w2 / rise[i]);
  }
}

float SmoothCurve::operator()(float x) const {
  if (points.empty()) return 0;
  if (x <= points.front().x) return points.front().y;
  if (x >= points.back().x) return points.back().y;
  size_t i = 0;
  while (x > points[i + 1].x) ++i;
  const float length = points[i + 1].x - points[i].x;
  const HermiteWeights weights((x - points[i].x) / length);
  return points[i].y * weights.from + slopes[i] * length * weights.leaving + points[i + 1].y * weights.to +
         slopes[i + 1] * length * weights.arriving;
}
