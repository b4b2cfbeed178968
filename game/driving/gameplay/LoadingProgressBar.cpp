#include "game/driving/gameplay/LoadingProgressBar.h"

#include "engine/draw/View.h"
#include "game/driving/gameplay/LevelManager.h"

REGISTER(LoadingProgressBar)

void LoadingProgressBar::UpdateProgress(float progress, const std::string& overrideText) {
  wanted = progress * ownShare;
  LoadingScreen::UpdateProgress(progress, overrideText);
}

// The next scene is empty at first and then loads the garage or the city. This screen covers it until that is done.
void LoadingProgressBar::ShowComplete() {
  constexpr float longest = 10;   // seconds
  constexpr float creep = 0.15f;  // fraction of the bar per second, since scenes report little progress
  object->KeepAcrossScenes();
  Run([this]() -> Routine {
    const double began = Time::RealNow();
    for (; !View::AwaitWorld() && Time::RealNow() - began < longest; co_await NextFrame())
      wanted = std::min(wanted + creep * Time::unscaledDelta, 1.f);
    for (; LevelManager::Available() && LevelManager::Instance()->IsLoadingScreenVisible(); co_await NextFrame())
      wanted = std::max(Lerp(ownShare, 1.f, LevelManager::Instance()->LoadingProgress()),
                        std::min(wanted + creep * Time::unscaledDelta, 1.f));
    Destroy(object);
  });
}

void LoadingProgressBar::OnEnable() { wanted = shown = 0; }

// Progress comes in jumps; the bar follows it smoothly and never goes back.
void LoadingProgressBar::OnUpdate() {
  shown = std::max(shown, Lerp(shown, wanted, Clamp01(8 * Time::unscaledDelta)));
  if (!progressFillingBar || !progressArrows || !barMask) return;
  progressFillingBar->amount = shown;
  progressArrows->SetAt({barMask->Extent().x * shown, 0});
}
