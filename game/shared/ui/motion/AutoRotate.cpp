#include "game/shared/ui/motion/AutoRotate.h"

REGISTER(AutoRotate)

void AutoRotate::OnUpdate() {
  const vec3 rotation(rotateX, rotateY, rotateZ);
  transform->SetRotation(transform->Rotation() * quat(glm::radians(rotation * speed * Time::delta)));
}
