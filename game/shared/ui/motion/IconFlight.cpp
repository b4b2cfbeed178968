#include "game/shared/ui/motion/IconFlight.h"

REGISTER(LerpAndAnimateInstance)
REGISTER(LerpAndAnimateHelper)
REGISTER(LerpAndAnimateSpawner)

void LerpAndAnimateSpawner::SpawnLerpingObject() {
  if (!iconTemplate) return;
  SceneObject* icon = Copy(iconTemplate.Get(), parentForInstance ? parentForInstance.Get() : object);
  icon->SetActive(true);
  IconFlight iconFlight = flight;
  if (const auto* overrides = icon->Get<LerpAndAnimateHelper>()) {
    if (overrides->overrideStartLocation && overrides->startLocation)
      iconFlight.startLocation = overrides->startLocation;
    if (overrides->overrideFinishLocation && overrides->finishLocation)
      iconFlight.finishLocation = overrides->finishLocation;
  }
  if (auto* instance = icon->Get<LerpAndAnimateInstance>()) instance->Setup(iconFlight);
}

Routine LerpAndAnimateInstance::Fly() {
  const auto positionOf = [](const Ref<Transform>& location) { return location ? location->WorldPosition() : vec3(0); };
  if (flight.startLocation) transform->SetWorldPosition(positionOf(flight.startLocation));
  if (flight.spawnToLerpDelay > 0) co_await Seconds(flight.spawnToLerpDelay);

  isLerping = true;
  const vec3 start = positionOf(flight.startLocation), end = positionOf(flight.finishLocation);
  for (float elapsed = 0; elapsed < flight.lerpDuration; elapsed += Time::delta) {
    transform->SetWorldPosition(Lerp(start, end, Clamp01(flight.lerpCurve.At(elapsed / flight.lerpDuration))));
    co_await NextFrame();
  }
  transform->SetWorldPosition(end);
  isLerping = false;

  if (flight.useAnimator) {
    co_await Seconds(flight.animatorDelay);
    AssignAnimator(*object);
  }
  if (!object->Active()) Destroy(object);  // its animation has hidden it immediately
}

void LerpAndAnimateInstance::AssignAnimator(SceneObject& obj) const {
  if (!flight.animatorController) return;
  Animator* animator = obj.Get<Animator>();
  if (!animator) animator = obj.Add<Animator>();
  animator->SetEnabled(false);  // so that it restarts with the new clips
  animator->clips = flight.animatorController;
  animator->SetEnabled(true);
}
