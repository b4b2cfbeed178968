// Advertisements, consent, rating, and how the program itself fares.
#include "engine/platform/Device.h"
#include "engine/platform/OpenAddress.h"
#include "game/core/GameClock.h"
#include "game/device/DeviceInfo.h"
#include "game/device/debug/PerformanceMetricsOverlay.h"
#include "game/device/debug/SROptions.h"
#include "game/save/QvPrefs.h"
#include "game/startup/QvGameManager.h"

namespace {

constexpr const char *firstDayKey = "firstDay-StandardModulesAdManager",
                     *gamesKey = "winCount-StandardModulesAdManager";

}  // namespace

class DiagnosticsOptions : public OptionGroup {
 public:
  // Advertisements and consent
  bool UseDummyRewardedAds() const { return QvPrefs::GetBool("UseDummyRewardedAds"); }
  void SetUseDummyRewardedAds(bool on) { QvPrefs::SetBool("UseDummyRewardedAds", on); }
  bool ShowAdEventGui() const { return QvPrefs::GetBool("ShowAdEventGui"); }
  void SetShowAdEventGui(bool on) { QvPrefs::SetBool("ShowAdEventGui", on); }
  int XDays() const {
    const DateTime now = GameClock::UtcNow();
    return int((now - QvPrefs::GetDate(firstDayKey, now)).TotalDays());
  }
  void SetXDays(int days) { QvPrefs::SetDate(firstDayKey, GameClock::UtcNow().AddDays(-days)); }
  int XGames() const { return QvPrefs::GetInt(gamesKey); }
  void SetXGames(int games) { QvPrefs::SetInt(gamesKey, games); }
  int ChangeUMPDebugGeography() const { return QvPrefs::GetInt("DebugUMPGeography"); }
  void SetChangeUMPDebugGeography(int place) {
    constexpr const char* places[] = {"none", "inside the EEA", "outside the EEA"};
    QvPrefs::SetInt("DebugUMPGeography", place % 3);
    Log("[SRDebug] Consent is asked for as if the device were: {}. Restart the app.", places[std::abs(place % 3)]);
  }

  // Purchases, links and rating
  bool ForceFailPurchaserInit() const { return QvPrefs::GetBool("ForceFailPurchaserInit"); }
  void SetForceFailPurchaserInit(bool on) { QvPrefs::SetBool("ForceFailPurchaserInit", on); }
  void OpenGameUpdateRatingLink() { OpenAddress(QvGameManager::Instance()->GetUpdateGameLink()); }

  // The program
  void SRCauseNativeCrashAbort() {
    LogError("Sending Abort Crash");
    std::abort();
  }
  void TriggerANR() { DeviceInfo::TriggerANR(); }
  int DetectedANRsThisVersion() const { return DeviceInfo::DetectedANRs(); }
  void SetDetectedANRsThisVersion(int count) { QvPrefs::SetInt("ANRCount-" + Device::version, count, true); }
  bool ShowPerformanceOverlay() const { return PerformanceMetricsOverlay::ShowOverlay; }
  void SetShowPerformanceOverlay(bool on) { PerformanceMetricsOverlay::ShowOverlay = on; }

  MEMBERS(DiagnosticsOptions, OptionGroup, UseDummyRewardedAds, ShowAdEventGui, XDays, XGames, ChangeUMPDebugGeography,
          ForceFailPurchaserInit, OpenGameUpdateRatingLink, SRCauseNativeCrashAbort, TriggerANR,
          DetectedANRsThisVersion, ShowPerformanceOverlay)
};
REGISTER(DiagnosticsOptions)

namespace {

const OptionsOf<DiagnosticsOptions> diagnostics({
    {"UseDummyRewardedAds", "Ads"},
    {"ShowAdEventGui", "Ads"},
    {"XDays", "Ads"},
    {"XGames", "Ads"},
    {"ChangeUMPDebugGeography", "Ads"},
    {"ForceFailPurchaserInit", "IAP"},
    {"OpenGameUpdateRatingLink", "Links"},
    {"TriggerANR", "Crash Testing", "Stands still until the watchdog notices"},
    {"DetectedANRsThisVersion", "Crash Testing"},
    {"SRCauseNativeCrashAbort", "Crash Testing", "Ends the program at once"},
    {"ShowPerformanceOverlay", "Performance Stat"},
});

}  // namespace
