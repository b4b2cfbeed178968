#include "engine/physics/ConstantForce.h"

namespace engine {

REGISTER(ConstantForce)

// Without a torque a resting body is left asleep.
void ConstantForce::OnFixedUpdate() {
  if (torque == vec3(0)) return;
  if (RigidBody* body = object->Get<RigidBody>()) body->AddTorque(torque);
}

}  // namespace engine
