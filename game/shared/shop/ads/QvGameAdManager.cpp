#include "game/shared/shop/ads/QvGameAdManager.h"

#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/utilities/DebugExtension.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdEventGUIPrinter.h"
#include "game/shared/shop/ads/AdsTracking.h"
#include "game/shared/shop/ads/ApplovinMaxAdEventListener.h"
#include "game/shared/shop/ads/ApplovinMaxController.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/shop/ads/house/RandomQvAdPrefab.h"
#include "game/shared/shop/ads/popups/PostInterstitialController.h"
#include "services/Consent.h"

// Starts the ad service, and handles the three types of ads. The rules are in AdRules.cpp.

using Qv::ApplovinMax::ApplovinMaxController;

REGISTER(QvGameAdManager)
REGISTER(AdEventGUIPrinter)

namespace {

AdNetworkType Network() { return AdNetworkType(Remote().adNetwork); }
bool UsesMax() { return Network() == AdNetworkType::ApplovinMax; }

// Null if the remote values select another network.
ApplovinMaxController* Max() { return UsesMax() ? &ApplovinMaxController::Instance() : nullptr; }

}  // namespace

void QvGameAdManager::OnCreate() {
  Singleton::OnCreate();
  if (IfAvailable() != this) return;  // a second manager must not count wins again
  StandardModule::PlayerStat::OnSendPlayerStat.Add(this, &QvGameAdManager::CheckForGameWin);
}

void QvGameAdManager::WakeUp(Action<> initialized) {
  onAdSDKInitialized = std::move(initialized);
  StartAdSdk();
  using Assets::standardmodules::Analytics::Ads::PostInterstitialController;
  if (auto* after = PostInterstitialController::IfAvailable()) after->OnAdSdkInit();
}

void QvGameAdManager::StartAdSdk() {
  _adSDKStatus = AdSDKStatus::InitCalled;
  if (!Consent::MayRequestAds()) {
    AdEventGUIPrinter::Say(&AdEventGUIPrinter::sdkStatus, "no consent");
    LogError("[Ads] starting without the player's consent");
  }
  const bool isFirst = IsFirstSession();  // also stores it
  Log("[Ads] start after {:.1f} s, first session: {}", Time::RealNow(), isFirst);
  AndroidANRInfo::Instance().NewStateEvent("startAdSDK");
  showLastInterstitialTime = GameClock::UtcNowTicks();
  Log("starting GameAdManager");

  if (_bannerDict.empty() && _interstitialDict.empty() && _rewardedDict.empty())
    return LogWarning("[Ads] no ad unit is configured");
  if (Network() == AdNetworkType::Admob || Network() == AdNetworkType::IronSource) return;  // not part of this build
  if (!UsesMax()) return LogError("No ad network type defined!!!");
  const auto unit = [](const UnitTable& table) {
    const auto found = table.find(networkName);
    return found == table.end() || found->second.empty() ? std::string() : found->second.front();
  };
  InitApplovinMax(unit(_bannerDict), unit(_interstitialDict), unit(_rewardedDict));
}

void QvGameAdManager::InitApplovinMax(const std::string& banner, const std::string& interstitial,
                                      const std::string& rewarded) {
  AdEventGUIPrinter::Say(&AdEventGUIPrinter::sdkStatus, "InitApplovinMax");
  Log("[Ads] units: banner \"{}\", interstitial \"{}\", rewarded \"{}\"", banner, interstitial, rewarded);
  constexpr BannerPlace places[] = {BannerPlace::Top, BannerPlace::Bottom, BannerPlace::Centre};
  static_assert(std::size(places) == CountUpTo<BannerAdPosition::Center>());  // in the order of BannerAdPosition
  ApplovinMaxController::Instance().Init(banner, interstitial, rewarded, places[int(bannerAdPosition)], bannerBGColor,
                                         {this, &QvGameAdManager::OnAdSDKInitialized});
}

void QvGameAdManager::OnAdSDKInitialized() {
  if (isAdSDKInitialized()) return;
  _adSDKStatus = AdSDKStatus::Initialized;
  onAdSDKInitialized();
  CheckAndRequestAds();
}

