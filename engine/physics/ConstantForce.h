#pragma once
#include "engine/physics/RigidBody.h"

namespace engine {

// Turns the body of its object about the world's axes, while it is enabled.
class ConstantForce : public Component {
 public:
  vec3 torque{0};

  void OnFixedUpdate() override;
  MEMBERS(ConstantForce, Component, torque)
};

}  // namespace engine
