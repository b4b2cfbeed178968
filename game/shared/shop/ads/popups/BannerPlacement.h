#pragma once
#include "game/Game.h"

// Components that show or hide the ad banner while a screen is open. Add them to the screen's object. Not used so far.

// Hides the banner, and shows it again when the screen is closed, unless content keeps it hidden.
class HideBannerWhenEnable : public Component {
 public:
  bool HideBannerInLandScape = true, HideBannerInPortrait = true;
  bool keepBannerHidingAfterCloseOnPhone = false, keepBannerHidingAfterCloseOnTablet = false;

  bool ShouldHideBanner() const;
  void CheckToHideBanner();

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(HideBannerWhenEnable, Component, HideBannerInLandScape, HideBannerInPortrait,
          keepBannerHidingAfterCloseOnPhone, keepBannerHidingAfterCloseOnTablet)
};

namespace standardmodules::Scripts {

// Shows the banner on the devices that content chooses, and hides it again when the screen is closed, unless content
// keeps it visible.
class ShowBannerWhenEnable : public Component {
 public:
  bool showBannerWhenEnabledOnPhone = false, showBannerWhenEnabledOnTablet = false;
  bool keepBannerShownAfterCloseOnPhone = false, keepBannerShownAfterCloseOnTablet = false;

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(ShowBannerWhenEnable, Component, showBannerWhenEnabledOnPhone, showBannerWhenEnabledOnTablet,
          keepBannerShownAfterCloseOnPhone, keepBannerShownAfterCloseOnTablet)
};

}  // namespace standardmodules::Scripts

namespace StandardModule {

// Moves a panel up, so that it is above the banner.
class AdPanel : public Component {
 public:
  static int GetBannerHeight();                       // for this screen, in pixels
  static int GetBannerHeight(int height, float dpi);  // `height` in pixels
  void OnStart() override;
  MEMBERS(AdPanel, Component)
};

}  // namespace StandardModule
