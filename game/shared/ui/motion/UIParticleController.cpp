#include "game/shared/ui/motion/UIParticleController.h"

REGISTER(UIParticleController)

void UIParticleController::OnCreate() {
  for (const CanvasParticles* particles : object->AllInChildren<CanvasParticles>(Inactive::Include))
    particleDuration = std::max(particleDuration, particles->duration + particles->LongestLife());
}

Routine UIParticleController::DeactivateWhenDone() {
  for (float elapsed = 0; elapsed < particleDuration; elapsed += Time::delta) co_await EndOfFrame();
  object->SetActive(false);
  onRewardShown(this);
}
