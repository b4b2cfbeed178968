#include "engine/physics/ConstantForce.h"

namespace engine {

REGISTER(ConstantForce)

// What rests is left asleep.
void ConstantForce::OnFixedUpdate() {
  if (torque == vec3(0)) return;
  if (RigidBody* body = object->Get<RigidBody>()) body->AddTorque(torque);
}

}  // namespace engine
