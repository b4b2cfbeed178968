// Options for purchases, ratings, crashes and performance, and plain backgrounds for marketing pictures.
#include "engine/platform/Device.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/Preferences.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/popups/MarketingDebug.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/RatePromptGate.h"
#include "game/tester/PerformanceMetricsOverlay.h"
#include "game/tester/SROptions.h"
#include "game/tester/TesterPanel.h"

namespace {

void ShowBackground(void (MarketingDebug::*show)()) {
  if (MarketingDebug* tool = Find<MarketingDebug>()) return (tool->*show)();
  LogWarning("MarketingDebug component not found in the scene.");
}

}  // namespace

class DiagnosticsOptions : public OptionGroup {
 public:
  bool ForceFailPurchaserInit() const { return QvPrefs::GetBool("ForceFailPurchaserInit"); }
  void SetForceFailPurchaserInit(bool on) { QvPrefs::SetBool("ForceFailPurchaserInit", on); }
  void OpenGameUpdateRatingLink() { OpenAddress(QvGameManager::Instance()->GetUpdateGameLink()); }
  void ResetRatingHistory() {
    Log("Resetting rating history..");
    RatePromptGate::SetRatePopupCount(0);
    RatePromptGate::SetRateEnabled(true);
    RatePromptGate::SetNextRateTicks(0);
  }

  // Crashes and performance
  void SRCauseNativeCrashAbort() {
    LogError("Sending Abort Crash");
    std::abort();
  }
  void TriggerANR() { DeviceInfo::TriggerANR(); }
  float AnrWarningThreshold() const {
    const QvGameManager* game = QvGameManager::IfAvailable();  // missing while only a template is shown
    return game ? game->AnrWarningThreshold : 0;
  }
  void SetAnrWarningThreshold(float seconds) {
    QvGameManager::Instance()->AnrWarningThreshold = seconds;
    Preferences::SetFloat("AnrWarningThreshold", seconds);
  }
  int DetectedANRsThisVersion() const { return DeviceInfo::DetectedANRs(); }
  // Stored on this device. The key has to match CountKey() in DeviceInfo.cpp.
  void SetDetectedANRsThisVersion(int count) { QvPrefs::SetInt("ANRCount-" + Device::version, count, true); }
  void MoveSRDebugger() { TesterPanel::MoveToNextCorner(); }
  bool ShowPerformanceOverlay() const { return PerformanceMetricsOverlay::ShowOverlay; }
  void SetShowPerformanceOverlay(bool on) { PerformanceMetricsOverlay::ShowOverlay = on; }

  void SetBGColorGreen() { ShowBackground(&MarketingDebug::ShowGreenDebugBG); }
  void SetBGColorBlue() { ShowBackground(&MarketingDebug::ShowBlueDebugBG); }
  void SetBGColorPurple() { ShowBackground(&MarketingDebug::ShowPurpleDebugBG); }
  void SetBGColorYellow() { ShowBackground(&MarketingDebug::ShowYellowDebugBG); }

  MEMBERS(DiagnosticsOptions, OptionGroup, ForceFailPurchaserInit, OpenGameUpdateRatingLink, ResetRatingHistory,
          SRCauseNativeCrashAbort, TriggerANR, AnrWarningThreshold, DetectedANRsThisVersion, MoveSRDebugger,
          ShowPerformanceOverlay, SetBGColorGreen, SetBGColorBlue, SetBGColorPurple, SetBGColorYellow)
};
REGISTER(DiagnosticsOptions)

namespace {

constexpr const char *crashes = "Crash Testing", *backgrounds = "Marketing Debug";

const OptionsOf<DiagnosticsOptions> diagnostics({
    {"ForceFailPurchaserInit", "IAP", "Nothing reads it so far"},
    {"OpenGameUpdateRatingLink", "Links"},
    {"ResetRatingHistory", "Rate Testing", "The question for a rating may come again at once"},
    {"TriggerANR", crashes, "Stands still until the watchdog notices"},
    {.name = "AnrWarningThreshold", .category = crashes, .description = "Seconds", .step = 0.2f},
    {"DetectedANRsThisVersion", crashes},
    {.name = "SRCauseNativeCrashAbort",
     .category = crashes,
     .description = "Ends the program at once",
     .endsProgram = true},
    {"MoveSRDebugger", "SRDebug", "Moves this panel to the next corner"},
    {"ShowPerformanceOverlay", "Performance Stat"},
    {"SetBGColorGreen", backgrounds},
    {"SetBGColorBlue", backgrounds},
    {"SetBGColorPurple", backgrounds},
    {"SetBGColorYellow", backgrounds},
});

}  // namespace
