#pragma once
#include "game/Game.h"
#include "game/shared/shop/ads/AdTypes.h"
#include "services/Ads.h"

namespace StandardModule {
class PlayerStat;
}

namespace Qv::ApplovinMax {

class ApplovinMaxAdEventListener;

// NoFill: the game has no ad unit of this type.
enum class AdStatus { NotRequested, NoFill, Requested };

// Starts the ad network, and loads and shows ads for the ad manager. Each type of ad has an ad unit, an id that the
// network has given to the game. The network's events go to ApplovinMaxAdEventListener.
class ApplovinMaxController : public Object {
 public:
  static ApplovinMaxController& Instance();

  Ref<ApplovinMaxAdEventListener> applovinMaxAdEventListener;
  std::string bannerAdUnitID, interstitialAdUnitID, rewardedAdUnitID;  // if one is empty, there are no ads of this type
  AdStatus bannerStatus = AdStatus::NotRequested, interstitialStatus = AdStatus::NotRequested;

  void Init(const std::string& banner, const std::string& interstitial, const std::string& rewarded, BannerPlace place,
            Colour background, Action<> initialized);

  void RequestBannerAd();
  // Requests a banner even for players who have paid to remove ads. Call RequestBannerAd() instead.
  void RequestMaxBannerAd(bool showBanner);
  void HideBanner(bool hide);
  void DestroyBannerAd();
  float GetBannerAdHeightPixels() const;  // −1 if there can't be a banner

  void LoadInterstitial();
  bool IsInterstitialLoaded() const;
  AdCheckResult ShowInterstitialAd();

  void LoadRewardedAd();
  bool IsRewardedLoaded() const;
  AdCheckResult ShowRewardedAd(const StandardModule::PlayerStat* info);  // `info`: context for analytics, or null

  void OnApplicationFocus(bool focus) const;  // only logs

 private:
  Routine StartService();
  void RequestMAXInterstitial();
  void OnSdkInitializedEvent();
  bool HasBanner() const;

  Action<> onAdSDKInitialized;
  Colour bannerBGColor{0, 0, 0, 0};
  BannerPlace bannerPosition = BannerPlace::Bottom;
};

// A log for developers. The preference "ShowQvAdsLogs" enables it.
struct ApplovinMaxLogger {
  static void Log(const std::string& message);
  static bool ShowLogs();
  static void ClearCache() { _showLogs.reset(); }

 private:
  static inline std::optional<bool> _showLogs;
};

}  // namespace Qv::ApplovinMax
