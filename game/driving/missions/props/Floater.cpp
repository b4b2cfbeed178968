#include "game/driving/missions/props/Floater.h"

REGISTER(Floater)

void Floater::OnStart() {
  randomOffset = useRandomOffset ? Random::Range(0, 10) : 0;
  posOffset = transform->Position() + vec3(staticOffset, staticOffset, 0);
}

void Floater::OnUpdate() {
  const float turn = float(randomOffset) + frequency * float(Time::fixedNow) / timeScaleDivide * pi;
  const float away = amplitude * std::sin(turn) * flipFloat;
  transform->SetPosition(posOffset + vec3(useX ? away : 0, useY ? away : 0, 0));
}
