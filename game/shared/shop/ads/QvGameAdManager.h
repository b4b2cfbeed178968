#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/shop/ads/AdTypes.h"

class GameAdManager;
namespace StandardModule {
class PlayerStat;
}

struct QvAdErrorInfo {
  int errorCode = 0;
};

// Decides who sees ads, from when on, and how often. Requests them through ApplovinMaxController, and gets the results
// from ApplovinMaxAdEventListener.
class QvGameAdManager : public Singleton<GameAdManager> {
 public:
  enum class AdSDKStatus { InitNotCalled, InitCalled, Initialized, FailedToInitialize };
  static constexpr const char *PREF_SM_WINCOUNT = "winCount-StandardModulesAdManager",
                              *PREF_SM_FIRSTDAY = "firstDay-StandardModulesAdManager",
                              *PREF_SM_NEWADLOGIC = "2024AdLogic-StandardModulesAdManager";

  // Start-up
  void WakeUp(Action<> onAdSDKInitialized);
  void StartAdSdk();
  bool isAdSDKInitialized() const { return _adSDKStatus == AdSDKStatus::Initialized; }

  // Whether an ad may be loaded (`isLoadCheck`) or shown now
  AdCheckResult CanShowAds(AdType adType, bool isLoadCheck) const;
  static AdCheckResult MapCooldownAdCheckWithTimeRemaining(double secondsLeft);
  std::string GetShowAdsDebug(AdType adType, AdCheckResult reason) const;
  void CheckAndRequestAds();                                     // all types that haven't been requested yet
  void CheckForGameWin(const StandardModule::PlayerStat& stat);  // counts won levels
  bool IsFirstSession() const;                                   // if true, also stores that for GetShowAdsDebug()
  virtual int GetGameProgress() const = 0;

  // Interstitials, shown between races
  void loadAvailableInterstitials();
  virtual void showLoadedInterstitials(int gameState);
  bool IsInterstitialLoaded() const;

  // Rewarded ads
  void loadAvailableRewardedVideos();
  AdCheckResult showLoadedRewarded(int coinsToReward, const StandardModule::PlayerStat* info);
  bool IsRewardedLoaded() const;
  void ShowDummyRewardedAd();  // one of our own ads, for developers

  // Banners
  // StartAdSdk() reads position and colour once, so later changes have no effect.
  BannerAdPosition bannerAdPosition = BannerAdPosition::Bottom;
  Colour bannerBGColor{0, 0, 0, 0};
  bool bannerShouldBeVisible = true;  // set by HideBanner
  void LoadBanner();
  void ReRequestBanner() { LoadBanner(); }
  void HideBanner(bool hide);
  void DestroyBanner();
  float GetBannerHeightInPixels() const;
  bool BannerVisible() const { return bannerShouldBeVisible && _bannerLoaded; }
  [[nodiscard]] bool ShowBanner() const { return bannerShouldBeVisible; }  // only a query; HideBanner(false) shows it

  // Whether a full-screen ad was requested. Rewarded ads count until they are closed, interstitials until they appear.
  bool IsFullScreenAdShowing() const { return fullScreenAdShowing; }
  void SetFullScreenAdShowingValue(bool showing) { fullScreenAdShowing = showing; }

  // Called when the network reports something. Most of them also raise one of the events below.
  void OnBannerLoaded();
  void OnBannerFailedLoaded(QvAdErrorInfo error);
  void OnBannerDestroyed() { OnBannerDestroyedCallback.Raise(); }
  void OnInterstitialLoaded();
  void OnInterstitialFailedToLoad(QvAdErrorInfo error);
  void OnInterstitialShown();
  void OnInterstitialFailedToShow();
  void OnInterstitialDismissed();
  void OnRewardedVideoLoaded();
  void OnRewardedAdFailedToLoad(QvAdErrorInfo error);
  void OnRewardedAdDisplayedEvent();
  virtual void OnRewardedAdFailedToDisplay();
  virtual void OnRewardedVideoReceivedReward() { OnRewardedVideoRewardGivenCallback.Raise(); }
  virtual void OnRewardedVideoDismissed();
  Event<> OnBannerLoadedCallback, OnBannerDestroyedCallback, OnBannerHiddenCallback, OnBannerShownCallback;
  Event<> OnInterstitialLoadedCallback, OnInterstitialFailedToShowCallback, OnInterstitialDismissedCallback,
      OnInterstitialShownCallback;
  Event<> OnRewardedVideoLoadedCallback, OnRewardedAdFailedToDisplayCallback, OnRewardedVideoRewardGivenCallback,
      OnRewardedVideoDismissedCallback;

  static void StartGuiPrinter();
  void OnCreate() override;
  void OnFocus(bool focused) override;
  MEMBERS(QvGameAdManager, Component)

 protected:
  using UnitTable = std::map<std::string, std::vector<std::string>>;  // ad units by network; only the first is used
  static constexpr const char* networkName = "Applovin";              // the key in these tables
  UnitTable _bannerDict, _interstitialDict, _rewardedDict;
  virtual bool GameSpecificChecks(AdType adType) const;

 private:
  void InitApplovinMax(const std::string& banner, const std::string& interstitial, const std::string& rewarded);
  void OnAdSDKInitialized();
  bool CanAdShowChecksAndroid(AdType adType) const;
  std::optional<AdCheckResult> Cooldown() const;
  AdCheckResult CheckAndMarkRequested(AdType adType, bool isLoadCheck);
  bool Requested(AdType adType) const { return adUnitsRequestedByte & BitOf(adType); }
  static uint32_t BitOf(AdType adType) { return 1u << int(adType); }

  uint32_t adUnitsRequestedByte = 0;  // one bit per ad type that has passed all checks
  AdSDKStatus _adSDKStatus = AdSDKStatus::InitNotCalled;
  int64_t showLastInterstitialTime = 0;  // ticks; the cooldown starts here
  bool _bannerLoaded = false, fullScreenAdShowing = false;
  Action<> onAdSDKInitialized;
};
