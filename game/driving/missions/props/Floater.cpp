#include "game/driving/missions/props/Floater.h"

REGISTER(Floater)

void Floater::OnStart() {
  randomOffset = useRandomOffset ? Random::Range(0, 10) : 0;
  posOffset = transform->Position() + vec3(staticOffset, staticOffset, 0);
}

void Floater::OnUpdate() {
  const float phase = float(randomOffset) + frequency * float(Time::fixedNow) / timeScaleDivide * pi;
  const float offset = amplitude * std::sin(phase) * flipFloat;
  transform->SetPosition(posOffset + vec3(useX ? offset : 0, useY ? offset : 0, 0));
}
