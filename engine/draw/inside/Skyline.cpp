#include "engine/draw/inside/Skyline.h"

#include <algorithm>

namespace engine {

void Skyline::Begin(const Frustum& frustum) {
  // When the camera looks up or down more steeply, houses hide little, and vertical lines are slanted.
  constexpr float steepest = 0.7f;  // sine of the angle
  for (auto& row : heights) row.fill(-INFINITY);
  const mat4& m = frustum.view;
  const vec3 forward(m[0][3], m[1][3], m[2][3]);
  active = glm::dot(forward, forward) > 0.5f && std::abs(forward.y) < steepest;  // not for orthographic cameras
  if (!active) return;
  eye = frustum.eye;
  right = glm::normalize(vec2(m[0][0], m[2][0]));
  ahead = glm::normalize(vec2(forward.x, forward.z));
}

vec2 Skyline::FromEye(float x, float z) const {
  const vec2 way(x - eye.x, z - eye.z);
  return {glm::dot(way, right), glm::dot(way, ahead)};
}

// Only adds the walls that face the camera, since they hide the others.
void Skyline::Add(const Bounds& house) {
  const float height = house.high.y - eye.y;
  if (!active || height <= 0) return;
  const vec2 a = FromEye(house.low.x, house.low.z), b = FromEye(house.high.x, house.low.z),
             c = FromEye(house.high.x, house.high.z), d = FromEye(house.low.x, house.high.z);
  if (eye.z < house.low.z) AddWall(a, b, height);
  if (eye.x > house.high.x) AddWall(b, c, height);
  if (eye.z > house.high.z) AddWall(c, d, height);
  if (eye.x < house.low.x) AddWall(d, a, height);
}

// Both ends are results of FromEye(), so `y` is the distance ahead.
void Skyline::AddWall(vec2 from, vec2 to, float height) {
  constexpr float nearest = 0.5f;  // metres
  if (from.y > to.y) std::swap(from, to);
  if (to.y <= nearest) return;
  if (from.y < nearest) from = glm::mix(from, to, (nearest - from.y) / (to.y - from.y));
  // Splits the wall at each distance, so that its near part also hides things that are nearer than its far end.
  for (size_t band = 0; band < distances.size(); ++band) {
    if (from.y > distances[band]) continue;
    if (to.y <= distances[band]) return AddPiece(heights[band], from, to, height);
    const vec2 until = glm::mix(from, to, (distances[band] - from.y) / (to.y - from.y));
    AddPiece(heights[band], from, until, height);
    from = until;
  }
}

// Adds it to all columns whose centres it covers. Its upper edge is a straight line on the screen.
void Skyline::AddPiece(Row& row, vec2 from, vec2 to, float height) {
  vec2 start(from.x / from.y, height / from.y), end(to.x / to.y, height / to.y);
  if (start.x > end.x) std::swap(start, end);
  const auto column = [](float x) {
    return std::clamp((x + maxTangent) / (2 * maxTangent) * columns, 0.f, float(columns));
  };
  const float slope = (end.y - start.y) / std::max(end.x - start.x, 1e-6f);
  for (int i = int(std::ceil(column(start.x) - 0.5f)); float(i) + 0.5f < column(end.x); ++i) {
    const float x = (float(i) + 0.5f) * 2 * maxTangent / columns - maxTangent;
    row[i] = std::max(row[i], start.y + (x - start.x) * slope);
  }
}

void Skyline::Join() {
  if (!active) return;
  for (size_t k = 1; k < heights.size(); ++k)
    for (size_t i = 0; i < size_t(columns); ++i) heights[k][i] = std::max(heights[k][i], heights[k - 1][i]);
}

bool Skyline::Hides(const Bounds& box) const {
  if (!active) return false;
  vec2 across(INFINITY, -INFINITY), depth(INFINITY, -INFINITY);  // minimum and maximum
  for (const float x : {box.low.x, box.high.x})
    for (const float z : {box.low.z, box.high.z}) {
      const vec2 p = FromEye(x, z);
      if (p.y <= distances[0]) return false;
      across = {std::min(across.x, p.x / p.y), std::max(across.y, p.x / p.y)};
      depth = {std::min(depth.x, p.y), std::max(depth.y, p.y)};
    }
  if (across.y <= -maxTangent || across.x >= maxTangent) return false;
  // The houses in front of the whole box, and the greatest height that its upper edge reaches on the screen
  const auto& row = heights[size_t(std::ranges::upper_bound(distances, depth.x) - distances.begin()) - 1];
  const float heightAboveEye = box.high.y - eye.y, highest = heightAboveEye / (heightAboveEye > 0 ? depth.x : depth.y);
  const auto column = [](float x) {
    return std::clamp(int((x + maxTangent) / (2 * maxTangent) * columns), 0, columns - 1);
  };
  return std::all_of(row.begin() + column(across.x), row.begin() + column(across.y) + 1,
                     [&](float height) { return height >= highest; });
}

}  // namespace engine
