#pragma once
#include "engine/assets/MeshBuilder.h"

// How the shaders move a vertex (content/shaders/common.glsl).
struct Motion {
  float sway = 0, jump = 0;  // centimetres: in the wind, and of somebody who cheers; 0 to 255
  float late = 0;            // behind the rest of the thing, as a share of one move
};

// Moves all vertices since `first`. `how` tells the motion at a place, so that corners that touch stay together.
// Things do not move in step: where one stands decides about its time.
template <class How>
void Move(engine::MeshBuilder& mesh, size_t first, engine::vec3 thing, How how) {
  const float own = thing.x * 0.37f + thing.z * 0.61f;
  for (size_t i = first; i < mesh.vertices.size(); ++i) {
    engine::Vertex& vertex = mesh.vertices[i];
    const Motion motion = how(vertex.position);
    const float turns = own - motion.late;
    vertex.data[1] = uint8_t(glm::clamp(motion.sway, 0.f, 255.f));
    vertex.data[2] = uint8_t((turns - std::floor(turns)) * 255.99f);
    vertex.data[3] = uint8_t(glm::clamp(motion.jump, 0.f, 255.f));
  }
}

// What is rooted in the ground gives way the more, the higher it is.
inline auto Bending(engine::vec3 foot, float height, float most) {
  return [=](engine::vec3 place) {
    const float share = engine::Clamp01((place.y - foot.y) / height);
    return Motion{.sway = most * share * share};
  };
}
