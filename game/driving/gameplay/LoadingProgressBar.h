#pragma once
#include "game/shared/startup/LoadingScreen.h"

// The loading screen of the driving game: a bar with arrows that move along at its end.
class LoadingProgressBar : public StandardUI::LoadingScreen {
 public:
  Ref<Image> progressFillingBar;
  Ref<Rect> progressArrows, barMask;
  float ownShare = 1;  // fraction of the bar that this scene fills while it loads; the next scene fills the rest

  void UpdateProgress(float progress, const std::string& overrideText) override;
  void ShowComplete() override;
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(LoadingProgressBar, StandardUI::LoadingScreen, progressFillingBar, progressArrows, barMask, ownShare)

 private:
  float targetFraction = 0, shownFraction = 0;
};
