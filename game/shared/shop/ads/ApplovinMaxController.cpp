#include "game/shared/shop/ads/ApplovinMaxController.h"

#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdEventGUIPrinter.h"
#include "game/shared/shop/ads/ApplovinMaxAdEventListener.h"
#include "services/Consent.h"
#include "services/Settings.h"

namespace Qv::ApplovinMax {
namespace {

using Printer = AdEventGUIPrinter;

// Whether the player has agreed to personalised ads. Empty if they didn't have to be asked.
std::optional<bool> PersonalisationConsent() {
  const auto purposes = Consent::Value("IABTCF_PurposeConsents");
  if (!purposes) return {};
  return purposes->find('1') != std::string::npos;  // one digit for each purpose; 1: the player agreed
}

}  // namespace

ApplovinMaxController& ApplovinMaxController::Instance() {
  static ApplovinMaxController instance;
  auto& listener = instance.applovinMaxAdEventListener;
  if (!listener) listener = Find<ApplovinMaxAdEventListener>(Inactive::Include);
  if (!listener) {
    SceneObject* object = new SceneObject("ApplovinMaxAdEventListener");
    object->tag = object->name;
    listener = object->Add<ApplovinMaxAdEventListener>();
  }
  return instance;
}

void ApplovinMaxController::Init(const std::string& banner, const std::string& interstitial,
                                 const std::string& rewarded, BannerPlace place, Colour background,
                                 Action<> initialized) {
  if (Ads::Started()) return LogError("Applovin already initiazlied, returning! But check why its been called twice");
  Printer::Say(&Printer::sdkStatus, "Applovin Init");
  onAdSDKInitialized = std::move(initialized);
  bannerAdUnitID = banner;
  interstitialAdUnitID = interstitial;
  rewardedAdUnitID = rewarded;
  bannerPosition = place;
  bannerBGColor = background;
  Ads::SetConsent(PersonalisationConsent());
  App::Run(StartService());
}

// Tries again until the service has started, because the player may be offline.
Routine ApplovinMaxController::StartService() {
  constexpr float retryDelay = 10;  // seconds
  for (;;) {
    const auto start = Ads::Start(Settings::Text("ads.key"), {bannerAdUnitID, interstitialAdUnitID, rewardedAdUnitID});
    co_await Until([start] { return start.Done(); });
    if (start.Succeeded() && start.Value()) break;
    const bool isKeyMissing = start.Succeeded();  // trying again wouldn't help
    LogError("[Ads] the service did not start: {}", isKeyMissing ? "no key" : start.Error());
    if (isKeyMissing) co_return;
    co_await RealSeconds(retryDelay);
    co_await Until(&Device::IsOnline);
  }
  applovinMaxAdEventListener->OnSdkInitializedEvent();
  OnSdkInitializedEvent();
}

void ApplovinMaxController::OnSdkInitializedEvent() {
  ApplovinMaxLogger::Log("Applovin sdk initialized");
  Ads::SetMuted(true);
  onAdSDKInitialized();
  if (bannerAdUnitID.empty()) ApplovinMaxLogger::Log("No banner ad unit to Init banner");
  if (interstitialAdUnitID.empty()) ApplovinMaxLogger::Log("No interstitial ad unit to Init interstitial");
  if (rewardedAdUnitID.empty()) ApplovinMaxLogger::Log("No rewarded ad unit to Init rewarded");
}

// Banners

bool ApplovinMaxController::HasBanner() const {
  if (Ads::Started() && !bannerAdUnitID.empty()) return true;
  ApplovinMaxLogger::Log(Ads::Started() ? "No banner ad unit to Init banner" : "Applovin is not initialized yet.");
  return false;
}

void ApplovinMaxController::RequestBannerAd() {
  if (!ThisRun().showAds) return LogWarning("Ads not allowed. VIP user.");
  if (!HasBanner()) {
    if (Ads::Started()) bannerStatus = AdStatus::NoFill;
    return;
  }
  RequestMaxBannerAd(true);
  bannerStatus = AdStatus::Requested;
  ApplovinMaxLogger::Log("Ads - Sent banner request");
}

void ApplovinMaxController::RequestMaxBannerAd(bool showBanner) {
  Ads::CreateBanner(bannerAdUnitID, bannerPosition, bannerBGColor);
  Printer::Say(&Printer::bannerStatus, "Banner requested");
  if (showBanner) Ads::ShowBanner(bannerAdUnitID, true);
}

void ApplovinMaxController::HideBanner(bool hide) {
  if (!HasBanner()) return;
  const Printer* printer = Printer::IfAvailable();
  const bool loaded = printer && printer->bannerStatus.find(Printer::loaded) != std::string::npos;
  // While the banner is shown, keep its network's name, which the event listener has written.
  if (hide || !loaded) Printer::Say(&Printer::bannerStatus, hide ? "hide banner" : "show banner");
  Ads::ShowBanner(bannerAdUnitID, !hide);
}

void ApplovinMaxController::DestroyBannerAd() {
  if (!HasBanner()) return;
  Printer::Say(&Printer::bannerStatus, "Banner destroyed");
  Ads::DestroyBanner(bannerAdUnitID);
}

float ApplovinMaxController::GetBannerAdHeightPixels() const {
  constexpr float unitsPerInch = 160;
  if (!Ads::Started() || bannerAdUnitID.empty()) return -1;
  const float dpi = Screen::DotsPerInch();
  return Ads::BannerHeight() * (dpi > 0 ? dpi / unitsPerInch : 1);
}

// Interstitials, shown between races

bool ApplovinMaxController::IsInterstitialLoaded() const {
  const bool ready = Ads::Started() && Ads::Ready(AdKind::Interstitial, interstitialAdUnitID);
  if (!Ads::Started())
    ApplovinMaxLogger::Log("IsInterstitialLoaded called, but init is false");
  else if (interstitialAdUnitID.empty())
    ApplovinMaxLogger::Log("IsInterstitialLoaded called, but the unit is null or empty");
  else
    ApplovinMaxLogger::Log(fmt::format("Checking if {} is ready: {}", interstitialAdUnitID, ready));
  return ready;
}

void ApplovinMaxController::LoadInterstitial() {
  if (!Ads::Started()) return ApplovinMaxLogger::Log("Applovin is not initialized yet.");
  if (interstitialAdUnitID.empty()) {
    interstitialStatus = AdStatus::NoFill;
    return ApplovinMaxLogger::Log("No interstitial ad unit to Init interstitial");
  }
  if (IsInterstitialLoaded()) return ApplovinMaxLogger::Log("interstitial already loaded");
  RequestMAXInterstitial();
  ApplovinMaxLogger::Log("Ads - Requested interstitial");
  interstitialStatus = AdStatus::Requested;
}

void ApplovinMaxController::RequestMAXInterstitial() {
  Printer::Say(&Printer::interstitialStatus, "RequestMAXInterstitial");
  Ads::Load(AdKind::Interstitial, interstitialAdUnitID);
}

AdCheckResult ApplovinMaxController::ShowInterstitialAd() {
  if (!Ads::Started()) return AdCheckResult::SDKNotInit;
  if (interstitialAdUnitID.empty()) {
    interstitialStatus = AdStatus::NoFill;
    return AdCheckResult::NO_AD_UNIT_ID;
  }
  if (!IsInterstitialLoaded()) {
    ApplovinMaxLogger::Log("Interstitial ad not loaded");
    return AdCheckResult::NO_AD_LOADED;
  }
  applovinMaxAdEventListener->RefreshCachedDaysSinceInstall();
  Ads::Show(AdKind::Interstitial, interstitialAdUnitID);
  return AdCheckResult::ShowAds;
}

// Rewarded ads

bool ApplovinMaxController::IsRewardedLoaded() const {
  return Ads::Started() && !rewardedAdUnitID.empty() && Ads::Ready(AdKind::Rewarded, rewardedAdUnitID);
}

void ApplovinMaxController::LoadRewardedAd() {
  if (!Ads::Started() || rewardedAdUnitID.empty()) return ApplovinMaxLogger::Log("No rewarded ad can be loaded");
  Printer::Say(&Printer::rewardedStatus, "LoadRewardedAd");
  Ads::Load(AdKind::Rewarded, rewardedAdUnitID);
}

AdCheckResult ApplovinMaxController::ShowRewardedAd(const StandardModule::PlayerStat* info) {
  if (!Ads::Started()) return AdCheckResult::SDKNotInit;
  if (rewardedAdUnitID.empty()) return AdCheckResult::NO_AD_UNIT_ID;
  if (!IsRewardedLoaded()) {
    ApplovinMaxLogger::Log("rewarded ad not loaded");
    return AdCheckResult::NO_AD_LOADED;
  }
  applovinMaxAdEventListener->SetSource(info);
  applovinMaxAdEventListener->RefreshCachedDaysSinceInstall();
  Ads::Show(AdKind::Rewarded, rewardedAdUnitID);
  return AdCheckResult::ShowAds;
}

void ApplovinMaxController::OnApplicationFocus(bool) const {
  if (!Ads::Started())
    ApplovinMaxLogger::Log("Applovin is not initialized yet. OnApplicationFocus");
  else if (!applovinMaxAdEventListener)
    ApplovinMaxLogger::Log("Applovin event listener not found OnApplicationFocus");
}

void ApplovinMaxLogger::Log(const std::string& message) {
  if (ShowLogs()) engine::Log("ApplovinMax : {}", message);
}
bool ApplovinMaxLogger::ShowLogs() {
  if (!_showLogs) _showLogs = QvPrefs::GetInt("ShowQvAdsLogs") == 1;
  return *_showLogs;
}

}  // namespace Qv::ApplovinMax
