#pragma once
#include "game/Game.h"

// A screen that can keep a strip free at the bottom for a banner ad. Not used so far.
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
