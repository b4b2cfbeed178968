#pragma once
#include "game/Game.h"

// Not used so far.

// Whether the banner is shown while a screen is open. These components are added to the object of the screen.

// Hides the banner. Closing the screen shows it again, unless it is to stay hidden.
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

// Shows the banner. Closing the screen hides it again, unless it is to stay.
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

// A panel that lies above the banner.
class AdPanel : public Component {
 public:
  static int GetBannerHeight();                        // of this screen, pixels
  static int GetBannerHeight(int height, float dots);  // of any: its height in pixels, dots per inch
  void OnStart() override;
  MEMBERS(AdPanel, Component)
};

}  // namespace StandardModule
