#pragma once
#include <set>

#include "engine/platform/Input.h"
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"
#include "services/Ads.h"

namespace StandardModule {
class PlayerStat;
}

namespace Qv::ApplovinMax {

// Hears all that the ad network reports and passes it on to the ad manager. It asks again after failures, later each
// time, and tells analytics and attribution what an advertisement earned.
class ApplovinMaxAdEventListener : public Component {
 public:
  int consecutiveInterstitialFails = 0, consecutiveRewardedFails = 0;  // since the last one that was loaded

  void OnSdkInitializedEvent();                            // the service has started
  static double GetRetryDelay(int consecutiveFails);       // seconds
  void SetSource(const StandardModule::PlayerStat* info);  // what the next rewarded one is watched for
  void RefreshCachedDaysSinceInstall();
  void LogCurrentBannerInfo() const;
  static std::pair<std::string, std::string> SplitIdInHalf(const std::string& id);

  void OnStart() override;
  void OnDisable() override;
  void OnPause(bool paused) override;
  MEMBERS(ApplovinMaxAdEventListener, Component)

 private:
  void AddEventListeners();
  void OnLoaded(AdKind kind, const AdFacts& ad);
  void OnLoadFailed(AdKind kind, const std::string& unit, const AdFailure& failure);
  void OnDisplayed(AdKind kind, const AdFacts& ad);
  void OnDisplayFailed(AdKind kind, const std::string& unit, const AdFailure& failure);
  void OnClicked(AdKind kind, const AdFacts& ad);
  void OnRewardReceived(AdKind kind, const AdFacts& ad);
  void OnHidden(AdKind kind, const AdFacts& ad);
  void OnBannerLoaded(const AdFacts& ad);
  void LoadInterstitialAd();
  void LoadRewardedAd();

  // What it earned: ApplovinMaxRevenue.cpp
  void ReportStoredRevenue();
  void OnAdRevenuePaidEvent(AdKind kind, const AdFacts& ad);
  void SendAdView(const AdFacts& ad) const;
  void SendBannerViews(const AdFacts& ad, float revenue);
  static void TrackAdClick(const char* type, const AdFacts& ad);
  void ResetFields();

  // While an advertisement covers the game, game time stands still and the back key does nothing in the game.
  void Cover(bool covered);
  void KeepBackKey() { Input::TakeBack(false); }  // the advertisement has a button with that key
  TimeHold covered;

  void CheckForSuspiciousBannerRedirect() const;
  void LogSuspiciousBanner(const AdFacts& ad, float secondsSinceLoad) const;
  std::optional<AdFacts> _lastBannerAdInfo;
  double _lastBannerLoadTime = 0;  // real seconds
  bool _bannerWasClicked = false;

  std::string game_mode, game_mode_2, counter;
  float price = 0;
  int cachedSessionNumber = 0, cachedDaysSinceInstall = 0;
  std::string cachedAdjustAdid, cachedRconfig = "Offline";
  std::set<std::string> clickedInterstitials;  // and rewarded ones: units whose click has been reported
};

}  // namespace Qv::ApplovinMax
