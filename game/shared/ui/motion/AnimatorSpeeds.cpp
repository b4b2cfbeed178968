#include "game/shared/ui/motion/AnimatorSpeeds.h"

#include "engine/motion/Animator.h"

REGISTER(AnimatorRandomize)
REGISTER(AnimatorSpeedAdjust)

void AnimatorRandomize::OnStart() {
  if (Animator* clips = Get<Animator>()) clips->SetNumber("speedModifier", Random::Range(0.85f, 1.25f));
}
void AnimatorSpeedAdjust::OnStart() {
  if (Animator* clips = Get<Animator>()) clips->SetNumber("speedModifier", timeAdjust * speedModifier);
}
