#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/shop/ads/AdTypes.h"

// Ad statistics of one session. The lists contain UTC ticks as text, and "x12" if the player was away for 12 seconds.
struct AdsTrackingInfo {
  using Counts = std::map<std::string, int>;  // how often each AdCheckResult occurred, by its name
  Counts bannerAdShowAfterCheckCounter, interstitialShowAfterCheckCounter, rewardedShowAfterCheckCounter;
  Counts bannerShowAfterCheckCounter;  // what older saves call bannerAdShowAfterCheckCounter
  std::vector<std::string> bannerShowTimeTicks, interstitialWatchedTicks, rewardedWatchedTicks;
  int64_t gameStartTick = 0;
  int bannerLoadAdCalledCounter = 0, bannerAdLoadedCounter = 0, bannerFailedToLoadedCounter = 0;
  int interstitialShowAdCalledCounter = 0, interstitialLoadedCounter = 0, interstitialFailToLoadCounter = 0;
  int rewardedShowAdCalledCounter = 0, rewardedLoadedCounter = 0, rewardedFailToLoadCounter = 0;
  bool firstTime = true;  // the very first start has no previous session to report

  AdsTrackingInfo() { AddDefaultKeys(); }
  void AddDefaultKeys();
  void Reset();  // keeps `firstTime`
};
FIELDS(AdsTrackingInfo, bannerAdShowAfterCheckCounter, bannerShowAfterCheckCounter, interstitialShowAfterCheckCounter,
       rewardedShowAfterCheckCounter, bannerShowTimeTicks, interstitialWatchedTicks, rewardedWatchedTicks,
       gameStartTick, bannerLoadAdCalledCounter, bannerAdLoadedCounter, bannerFailedToLoadedCounter,
       interstitialShowAdCalledCounter, interstitialLoadedCounter, interstitialFailToLoadCounter,
       rewardedShowAdCalledCounter, rewardedLoadedCounter, rewardedFailToLoadCounter, firstTime)

// Counts ad requests and their results. The next start of the game reports them if the remote value
// `sendADIssueTrackingEvent` is set.
class AdsTracking : public StandardModules::Scripts::AbstractSingleton<AdsTracking> {
 public:
  AdsTrackingInfo info;

  void init() override;
  // Remembers when this session began. SendAdInfo() uses that for the next report.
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

  // Returns the seconds from one time to the next, and those that the player was away: "30_65_x12-35".
  static std::string TimeDifferences(const std::vector<std::string>& moments, int64_t from);

 private:
  void Save();
  void Count(int AdsTrackingInfo::* counter, const char* what);
  void CountLater(int AdsTrackingInfo::* counter, const char* what);  // the network may report from another thread
  void Count(AdsTrackingInfo::Counts AdsTrackingInfo::* counts, AdCheckResult result, const char* name);
  void RecordTime(std::vector<std::string> AdsTrackingInfo::* moments, const char* what);

  int64_t tempStartTick = 0;  // start of this session, kept here until `info` of the previous one has been reported
  int64_t applicationLostFocusTick = 0;  // when the player left the game, or 0
};

// Buttons that trigger the tracking by hand, for tests.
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
