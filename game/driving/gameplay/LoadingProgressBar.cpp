#include "game/driving/gameplay/LoadingProgressBar.h"

#include "engine/draw/View.h"
#include "game/driving/gameplay/LevelManager.h"

REGISTER(LoadingProgressBar)

void LoadingProgressBar::UpdateProgress(float progress, const std::string& overrideText) {
  targetFraction = progress * ownShare;
  LoadingScreen::UpdateProgress(progress, overrideText);
}

// The next scene is empty at first and then loads the garage or the city. This screen covers it until that is done.
void LoadingProgressBar::ShowComplete() {
  constexpr float timeout = 10;  // seconds
  // Fraction of the bar per second. Keeps it moving, since scenes report little progress.
  constexpr float creep = 0.15f;
  object->KeepAcrossScenes();
  Run([this]() -> Routine {
    const double began = Time::RealNow();
    for (; !View::AwaitWorld() && Time::RealNow() - began < timeout; co_await NextFrame())
      targetFraction = std::min(targetFraction + creep * Time::unscaledDelta, 1.f);
    for (; LevelManager::Available() && LevelManager::Instance()->IsLoadingScreenVisible(); co_await NextFrame())
      targetFraction = std::max(Lerp(ownShare, 1.f, LevelManager::Instance()->LoadingProgress()),
                                std::min(targetFraction + creep * Time::unscaledDelta, 1.f));
    Destroy(object);
  });
}

void LoadingProgressBar::OnEnable() { targetFraction = shownFraction = 0; }

// Progress comes in jumps; the bar follows it smoothly and never goes back.
void LoadingProgressBar::OnUpdate() {
  shownFraction = std::max(shownFraction, Lerp(shownFraction, targetFraction, Clamp01(8 * Time::unscaledDelta)));
  if (!progressFillingBar || !progressArrows || !barMask) return;
  progressFillingBar->amount = shownFraction;
  progressArrows->SetAt({barMask->Extent().x * shownFraction, 0});
}
