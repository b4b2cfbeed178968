#include "game/shared/ui/motion/RandomFade.h"

REGISTER(RandomFade)

void RandomFade::OnStart() {
  imageToFade = Get<Image>();
  currentDuration = Random::Range(minFadeDuration, maxFadeDuration);
}

void RandomFade::OnUpdate() {
  if (!imageToFade) return;
  currentTime += Time::delta;
  if (currentTime >= currentDuration) {
    fadeIn = !fadeIn;
    currentTime = 0;
    currentDuration = Random::Range(minFadeDuration, maxFadeDuration);
  }
  const float fraction = currentTime / currentDuration;
  imageToFade->colour.value.a = fadeIn ? fraction : 1 - fraction;
}
