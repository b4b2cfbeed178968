#include "game/driving/missions/props/Rotate.h"

REGISTER(Rotate)

void Rotate::OnUpdate() {
  constexpr float degreesPerFrame = 8;
  transform->SetRotation(transform->Rotation() * FromEuler({0, degreesPerFrame, 0}));
}
