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

// Passes the ad network's events on to the ad manager. Tries again after failures, with increasing delays, and reports
// the revenue to analytics and attribution.
class ApplovinMaxAdEventListener : public Component {
 public:
  int consecutiveInterstitialFails = 0, consecutiveRewardedFails = 0;  // since the last ad that was loaded

  void OnSdkInitializedEvent();                            // the service has started
  static double GetRetryDelay(int consecutiveFails);       // seconds
  void SetSource(const StandardModule::PlayerStat* info);  // context of the next rewarded ad, for analytics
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

  // Revenue, see ApplovinMaxRevenue.cpp
  void ReportStoredRevenue();
  void OnAdRevenuePaidEvent(AdKind kind, const AdFacts& ad);
  void SendAdView(AdKind kind, const AdFacts& ad) const;
  void SendBannerViews(const AdFacts& ad, float revenue);
  static void TrackAdClick(const char* type, const AdFacts& ad);
  void ResetFields();  // forgets what SetSource() was given

  // While an ad covers the game, game time is stopped and the game ignores the back key.
  void Cover(bool cover);
  void LeaveBackKeyToAd() { Input::ConsumeBack(false); }  // the ad reacts to it itself
  TimeHold adHold;

  void CheckForSuspiciousBannerRedirect() const;
  void LogSuspiciousBanner(const AdFacts& ad, float secondsSinceLoad) const;
  std::optional<AdFacts> _lastBannerAdInfo;
  double _lastBannerLoadTime = 0;  // real seconds
  bool _bannerWasClicked = false;

  // What SetSource() was given, in the fields of PlayerStat
  std::string game_mode, game_mode_2, counter;
  float price = 0;
  int cachedSessionNumber = 0, cachedDaysSinceInstall = 0;
  std::string cachedAdjustAdid;                // id of this device at the attribution service
  std::string cachedRconfig = "Offline";       // the experiments' variants, see Rconfig()
  std::set<std::string> clickedInterstitials;  // units whose click has been reported; also for rewarded ads
};

}  // namespace Qv::ApplovinMax
