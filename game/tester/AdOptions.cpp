// Options for ads and the player's consent.
#include "game/shared/analytics/CMPDataAccess.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/ApplovinMaxAdEventListener.h"
#include "game/shared/shop/ads/ApplovinMaxController.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/tester/SROptions.h"
#include "services/Consent.h"

namespace {

constexpr const char *firstDayKey = GameAdManager::PREF_SM_FIRSTDAY, *winCountKey = GameAdManager::PREF_SM_WINCOUNT,
                     *logsKey = "ShowQvAdsLogs";

GameAdManager& AdManager() { return *GameAdManager::Instance(); }

}  // namespace

// The keys of these options are also read in QvGameAdManager.cpp, ApplovinMaxController.cpp, AdStatusOverlay.cpp and
// StartupConsent.cpp.
class AdOptions : public OptionGroup {
 public:
  void DisableBannerAds() { AdManager().HideBanner(true); }
  void EnableBannerAds() { AdManager().HideBanner(false); }
  bool UseDummyRewardedAds() const { return QvPrefs::GetBool("UseDummyRewardedAds"); }
  void SetUseDummyRewardedAds(bool on) { QvPrefs::SetBool("UseDummyRewardedAds", on); }
  void ShowRewardedAd() {
    AdManager().showLoadedRewarded(/*coinsToReward*/ 0, /*info*/ nullptr);
    Log("Trying to show rewarded ad...");
  }
  void ShowInterstitial() { AdManager().showLoadedInterstitials(/*gameState*/ 0); }
  bool HasInterstitialFill() const { return GameAdManager::Available() && AdManager().IsInterstitialLoaded(); }
  bool HasRewardedFill() const { return GameAdManager::Available() && AdManager().IsRewardedLoaded(); }
  // Logs which ads are ready, in place of an ad network's debug panel.
  void ShowAdDebugPanel() {
    if (!Ads::Started()) return;
    Log("[SRDebug] advertisements ready: between races {}, for a reward {}", HasInterstitialFill(), HasRewardedFill());
  }
  bool ShowAdEventGui() const { return QvPrefs::GetBool("ShowAdEventGui"); }
  void SetShowAdEventGui(bool on) { QvPrefs::SetBool("ShowAdEventGui", on); }
  int XDays() const {
    const DateTime now = GameClock::UtcNow();
    return int((now - QvPrefs::GetDate(firstDayKey, now)).TotalDays());
  }
  void SetXDays(int days) { QvPrefs::SetDate(firstDayKey, GameClock::UtcNow().AddDays(-days)); }
  int XGames() const { return QvPrefs::GetInt(winCountKey); }
  void SetXGames(int games) { QvPrefs::SetInt(winCountKey, games); }
  bool ShowQvAdsLogs() const { return QvPrefs::GetInt(logsKey) == 1; }
  void SetShowQvAdsLogs(bool on) {
    QvPrefs::SetInt(logsKey, on);
    Qv::ApplovinMax::ApplovinMaxLogger::ClearCache();
  }
  bool ApplovinVerboseLogging() const { return QvPrefs::GetBool("ApplovinVerboseLogging"); }
  void SetApplovinVerboseLogging(bool on) { QvPrefs::SetBool("ApplovinVerboseLogging", on); }
  void LogCurrentBannerInfo() {
    if (const auto* listener = Find<Qv::ApplovinMax::ApplovinMaxAdEventListener>())
      return listener->LogCurrentBannerInfo();
    LogWarning("[BANNER DEBUG] ApplovinMaxAdEventListener not found.");
  }

  void ResetUMPConsentInformation() {
    Consent::Reset();
    Log("[SRDebug] The player's consent was forgotten. Restart the app: it asks again, as after the first start.");
  }
  int ChangeUMPDebugGeography() const { return QvPrefs::GetInt("DebugUMPGeography"); }
  void SetChangeUMPDebugGeography(int region) {
    constexpr const char* regions[] = {"none", "inside the EEA", "outside the EEA"};
    QvPrefs::SetInt("DebugUMPGeography", region % 3);
    Log("[SRDebug] Consent is asked for as if the device were: {}. Restart the app.", regions[std::abs(region % 3)]);
  }
  void LogTCStringHumanReadable() { Log("{}", StandardModules::Analytics::CMPDataAccess::GetHumanReadableTCString()); }

  MEMBERS(AdOptions, OptionGroup, DisableBannerAds, EnableBannerAds, UseDummyRewardedAds, ShowRewardedAd,
          ShowInterstitial, HasInterstitialFill, HasRewardedFill, ShowAdDebugPanel, ShowAdEventGui, XDays, XGames,
          ShowQvAdsLogs, ApplovinVerboseLogging, LogCurrentBannerInfo, ResetUMPConsentInformation,
          ChangeUMPDebugGeography, LogTCStringHumanReadable)
};
REGISTER(AdOptions)

namespace {

constexpr const char* ads = "Ads";

const OptionsOf<AdOptions> adOptions({
    {"DisableBannerAds", ads},
    {"EnableBannerAds", ads},
    {"UseDummyRewardedAds", ads, "A card of the house instead of the network's: Use Dummy Rewarded Ads (Dev Only)"},
    {"ShowRewardedAd", ads},
    {"ShowInterstitial", ads},
    {"HasInterstitialFill", ads},
    {"HasRewardedFill", ads},
    {"ShowAdDebugPanel", ads},
    {"ShowAdEventGui", ads},
    {"XDays", ads, "Days since the player's first one"},
    {"XGames", ads, "Races that the player has won"},
    {"ShowQvAdsLogs", ads},
    {"ApplovinVerboseLogging", ads, "Nothing reads it so far"},
    {"LogCurrentBannerInfo", ads},
    {"ResetUMPConsentInformation", ads},
    {"ChangeUMPDebugGeography", ads, "0 where the device is, 1 inside the EEA, 2 outside"},
    {"LogTCStringHumanReadable", ads},
});

}  // namespace
