#include "game/shared/shop/ads/popups/BannerPlacement.h"

#include "engine/platform/Screen.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(HideBannerWhenEnable)
REGISTER(standardmodules::Scripts::ShowBannerWhenEnable)
REGISTER(StandardModule::AdPanel)

namespace {

// By the size and shape of the screen. A device that does not report its size counts as a phone.
bool IsTablet() {
  const ivec2 size = Screen::Size();
  const float dots = Screen::DotsPerInch();
  return dots > 0 && DeviceInfo::IsTablet(size.x, size.y, dots);
}
bool OnThisDevice(bool phone, bool tablet) { return IsTablet() ? tablet : phone; }

}  // namespace

bool HideBannerWhenEnable::ShouldHideBanner() const {
  return Screen::Upright() ? HideBannerInPortrait : HideBannerInLandScape;
}

void HideBannerWhenEnable::CheckToHideBanner() {
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (ads && ShouldHideBanner()) ads->HideBanner(true);
}

// A banner that is loaded or shown meanwhile is hidden again.
void HideBannerWhenEnable::OnEnable() {
  Log("Banner is hidden when this component is active");
  CheckToHideBanner();
  Hear(Screen::changed, &HideBannerWhenEnable::CheckToHideBanner);
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (!ads) return;
  Hear(ads->OnBannerLoadedCallback, &HideBannerWhenEnable::CheckToHideBanner);
  Hear(ads->OnBannerShownCallback, &HideBannerWhenEnable::CheckToHideBanner);
}

void HideBannerWhenEnable::OnDisable() {
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    ads->HideBanner(OnThisDevice(keepBannerHidingAfterCloseOnPhone, keepBannerHidingAfterCloseOnTablet));
}

namespace standardmodules::Scripts {

void ShowBannerWhenEnable::OnEnable() {
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (!ads) return;
  Log("Banner may be shown when this component is active");
  if (OnThisDevice(showBannerWhenEnabledOnPhone, showBannerWhenEnabledOnTablet)) ads->HideBanner(false);
}
void ShowBannerWhenEnable::OnDisable() {
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    ads->HideBanner(!OnThisDevice(keepBannerShownAfterCloseOnPhone, keepBannerShownAfterCloseOnTablet));
}

}  // namespace standardmodules::Scripts

namespace StandardModule {

void AdPanel::OnStart() { transform->SetPosition(transform->Position() + vec3(0, GetBannerHeight(), 0)); }
int AdPanel::GetBannerHeight() { return GetBannerHeight(Screen::Size().y, Screen::DotsPerInch()); }
int AdPanel::GetBannerHeight(int height, float dots) {
  constexpr float dotsPerUnit = 160;
  constexpr struct {
    int screenUpTo, banner;  // units
  } steps[] = {{400, 32}, {720, 50}, {std::numeric_limits<int>::max() / 1000, 90}};
  // The last step is for all larger screens; times the unit it must still be a whole number.
  const int unit = int(std::nearbyint(dots / dotsPerUnit));  // halves to the even one
  for (const auto& step : steps)
    if (height <= step.screenUpTo * unit) return step.banner * unit;
  return 0;
}

}  // namespace StandardModule
