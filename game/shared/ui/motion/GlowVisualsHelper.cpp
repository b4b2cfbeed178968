#include "game/shared/ui/motion/GlowVisualsHelper.h"

#include "engine/motion/Animator.h"

REGISTER(GlowVisualsHelper)

void GlowVisualsHelper::ActivateGlow() {
  for (const auto& glow : GlowObjects) {
    if (!glow) continue;
    Animator* animator = glow->ActiveSelf() ? glow->Get<Animator>() : nullptr;
    if (animator) animator->Play(animator->State());
    glow->SetActive(true);
  }
}
