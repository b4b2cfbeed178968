#include "game/shared/shop/ads/ApplovinMaxAdEventListener.h"

#include "engine/base/Format.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/DDOL.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/device/QvUniqueID.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdEventGUIPrinter.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"
#include "game/shared/ui/QvModal.h"
#include "services/Attribution.h"
#include "services/CrashLog.h"

REGISTER(Qv::ApplovinMax::ApplovinMaxAdEventListener)

namespace Qv::ApplovinMax {
namespace {

using Printer = AdEventGUIPrinter;

// Does nothing if there is no manager, because the program may be shutting down.
template <class... P, class... A>
void Notify(void (QvGameAdManager::*report)(P...), A... arguments) {
  if (GameAdManager* ads = GameAdManager::IfAvailable()) (ads->*report)(arguments...);
}

}  // namespace

void ApplovinMaxAdEventListener::OnStart() {
  if (object->Get<DDOL>()) return;
  object->Add<DDOL>()->uniqueTagForThisDDOL = "ApplovinMaxAdEventListener";
}

void ApplovinMaxAdEventListener::OnSdkInitializedEvent() {
  cachedSessionNumber = QvPrefs::GetInt("ad_session_number") + 1;
  QvPrefs::SetInt("ad_session_number", cachedSessionNumber);
  RefreshCachedDaysSinceInstall();
  cachedRconfig = Rconfig();
  Attribution::DeviceId().Then([self = Ref(this)](const Task<std::string>& id) {
    if (!id.Succeeded()) LogError("[Ads] no id of the attribution service: {}", id.Error());
    if (self) self->cachedAdjustAdid = id.Succeeded() ? id.Value() : "";
  });
  AddEventListeners();
  if (Remote().sendAdRevenueEventToAttributionPartner) ReportStoredRevenue();
}

void ApplovinMaxAdEventListener::RefreshCachedDaysSinceInstall() {
  cachedDaysSinceInstall = 0;
  if (!RunningGame()) return;
  const DateTime now = GameClock::UtcNow();
  cachedDaysSinceInstall = int((now - QvPrefs::GetDate(QvGameAdManager::PREF_SM_FIRSTDAY, now)).TotalDays());
}

// OnDisable() removes them again.
void ApplovinMaxAdEventListener::AddEventListeners() {
  using Me = ApplovinMaxAdEventListener;
  Ads::loaded.Add(this, &Me::OnLoaded);
  Ads::loadFailed.Add(this, &Me::OnLoadFailed);
  Ads::shown.Add(this, &Me::OnDisplayed);
  Ads::showFailed.Add(this, &Me::OnDisplayFailed);
  Ads::clicked.Add(this, &Me::OnClicked);
  Ads::rewarded.Add(this, &Me::OnRewardReceived);
  Ads::closed.Add(this, &Me::OnHidden);
  Ads::earned.Add(this, &Me::OnAdRevenuePaidEvent);
}

void ApplovinMaxAdEventListener::OnDisable() {
  using Me = ApplovinMaxAdEventListener;
  Ads::loaded.Remove(this, &Me::OnLoaded);
  Ads::loadFailed.Remove(this, &Me::OnLoadFailed);
  Ads::shown.Remove(this, &Me::OnDisplayed);
  Ads::showFailed.Remove(this, &Me::OnDisplayFailed);
  Ads::clicked.Remove(this, &Me::OnClicked);
  Ads::rewarded.Remove(this, &Me::OnRewardReceived);
  Ads::closed.Remove(this, &Me::OnHidden);
  Ads::earned.Remove(this, &Me::OnAdRevenuePaidEvent);
  Cover(false);
  Log("AddEventListeners removed!");
}

void ApplovinMaxAdEventListener::Cover(bool cover) {
  const Action<> leaveBackKey(this, &ApplovinMaxAdEventListener::LeaveBackKeyToAd);
  AndroidBackButtonHandler* back = AndroidBackButtonHandler::IfAvailable();
  QvModal::covered = cover;
  if (cover) {
    adHold.Hold();
    if (back) back->RegisterDialog(leaveBackKey);
  } else {
    adHold.Release();
    if (back) back->UnregisterDialog(leaveBackKey);
  }
}

void ApplovinMaxAdEventListener::OnLoaded(AdKind kind, const AdFacts& ad) {
  switch (kind) {
    case AdKind::Banner:
      return MainThreadDispatcher::Enqueue([self = Ref(this), ad] {
        if (self) self->OnBannerLoaded(ad);
      });
    case AdKind::Interstitial:
      Printer::Say(&Printer::interstitialStatus, "loaded : " + ad.network);
      Log("ApplovinMax interstitial OnInterstitialLoadedEvent");
      consecutiveInterstitialFails = 0;
      return Notify(&QvGameAdManager::OnInterstitialLoaded);
    case AdKind::Rewarded:
      Printer::Say(&Printer::rewardedStatus, "OnRewardedAdLoadedEvent");
      Log("ApplovinMax rewarded OnRewardedAdLoadedEvent");
      consecutiveRewardedFails = 0;
      return Notify(&QvGameAdManager::OnRewardedVideoLoaded);
  }
}

void ApplovinMaxAdEventListener::OnBannerLoaded(const AdFacts& ad) {
  _lastBannerAdInfo = ad;
  _lastBannerLoadTime = Time::RealNow();
  _bannerWasClicked = false;
  Printer::Say(&Printer::bannerStatus, fmt::format("{} : {}", Printer::loaded, ad.network));
  SendBannerViews(ad, float(ad.revenue));
  Notify(&QvGameAdManager::OnBannerLoaded);
}

void ApplovinMaxAdEventListener::OnLoadFailed(AdKind kind, const std::string&, const AdFailure& failure) {
  const QvAdErrorInfo error{failure.code};
  Log("ApplovinMax {} failed to load: {}", NameOf(kind), failure.message);
  switch (kind) {
    case AdKind::Banner:
      Notify(&QvGameAdManager::OnBannerFailedLoaded, error);
      return Printer::Say(&Printer::bannerStatus, "Banner failed : " + failure.message);
    case AdKind::Interstitial:
      Notify(&QvGameAdManager::OnInterstitialFailedToLoad, error);
      Printer::Say(&Printer::interstitialStatus, "Inters fail : " + failure.message);
      ++consecutiveInterstitialFails;
      Later(float(GetRetryDelay(consecutiveInterstitialFails)), &ApplovinMaxAdEventListener::LoadInterstitialAd);
      return;
    case AdKind::Rewarded:
      Notify(&QvGameAdManager::OnRewardedAdFailedToLoad, error);
      Printer::Say(&Printer::rewardedStatus, "Rewarded fail : " + failure.message);
      ++consecutiveRewardedFails;
      Later(float(GetRetryDelay(consecutiveRewardedFails)), &ApplovinMaxAdEventListener::LoadRewardedAd);
      return;
  }
}

void ApplovinMaxAdEventListener::OnDisplayed(AdKind kind, const AdFacts& ad) {
  if (kind == AdKind::Banner) return;
  Cover(true);
  if (kind == AdKind::Interstitial) return Notify(&QvGameAdManager::OnInterstitialShown);
  Notify(&QvGameAdManager::OnRewardedAdDisplayedEvent);
  StandardModule::PlayerStat({.counter = "rewarded_ad_status",
                              .type = "rewarded",
                              .type_2 = ad.network,
                              .game_mode = game_mode,
                              .game_mode_2 = game_mode_2,
                              .end_state = "filled",
                              .price = price})
      .SendEvent("Add to Cart");
  ResetFields();
}

void ApplovinMaxAdEventListener::OnDisplayFailed(AdKind kind, const std::string&, const AdFailure& failure) {
  Log("ApplovinMax {} failed to display: {}", NameOf(kind), failure.message);
  if (kind == AdKind::Interstitial) {
    Printer::Say(&Printer::interstitialStatus, "Inters fail to disp : " + failure.message);
    Notify(&QvGameAdManager::OnInterstitialFailedToShow);
    ++consecutiveInterstitialFails;
    LoadInterstitialAd();
  } else if (kind == AdKind::Rewarded) {
    Printer::Say(&Printer::rewardedStatus, "Rewarded fail to disp : " + failure.message);
    Notify(&QvGameAdManager::OnRewardedAdFailedToDisplay);
    LoadRewardedAd();
  }
}

void ApplovinMaxAdEventListener::OnClicked(AdKind kind, const AdFacts& ad) {
  if (kind == AdKind::Banner) {
    _bannerWasClicked = true;
    return TrackAdClick("banner", ad);
  }
  const bool isFirstClick = clickedInterstitials.insert(ad.unit).second;
  if (isFirstClick) TrackAdClick(kind == AdKind::Interstitial ? "interstitial" : "rewarded", ad);
}

void ApplovinMaxAdEventListener::OnRewardReceived(AdKind, const AdFacts&) {
  Printer::Say(&Printer::rewardedStatus, "OnRewardedAdReceivedRewardEvent");
  Notify(&QvGameAdManager::OnRewardedVideoReceivedReward);
}

void ApplovinMaxAdEventListener::OnHidden(AdKind kind, const AdFacts&) {
  if (kind == AdKind::Banner) return;
  Cover(false);
  if (kind == AdKind::Interstitial) {
    Printer::Say(&Printer::interstitialStatus, "OnInterstitialDismissedEvent");
    Notify(&QvGameAdManager::OnInterstitialDismissed);
    LoadInterstitialAd();
  } else {
    Notify(&QvGameAdManager::OnRewardedVideoDismissed);
    LoadRewardedAd();
  }
}

void ApplovinMaxAdEventListener::LoadInterstitialAd() { Notify(&QvGameAdManager::loadAvailableInterstitials); }
void ApplovinMaxAdEventListener::LoadRewardedAd() { Notify(&QvGameAdManager::loadAvailableRewardedVideos); }

double ApplovinMaxAdEventListener::GetRetryDelay(int fails) {
  // 2, 4, 8 … seconds; stops growing after `maxFails` failures
  const auto exponential = [fails](int maxFails) { return std::exp2(std::min(maxFails, fails)); };
  const RunFacts* run = RunningGame();
  if (!run) return exponential(4);
  const double maxDelay = Remote().MaxAdRefetchDelay, linear = 10.0 * fails;
  if (run->IsIncentUser()) return std::min(exponential(3), maxDelay);
  switch (ExperimentValue("adRefreshLogic")) {
    case 1:
      return linear;
    case 2:
      return std::min(linear, maxDelay);
    default:
      return std::min(exponential(6), maxDelay);
  }
}

void ApplovinMaxAdEventListener::SetSource(const StandardModule::PlayerStat* info) {
  if (!info) return ResetFields();
  cachedRconfig = Rconfig();
  game_mode = info->game_mode;
  game_mode_2 = info->game_mode_2;
  counter = info->counter;
  price = info->price;
}
void ApplovinMaxAdEventListener::ResetFields() {
  game_mode = game_mode_2 = counter = "";
  price = 0;
}

// Some banners open their page by themselves shortly after loading, which pauses the game.
void ApplovinMaxAdEventListener::OnPause(bool paused) {
  if (paused) CheckForSuspiciousBannerRedirect();
}
void ApplovinMaxAdEventListener::CheckForSuspiciousBannerRedirect() const {
  constexpr double SUSPICIOUS_REDIRECT_WINDOW = 2;  // seconds
  if (!RunningGame() || !Remote().LogSuspiciousBanner || !_lastBannerAdInfo || _bannerWasClicked) return;
  const double sinceLoad = Time::RealNow() - _lastBannerLoadTime;
  if (sinceLoad < SUSPICIOUS_REDIRECT_WINDOW) LogSuspiciousBanner(*_lastBannerAdInfo, float(sinceLoad));
}
void ApplovinMaxAdEventListener::LogCurrentBannerInfo() const {
  if (!_lastBannerAdInfo) return LogWarning("[BANNER DEBUG] No banner has been loaded yet.");
  LogSuspiciousBanner(*_lastBannerAdInfo, float(Time::RealNow() - _lastBannerLoadTime));
}
void ApplovinMaxAdEventListener::LogSuspiciousBanner(const AdFacts& ad, float secondsSinceLoad) const {
  const std::string report = fmt::format(
      "[SUSPICIOUS BANNER] Auto-redirect detected!\nUser ID: {}\nNetwork: {}\nCreative ID: {}\nDSP: {}\nPlacement: {}\n"
      "Ad Unit: {}\nTime since load: {:.2f}s",
      QvUniqueID::GetUID(), ad.network, ad.creative, ad.demandSide, ad.placement, ad.unit, secondsSinceLoad);
  LogWarning("{}", report);
  CrashLog::Report(report);
}

}  // namespace Qv::ApplovinMax
