#pragma once
#include "engine/interface/Rect.h"
#include "engine/platform/Screen.h"
#include "game/Game.h"

// Components that fit a screen to the safe area and to a banner ad. Not used so far.

// Fits a panel to the safe area of the screen when FixIPhoneX() is called. `SafeArea` does that automatically.
class FitToSafeArea : public Component {
 public:
  static constexpr bool isUI = true;
  void FixIPhoneX();
  void ApplySafeArea(ScreenArea area);
  void ApplyIPhoneXFix() { gamePanel = Rect::Of(object); }  // required by FixIPhoneX()
  void OnStart() override { ApplyIPhoneXFix(); }
  MEMBERS(FitToSafeArea, Component, FixIPhoneX)

 private:
  Ref<Rect> gamePanel;
  ScreenArea LastSafeArea;
};

// A screen that can keep a strip free at the bottom for a banner ad.
class ScreenController : public Component {
 public:
  static constexpr bool isUI = true;
  Colour bannerPlacementColor;
  float bannerSize = 0;  // pixels; 0 = the usual height of a banner
  Ref<SceneObject> adPlacement;

  void SetupScreenToShowBannerAds();
  void OnAdsRemoved();
  float BannerHeightInPixels();
  virtual void Initialize() {}
  void OnStart() override { Initialize(); }
  MEMBERS(ScreenController, Component, bannerPlacementColor, bannerSize, SetupScreenToShowBannerAds, OnAdsRemoved)
};
