#include "game/shared/shop/ads/popups/BannerPlacement.h"

#include "engine/platform/Screen.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(HideBannerWhenEnable)
REGISTER(standardmodules::Scripts::ShowBannerWhenEnable)
REGISTER(StandardModule::AdPanel)

namespace {

// Depends on the size and shape of the screen. A device that doesn't report its resolution counts as a phone.
bool IsTablet() {
  const ivec2 size = Screen::Size();
  const float dpi = Screen::DotsPerInch();
  return dpi > 0 && DeviceInfo::IsTablet(size.x, size.y, dpi);
}
bool ForThisDevice(bool phone, bool tablet) { return IsTablet() ? tablet : phone; }

}  // namespace

bool HideBannerWhenEnable::ShouldHideBanner() const {
  return Screen::IsPortrait() ? HideBannerInPortrait : HideBannerInLandScape;
}

void HideBannerWhenEnable::CheckToHideBanner() {
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (ads && ShouldHideBanner()) ads->HideBanner(true);
}

// Hides the banner now, and again whenever one is loaded or shown.
void HideBannerWhenEnable::OnEnable() {
  Log("Banner is hidden when this component is active");
  CheckToHideBanner();
  Subscribe(Screen::changed, &HideBannerWhenEnable::CheckToHideBanner);
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (!ads) return;
  Subscribe(ads->OnBannerLoadedCallback, &HideBannerWhenEnable::CheckToHideBanner);
  Subscribe(ads->OnBannerShownCallback, &HideBannerWhenEnable::CheckToHideBanner);
}

void HideBannerWhenEnable::OnDisable() {
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    ads->HideBanner(ForThisDevice(keepBannerHidingAfterCloseOnPhone, keepBannerHidingAfterCloseOnTablet));
}

namespace standardmodules::Scripts {

void ShowBannerWhenEnable::OnEnable() {
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (!ads) return;
  Log("Banner may be shown when this component is active");
  if (ForThisDevice(showBannerWhenEnabledOnPhone, showBannerWhenEnabledOnTablet)) ads->HideBanner(false);
}
void ShowBannerWhenEnable::OnDisable() {
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    ads->HideBanner(!ForThisDevice(keepBannerShownAfterCloseOnPhone, keepBannerShownAfterCloseOnTablet));
}

}  // namespace standardmodules::Scripts

namespace StandardModule {

void AdPanel::OnStart() { transform->SetPosition(transform->Position() + vec3(0, GetBannerHeight(), 0)); }
int AdPanel::GetBannerHeight() { return GetBannerHeight(Screen::Size().y, Screen::DotsPerInch()); }
int AdPanel::GetBannerHeight(int height, float dpi) {
  constexpr float unitsPerInch = 160;
  // The last step is for all larger screens. Multiplied by `pixelsPerUnit`, it must still fit into an int.
  constexpr struct {
    int screenUpTo, banner;  // units of 1/160 inch
  } steps[] = {{400, 32}, {720, 50}, {std::numeric_limits<int>::max() / 1000, 90}};
  const int pixelsPerUnit = int(std::nearbyint(dpi / unitsPerInch));  // halves are rounded to even
  for (const auto& step : steps)
    if (height <= step.screenUpTo * pixelsPerUnit) return step.banner * pixelsPerUnit;
  return 0;  // `dpi` is unknown or very low
}

}  // namespace StandardModule
