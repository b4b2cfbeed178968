#include "game/driving/screens/SlideInBanner.h"

#include "engine/interface/Rect.h"
#include "game/driving/gameplay/LevelManager.h"

REGISTER(SlideInBanner)

void SlideInBanner::SlideIn() {
  const LevelManager* level = LevelManager::IfAvailable();
  sliding.Stop();
  if (level && level->isLevelLoaded)
    sliding = Run(Slide());
  else
    static_cast<Rect&>(*transform).SetAt(vec2(0));
}

Routine SlideInBanner::Slide() {
  constexpr float seconds = 0.3f;
  Rect& banner = static_cast<Rect&>(*transform);
  for (float elapsed = 0; elapsed < seconds; elapsed += Time::delta) {
    banner.SetAt({-banner.Extent().x * (1 - elapsed / seconds), banner.At().y});
    co_await EndOfFrame();
  }
  banner.SetAt(vec2(0));
}
