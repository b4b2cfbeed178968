#include "game/driving/vehicles/kit/VKX_Chassis.h"

REGISTER(VKX_Chassis)

void VKX_Chassis::OnCreate() { car = object->GetInParents<VKX_CarControllerV3>(Inactive::Include); }

void VKX_Chassis::OnFixedUpdate() {
  if (!car || !car->rigid) return;
  const vec3 now = car->rigid->Velocity();
  const vec3 pull =
      glm::inverse(car->transform->WorldRotation()) * (now - std::exchange(velocity, now)) / Time::fixedStep;
  const vec3 angles(-pull.z * pitchPerForce, 0, pull.x * rollPerForce);
  wanted = Lerp(wanted, glm::clamp(angles, -most, most), 0.25f);  // single steps jolt
}

void VKX_Chassis::OnUpdate() {
  lean = Lerp(lean, wanted, Clamp01(9 * Time::delta));
  transform->SetAngles(lean);
}
