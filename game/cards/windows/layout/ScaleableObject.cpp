#include "game/cards/windows/layout/ScaleableObject.h"

REGISTER(ScaleableObject)

void ScaleableObject::ScaleObject(bool scaleIn) {
  if (!object->Active() || !scaleObject) return;
  StopRoutines();
  Run(Scale(scaleIn));
}

Routine ScaleableObject::Scale(bool scaleIn) {
  scaleObject->SetScale(vec3(scaleIn ? 0 : 1));
  float elapsed = 0, progress = 0;
  while (progress < 1) {
    elapsed += Time::delta;
    progress = scaleLength > 0 ? Clamp01(elapsed / scaleLength) : 1;
    scaleObject->SetScale(vec3(scaleCurve.At(scaleIn ? progress : 1 - progress)));
    co_await EndOfFrame{};
  }
  scaleObject->SetScale(vec3(scaleIn ? 1 : 0));
}
