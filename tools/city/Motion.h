#pragma once
#include "engine/assets/MeshBuilder.h"

// How the shaders move a vertex (content/shaders/common.glsl).
struct Motion {
  float sway = 0;   // centimetres that it sways in the wind, from 0 to 255
  float jump = 0;   // centimetres that it jumps in a cheering crowd, from 0 to 255
  float delay = 0;  // compared with the rest of the object, as a fraction of one movement
};

// Sets the motion of all vertices from `first` on. `motionAt` returns it for a position, so that vertices at the same
// position stay together. The movement starts at a different time for each `origin`, so that objects don't move in
// step.
template <class How>
void SetMotion(engine::MeshBuilder& mesh, size_t first, engine::vec3 origin, How motionAt) {
  const float phase = origin.x * 0.37f + origin.z * 0.61f;
  for (size_t i = first; i < mesh.vertices.size(); ++i) {
    engine::Vertex& vertex = mesh.vertices[i];
    const Motion motion = motionAt(vertex.position);
    const float cycle = phase - motion.delay;
    vertex.data[1] = uint8_t(glm::clamp(motion.sway, 0.f, 255.f));
    vertex.data[2] = uint8_t((cycle - std::floor(cycle)) * 255.99f);
    vertex.data[3] = uint8_t(glm::clamp(motion.jump, 0.f, 255.f));
  }
}

// The motion of something that is rooted in the ground. It sways more towards the top, by up to `maxSway` centimetres.
inline auto Bending(engine::vec3 foot, float height, float maxSway) {
  return [=](engine::vec3 position) {
    const float fraction = engine::Clamp01((position.y - foot.y) / height);
    return Motion{.sway = maxSway * fraction * fraction};
  };
}