void QvGameAdManager::OnFocus(bool focused) {
  if (isAdSDKInitialized()) AdsTracking::Instance()->OnApplicationFocus(focused);
  if (RunningGame() && UsesMax()) ApplovinMaxController::Instance().OnApplicationFocus(focused);
}

void QvGameAdManager::StartGuiPrinter() {
  if (!AdEventGUIPrinter::Available()) (new SceneObject("AdEventsGuiPrinter"))->Add<AdEventGUIPrinter>();
}

// Banners

void QvGameAdManager::LoadBanner() {
  AdsTracking::Instance()->LoadBannerCalled();
  const AdCheckResult result = CheckAndMarkRequested(AdType::Banner, true);
  if (result != AdCheckResult::ShowAds) {
    Log("Not loading banner: {}", GetShowAdsDebug(AdType::Banner, result));
    return AdsTracking::Instance()->OnBannerAfterCheckResult(result);
  }
  if (auto* max = Max()) max->RequestBannerAd();
}

void QvGameAdManager::HideBanner(bool hide) {
  bannerShouldBeVisible = !hide;
  const AdCheckResult result = CheckAndMarkRequested(AdType::Banner, false);
  if (result != AdCheckResult::ShowAds && !hide)
    return Log("Not showing banner: {}", GetShowAdsDebug(AdType::Banner, result));
  if (!RunningGame()) return;
  if (auto* max = Max()) max->HideBanner(hide);
  (hide ? OnBannerHiddenCallback : OnBannerShownCallback).Raise();
}

void QvGameAdManager::DestroyBanner() {
  if (auto* max = Max()) max->DestroyBannerAd();
  OnBannerDestroyed();
}

float QvGameAdManager::GetBannerHeightInPixels() const {
  const auto* max = Max();
  return max ? max->GetBannerAdHeightPixels() : 0;
}

void QvGameAdManager::OnBannerLoaded() {
  AdsTracking::Instance()->OnBannerAdLoadedEvent();
  AdsTracking::Instance()->OnBannerAfterCheckResult(AdCheckResult::ShowAds);
  _bannerLoaded = true;
  HideBanner(!bannerShouldBeVisible);
  OnBannerLoadedCallback.Raise();
}
void QvGameAdManager::OnBannerFailedLoaded(QvAdErrorInfo error) {
  AdsTracking::Instance()->OnBannerAdFailedToLoadEvent(error.errorCode);
}

// Interstitials, shown between races

void QvGameAdManager::loadAvailableInterstitials() {
  const AdCheckResult result = CheckAndMarkRequested(AdType::Interstitial, true);
  if (result != AdCheckResult::ShowAds)
    return Log("Not loading interstitial: {}", GetShowAdsDebug(AdType::Interstitial, result));
  if (auto* max = Max()) max->LoadInterstitial();
}

bool QvGameAdManager::IsInterstitialLoaded() const {
  const auto* max = Max();
  return max && max->IsInterstitialLoaded();
}

void QvGameAdManager::showLoadedInterstitials(int) {
  AdsTracking::Instance()->ShowInterstitialCalled();
  AdCheckResult result = CheckAndMarkRequested(AdType::Interstitial, false);
  if (result != AdCheckResult::ShowAds) {
    Log("Not showing interstitial: {}", GetShowAdsDebug(AdType::Interstitial, result));
    return AdsTracking::Instance()->OnInterstitialAfterCheckResult(result);
  }
  showLastInterstitialTime = GameClock::UtcNowTicks();
  if (auto* max = Max())
    result = max->ShowInterstitialAd();
  else if (Network() == AdNetworkType::Admob)
    LogError("AdNetworkType is Admob but USING_ADMOB is not defined");
  else if (Network() != AdNetworkType::IronSource)
    LogError("AdNetworkType is {} but no case for it", Remote().adNetwork);
  fullScreenAdShowing = result == AdCheckResult::ShowAds;
  AdsTracking::Instance()->OnInterstitialAfterCheckResult(result);
}

