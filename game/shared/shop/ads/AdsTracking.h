#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/shop/ads/AdTypes.h"

// What one session of play saw of advertisements. A moment in a list is its UTC ticks as text; "x12" stands for 12
// seconds that the player spent elsewhere.
struct AdsTrackingInfo {
  using Counts = std::map<std::string, int>;  // by the name of an AdCheckResult
  Counts bannerAdShowAfterCheckCounter, interstitialShowAfterCheckCounter, rewardedShowAfterCheckCounter;
  Counts bannerShowAfterCheckCounter;  // its name in older records
  std::vector<std::string> bannerShowTimeTicks, interstitialWatchedTicks, rewardedWatchedTicks;
  int64_t gameStartTick = 0;
  int bannerLoadAdCalledCounter = 0, bannerAdLoadedCounter = 0, bannerFailedToLoadedCounter = 0;
  int interstitialShowAdCalledCounter = 0, interstitialLoadedCounter = 0, interstitialFailToLoadCounter = 0;
  int rewardedShowAdCalledCounter = 0, rewardedLoadedCounter = 0, rewardedFailToLoadCounter = 0;
  bool firstTime = true;  // until a start has looked at it

  AdsTrackingInfo() { AddDefaultKeys(); }
  void AddDefaultKeys();
  void Reset();  // all but `firstTime`
};
FIELDS(AdsTrackingInfo, bannerAdShowAfterCheckCounter, bannerShowAfterCheckCounter, interstitialShowAfterCheckCounter,
       rewardedShowAfterCheckCounter, bannerShowTimeTicks, interstitialWatchedTicks, rewardedWatchedTicks,
       gameStartTick, bannerLoadAdCalledCounter, bannerAdLoadedCounter, bannerFailedToLoadedCounter,
       interstitialShowAdCalledCounter, interstitialLoadedCounter, interstitialFailToLoadCounter,
       rewardedShowAdCalledCounter, rewardedLoadedCounter, rewardedFailToLoadCounter, firstTime)

// Counts what became of each request for an advertisement. The next start of the game reports it, where the remote
// value `sendADIssueTrackingEvent` asks for that.
class AdsTracking : public StandardModules::Scripts::AbstractSingleton<AdsTracking> {
 public:
  AdsTrackingInfo info;

  void init() override;
  void StartTimer();
  void SendAdInfo();
  void ClearAll();
  void OnApplicationFocus(bool focus);

  void LoadBannerCalled();
  void OnBannerAfterCheckResult(AdCheckResult result);
  void OnBannerAdLoadedEvent();
  void OnBannerAdFailedToLoadEvent(int errorCode);
  void ShowInterstitialCalled();
  void OnInterstitialAfterCheckResult(AdCheckResult result);
  void OnInterstitialLoadedEvent();
  void OnInterstitialFailToLoadEvent(int errorCode);
  void OnInterstitialShown();
  void ShowRewardedCalled();
  void OnRewardedAfterCheckResult(AdCheckResult result);
  void OnRewardedLoadedEvent();
  void OnRewardedAdFailedToLoadEvent(int errorCode);
  void OnRewardedVideoShown();

  // "30_65_x12-35": seconds from one moment to the next, and those away
  static std::string TimeDifferences(const std::vector<std::string>& moments, int64_t from);

 private:
  void Save();
  void Count(int AdsTrackingInfo::* counter, const char* what);
  void CountLater(int AdsTrackingInfo::* counter, const char* what);  // the network may report from another thread
  void Count(AdsTrackingInfo::Counts AdsTrackingInfo::* counts, AdCheckResult result, const char* missing);
  void Mark(std::vector<std::string> AdsTrackingInfo::* moments, const char* what);

  int64_t tempStartTick = 0, applicationLostFocusTick = 0;
};

// Buttons that drive the tracking by hand.
class TestingAdsTracking : public Component {
 public:
  void LoadBannerCalled() { AdsTracking::Instance()->LoadBannerCalled(); }
  void OnBannerAfterCheckResult() { AdsTracking::Instance()->OnBannerAfterCheckResult(GetRandomEnumValue()); }
  void OnBannerAdLoaded() { AdsTracking::Instance()->OnBannerAdLoadedEvent(); }
  void OnBannerAdFailedToLoad() { AdsTracking::Instance()->OnBannerAdFailedToLoadEvent(1); }
  void ShowInterstitialCalled() { AdsTracking::Instance()->ShowInterstitialCalled(); }
  void OnInterstitialAfterCheckResult() {
    AdsTracking::Instance()->OnInterstitialAfterCheckResult(GetRandomEnumValue());
  }
  void OnInterstitialLoaded() { AdsTracking::Instance()->OnInterstitialLoadedEvent(); }
  void OnInterstitialFailToLoad() { AdsTracking::Instance()->OnInterstitialFailToLoadEvent(2); }
  void OnInterstitialDismissed() { AdsTracking::Instance()->OnInterstitialShown(); }
  void ShowRewardedCalled() { AdsTracking::Instance()->ShowRewardedCalled(); }
  void OnRewardedAfterCheckResult() { AdsTracking::Instance()->OnRewardedAfterCheckResult(GetRandomEnumValue()); }
  void OnRewardedLoaded() { AdsTracking::Instance()->OnRewardedLoadedEvent(); }
  void OnRewardedAdFailedToLoad() { AdsTracking::Instance()->OnRewardedAdFailedToLoadEvent(3); }
  void OnRewardedDismissed() { AdsTracking::Instance()->OnRewardedVideoShown(); }
  void SendAdInfo() { AdsTracking::Instance()->SendAdInfo(); }
  MEMBERS(TestingAdsTracking, Component, LoadBannerCalled, OnBannerAfterCheckResult, OnBannerAdLoaded,
          OnBannerAdFailedToLoad, ShowInterstitialCalled, OnInterstitialAfterCheckResult, OnInterstitialLoaded,
          OnInterstitialFailToLoad, OnInterstitialDismissed, ShowRewardedCalled, OnRewardedAfterCheckResult,
          OnRewardedLoaded, OnRewardedAdFailedToLoad, OnRewardedDismissed, SendAdInfo)

 private:
  static AdCheckResult GetRandomEnumValue() { return AdCheckResult(Random::Range(0, adCheckResultCount)); }
};
