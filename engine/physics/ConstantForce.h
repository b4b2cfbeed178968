#pragma once
#include "engine/physics/RigidBody.h"

namespace engine {

// Applies a torque about the world's axes to the body of its object.
class ConstantForce : public Component {
 public:
  vec3 torque{0};

  void OnFixedUpdate() override;
  MEMBERS(ConstantForce, Component, torque)
};

}  // namespace engine