void QvGameAdManager::OnInterstitialLoaded() {
  AdsTracking::Instance()->OnInterstitialLoadedEvent();
  OnInterstitialLoadedCallback.Raise();
}
void QvGameAdManager::OnInterstitialFailedToLoad(QvAdErrorInfo error) {
  AdsTracking::Instance()->OnInterstitialFailToLoadEvent(error.errorCode);
}
void QvGameAdManager::OnInterstitialShown() {
  fullScreenAdShowing = false;
  AdsTracking::Instance()->OnInterstitialShown();
  OnInterstitialShownCallback.Raise();
}
void QvGameAdManager::OnInterstitialFailedToShow() {
  fullScreenAdShowing = false;
  OnInterstitialFailedToShowCallback.Raise();
}
void QvGameAdManager::OnInterstitialDismissed() {
  showLastInterstitialTime = GameClock::UtcNowTicks();
  OnInterstitialDismissedCallback.Raise();
}

// Rewarded ads

void QvGameAdManager::loadAvailableRewardedVideos() {
  if (Remote().hideRewarded != 0)
    return Log("AdManager: loadAvailableRewardedVideos Return -  QvGameManager.Instance.hideRewarded.");
  const AdCheckResult result = CheckAndMarkRequested(AdType::Rewarded, true);
  if (result != AdCheckResult::ShowAds)
    return Log("Not loading rewarded: {}", GetShowAdsDebug(AdType::Rewarded, result));
  if (auto* max = Max()) max->LoadRewardedAd();
}

namespace {
bool UsesDummyRewardedAds() {
  return standardmodules::Utils::EditorUtils::IsDevMode() && QvPrefs::GetBool("UseDummyRewardedAds");
}
}  // namespace

bool QvGameAdManager::IsRewardedLoaded() const {
  const auto* max = Max();
  return UsesDummyRewardedAds() || (max && max->IsRewardedLoaded());
}

AdCheckResult QvGameAdManager::showLoadedRewarded(int, const StandardModule::PlayerStat* info) {
  AdsTracking::Instance()->ShowRewardedCalled();
  AdCheckResult result = AdCheckResult::ShowAds;
  const bool dummy = UsesDummyRewardedAds();
  if (auto* max = Max(); max && !dummy) result = max->ShowRewardedAd(info);
  fullScreenAdShowing = result == AdCheckResult::ShowAds;
  AdsTracking::Instance()->OnRewardedAfterCheckResult(result);
  if (dummy) {
    Log("QvGameAdManager: Using dummy rewarded ad (dev build only)");
    ShowDummyRewardedAd();
  }
  return result;
}

void QvGameAdManager::ShowDummyRewardedAd() {
  RandomQvAdPrefab* house = Find<RandomQvAdPrefab>(Inactive::Include);
  if (!house)
    if (const SceneObject* original = Template::Load("ads/house"))
      house = CopyObject(original)->Get<RandomQvAdPrefab>();
  if (!house) {
    LogError("QvGameAdManager: there is no card of the house");
    return OnRewardedAdFailedToDisplay();
  }
  house->object->KeepAcrossScenes();
  house->type = RandomQvAdPrefab::QvAdType::QvRewarded;
  Log("QvGameAdManager: Showing dummy rewarded ad with {}s duration", house->rewardedFullDurationSeconds);
  house->StartAd();
}

void QvGameAdManager::OnRewardedVideoLoaded() {
  OnRewardedVideoLoadedCallback.Raise();
  AdsTracking::Instance()->OnRewardedLoadedEvent();
}
void QvGameAdManager::OnRewardedAdFailedToLoad(QvAdErrorInfo error) {
  AdsTracking::Instance()->OnRewardedAdFailedToLoadEvent(error.errorCode);
}
void QvGameAdManager::OnRewardedAdDisplayedEvent() { AdsTracking::Instance()->OnRewardedVideoShown(); }
void QvGameAdManager::OnRewardedAdFailedToDisplay() {
  fullScreenAdShowing = false;
  OnRewardedAdFailedToDisplayCallback.Raise();
}
void QvGameAdManager::OnRewardedVideoDismissed() {
  fullScreenAdShowing = false;
  showLastInterstitialTime = GameClock::UtcNowTicks();
  OnRewardedVideoDismissedCallback.Raise();
}
