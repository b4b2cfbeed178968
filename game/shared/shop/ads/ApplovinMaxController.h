#pragma once
#include "game/Game.h"
#include "game/shared/shop/ads/AdTypes.h"
#include "services/Ads.h"

namespace StandardModule {
class PlayerStat;
}

namespace Qv::ApplovinMax {

class ApplovinMaxAdEventListener;

enum class AdStatus { NotRequested, NoFill, Requested };

// Speaks with the ad network for the ad manager: starts it with the game's units, loads and shows. What the network has
// to say in return goes to ApplovinMaxAdEventListener.
class ApplovinMaxController : public Object {
 public:
  static ApplovinMaxController& Instance();

  Ref<ApplovinMaxAdEventListener> applovinMaxAdEventListener;
  std::string bannerAdUnitID, interstitialAdUnitID, rewardedAdUnitID;  // empty: this kind is not served
  AdStatus bannerStatus = AdStatus::NotRequested, interstitialStatus = AdStatus::NotRequested;

  void Init(const std::string& banner, const std::string& interstitial, const std::string& rewarded, BannerPlace place,
            Colour background, Action<> initialized);

  void RequestBannerAd();
  void RequestMaxBannerAd(bool showBanner);  // even for players who have paid for none: ask RequestBannerAd()
  void HideBanner(bool hide);
  void DestroyBannerAd();
  float GetBannerAdHeightPixels() const;  // −1: there can be none

  void LoadInterstitial();
  bool IsInterstitialLoaded() const;
  AdCheckResult ShowInterstitialAd();

  void LoadRewardedAd();
  bool IsRewardedLoaded() const;
  AdCheckResult ShowRewardedAd(const StandardModule::PlayerStat* info);  // `info`: what the player gets, if known

  void OnApplicationFocus(bool focus) const;

 private:
  void RequestMAXInterstitial();
  void OnSdkInitializedEvent();
  bool HasBanner() const;

  Action<> onAdSDKInitialized;
  Colour bannerBGColor{0, 0, 0, 0};
  BannerPlace bannerPosition = BannerPlace::Bottom;
};

// A log for developers: the preference "ShowQvAdsLogs" switches it on.
struct ApplovinMaxLogger {
  static void Log(const std::string& message);
  static bool ShowLogs();
  static void ClearCache() { _showLogs.reset(); }

 private:
  static inline std::optional<bool> _showLogs;
};

}  // namespace Qv::ApplovinMax
