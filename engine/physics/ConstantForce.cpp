#include "engine/physics/ConstantForce.h"

namespace engine {

REGISTER(ConstantForce)

// A torque of 0 must not wake up a sleeping body.
void ConstantForce::OnFixedUpdate() {
  if (torque == vec3(0)) return;
  if (RigidBody* body = object->Get<RigidBody>()) body->AddTorque(torque);
}

}  // namespace engine
