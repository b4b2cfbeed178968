#include "engine/physics/ConstantForce.h"

namespace engine {

REGISTER(ConstantForce)

void ConstantForce::OnFixedUpdate() {
  if (torque == vec3(0)) return;  // AddTorque() would wake up a sleeping body
  if (RigidBody* body = object->Get<RigidBody>()) body->AddTorque(torque);
}

}  // namespace engine
