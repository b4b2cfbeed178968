#pragma once
#include "engine/base/Random.h"
#include "engine/navigation/Navigation.h"

namespace engine {

// A random position in these areas. Every square metre is equally likely.
inline vec3 RandomPosition(uint32_t areas) {
  const std::vector<vec3> corners = Navigation::Triangles(areas);
  vec3 chosen(NAN);
  float sizeSoFar = 0;
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    const vec3 a = corners[i], ab = corners[i + 1] - a, ac = corners[i + 2] - a;
    const float size = glm::length(glm::cross(ab, ac));
    sizeSoFar += size;
    if (Random::Value() * sizeSoFar >= size) continue;  // the larger a triangle, the more likely it is picked
    const float u = Random::Value(), v = Random::Value();
    chosen = u + v < 1 ? a + ab * u + ac * v : a + ab * (1 - u) + ac * (1 - v);
  }
  return chosen;
}

}  // namespace engine
