// Options for experiments, logging, difficulty, the build and the date.
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/device/LogSwitches.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/liveevents/gameloop/GameLoopRegistry.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/BuildInfo.h"
#include "game/tester/SROptions.h"

enum class GameLoopVariantOverrideMode { Remote = -1, Off, On };

namespace {

constexpr const char *loopModeKey = "OverrideGameLoopVariantMode", *olderLoopKey = "OverrideGameLoopVariantValue";

bool ExperimentOn(const std::string& name) { return ExperimentValue(name) == 1; }

using standardmodules::Scripts::BuildInfo;

// Returns "Loading." before the game is running, and in a developer's own build, which doesn't contain its commit.
std::string BuildFact(std::string BuildInfo::* fact) {
  const bool known = RunningGame() && BuildInfo::Load().commitHash != BuildInfo().commitHash;
  return known ? BuildInfo::Load().*fact : "Loading.";
}

// A difficulty experiment whose variant testers can override. While the value of `switchKey` is true, that of
// `valueKey` replaces it. Both keys are the names of options.
struct DifficultyOverride {
  const char *switchKey, *valueKey, *experiment;
  bool defaultValue;  // has to match the option's getter below
};
constexpr DifficultyOverride difficultyOverrides[] = {
    {"OverrideEnablelingDDA", "EnableDDA", "EnableDDA", false},
    {"OverrideEnableEloVisual", "EnableEloVisual", "ShowEloBar", true},
    {"OverrideEnableEloVisualNoLossPopup", "EnableEloVisualNoLossPopup", "EnableEloVisualsNoEloLossPopup", false}};

// Players who have only used an older version have the older key, where 1 or more means On.
GameLoopVariantOverrideMode LoopMode() {
  if (QvPrefs::HasKey(loopModeKey)) return GameLoopVariantOverrideMode(QvPrefs::GetInt(loopModeKey, -1));
  return QvPrefs::GetInt(olderLoopKey) >= 1 ? GameLoopVariantOverrideMode::On : GameLoopVariantOverrideMode::Remote;
}

void ApplyOverride(const char* experiment, bool on, int variant) {
  if (on)
    OverrideExperiment(experiment, variant);
  else
    RestoreExperiment(experiment);
}

void ApplyDifficultyOptions() {
  if (!RunningGame()) return;
  for (const DifficultyOverride& entry : difficultyOverrides)
    ApplyOverride(entry.experiment, QvPrefs::GetBool(entry.switchKey),
                  QvPrefs::GetBool(entry.valueKey, entry.defaultValue));
  const GameLoopVariantOverrideMode mode = LoopMode();
  ApplyOverride("GameLoopVariant", mode != GameLoopVariantOverrideMode::Remote, int(mode));
  BaseDynamicDifficultyController::RefreshEloVisualsCache();
}

}  // namespace

class SwitchOptions : public OptionGroup {
 public:
  // Experiments
  bool UseNewTachometer() const { return ExperimentOn("UseNewTachometer"); }
  void SetUseNewTachometer(bool on) {
    OverrideExperiment("UseNewTachometer", on);
    DrivingHUD* display = Find<DrivingHUD>();
    if (!display) return Log("[SRDebug] DrivingHUD not found in scene - tachometer will update when gameplay starts");
    display->ApplyTachometerExperiment();
  }
  bool UseGuideline() const { return ExperimentOn("UseGuideline"); }
  void SetUseGuideline(bool on) {
    OverrideExperiment("UseGuideline", on);
    const auto* car = CarManager::IsAvailable() ? CarManager::Instance()->currentCar.Get() : nullptr;
    WayPointTracker* tracker = car ? car->Get<WayPointTracker>() : nullptr;
    if (!tracker) return Log("[SRDebug] WayPointTracker not available - guideline will update when gameplay starts");
    tracker->SetGuidelineEnabled(on);
    Log("[SRDebug] Guideline updated: {}", on ? "Enabled (arrow hidden)" : "Disabled (arrow shown)");
  }
  bool EnableSlipstreamVFX() const { return ExperimentOn("EnableSlipstreamVFX"); }
  void SetEnableSlipstreamVFX(bool on) {
    OverrideExperiment("EnableSlipstreamVFX", on);
    Log("[SRDebug] Slipstream VFX: {}", on ? "Enabled" : "Disabled");
  }
  // Nothing reads this experiment so far: quests are available once the tutorial is completed.
  void SetQuestsExperimentEnabled() { OverrideExperiment("IsQuestsEnabled", true); }

  // Logging
  bool ShowExperimentDebug() const { return QvPrefs::GetBool("ShowExperimentDebug"); }
  void SetShowExperimentDebug(bool on) {
    QvPrefs::SetBool("ShowExperimentDebug", on);
    logSwitches.ShowExperimentDebug = on;
  }
  bool ShowCratesFTUEDebugLogs() const { return logSwitches.ShowCratesFTUEDebugLogs; }
  void SetShowCratesFTUEDebugLogs(bool on) { logSwitches.ShowCratesFTUEDebugLogs = on; }
  bool ShowCarShopControllerDebugLogs() const { return logSwitches.ShowCarShopControllerDebugLogs; }
  void SetShowCarShopControllerDebugLogs(bool on) { logSwitches.ShowCarShopControllerDebugLogs = on; }
  bool ShowCarInfoPanelDebugLogs() const { return logSwitches.ShowCarInfoPanelDebugLogs; }
  void SetShowCarInfoPanelDebugLogs(bool on) { logSwitches.ShowCarInfoPanelDebugLogs = on; }

  // Difficulty. DDA adapts it to the player (dynamic difficulty adjustment). Elo is the player's rating, and K limits
  // how much one result changes it.
  bool OverrideEnablelingDDA() const { return QvPrefs::GetBool("OverrideEnablelingDDA"); }
  void SetOverrideEnablelingDDA(bool on) { SetDifficultyOption("OverrideEnablelingDDA", on); }
  bool EnableDDA() const { return QvPrefs::GetBool("EnableDDA"); }
  void SetEnableDDA(bool on) { SetDifficultyOption("EnableDDA", on); }
  GameLoopVariantOverrideMode OverrideGameLoopVariant() const { return LoopMode(); }
  void SetOverrideGameLoopVariant(GameLoopVariantOverrideMode mode) {
    QvPrefs::SetInt(loopModeKey, int(mode));
    ApplyDifficultyOptions();
    GameLoopRegistry::InitializeAll();
  }
  int GameLoopVariant() const { return BaseDynamicDifficultyController::GameLoopVariant(); }
  bool OverrideK() const { return overrideK; }
  void SetOverrideK(bool on) {
    overrideK = on;
    EloConfig::SetKFactor(on ? K() : Remote().K);
  }
  int K() const { return QvPrefs::GetInt("K", 16); }
  void SetK(int value) {
    QvPrefs::SetInt("K", value);
    if (overrideK) EloConfig::SetKFactor(value);
  }
  bool OverrideEnableEloVisual() const { return QvPrefs::GetBool("OverrideEnableEloVisual"); }
  void SetOverrideEnableEloVisual(bool on) { SetDifficultyOption("OverrideEnableEloVisual", on); }
  bool EnableEloVisual() const { return QvPrefs::GetBool("EnableEloVisual", true); }
  void SetEnableEloVisual(bool on) { SetDifficultyOption("EnableEloVisual", on); }
  bool OverrideEnableEloVisualNoLossPopup() const { return QvPrefs::GetBool("OverrideEnableEloVisualNoLossPopup"); }
  void SetOverrideEnableEloVisualNoLossPopup(bool on) { SetDifficultyOption("OverrideEnableEloVisualNoLossPopup", on); }
  bool EnableEloVisualNoLossPopup() const { return QvPrefs::GetBool("EnableEloVisualNoLossPopup"); }
  void SetEnableEloVisualNoLossPopup(bool on) { SetDifficultyOption("EnableEloVisualNoLossPopup", on); }
  // These two options are saved, but nothing reads them yet.
  bool EnableDifficultyRelief() const { return QvPrefs::GetBool("EnableDifficultyRelief"); }
  void SetEnableDifficultyRelief(bool on) { QvPrefs::SetBool("EnableDifficultyRelief", on); }
  int DifficultyReliefThreshold() const { return QvPrefs::GetInt("DifficultyReliefThreshold", 3); }
  void SetDifficultyReliefThreshold(int value) { QvPrefs::SetInt("DifficultyReliefThreshold", value); }

  // Build and date
  std::string CommitHash() const { return BuildFact(&BuildInfo::commitHash); }
  std::string BuildTime() const { return BuildFact(&BuildInfo::buildTime); }
  int AdvanceDays() const { return GameClock::advancingDays; }
  void SetAdvanceDays(int days) {
    GameClock::advancingDays = days;
    SROptions::Current().OnValueChanged("AdvancingDays", days);
    QvPrefs::SetInt("AdvancedDays", days);  // QvGameManager reads it at the next start
  }
  std::string CurrentDate() const { return RunningGame() ? GameClock::UtcNow().Text("MM/dd/yyyy HH:mm:ss") : ""; }

  MEMBERS(SwitchOptions, OptionGroup, UseNewTachometer, UseGuideline, EnableSlipstreamVFX, SetQuestsExperimentEnabled,
          ShowExperimentDebug, ShowCratesFTUEDebugLogs, ShowCarShopControllerDebugLogs, ShowCarInfoPanelDebugLogs,
          OverrideEnablelingDDA, EnableDDA, OverrideGameLoopVariant, GameLoopVariant, OverrideK, K,
          OverrideEnableEloVisual, EnableEloVisual, OverrideEnableEloVisualNoLossPopup, EnableEloVisualNoLossPopup,
          EnableDifficultyRelief, DifficultyReliefThreshold, CommitHash, BuildTime, AdvanceDays, CurrentDate)

 private:
  void SetDifficultyOption(const char* key, bool on) {
    QvPrefs::SetBool(key, on);
    ApplyDifficultyOptions();
  }
  bool overrideK = false;
};
REGISTER(SwitchOptions)

namespace {

const OptionsOf<SwitchOptions> switches({
    {"UseNewTachometer", "HUD Settings", "Toggle between new tachometer and classic speed display"},
    {"UseGuideline", "HUD Settings",
     "Toggle guideline path on/off during races (when off, uses floating arrow instead)"},
    {"EnableSlipstreamVFX", "VFX Settings", "A/B test: Toggle slipstream VFX (speed lines + trails) on/off"},
    {"SetQuestsExperimentEnabled", "Development Tools - Experiments", "Enable the Quests experiment/feature flag"},
    {"ShowExperimentDebug", "Experiments"},
    {"ShowCratesFTUEDebugLogs", "Debug Logs"},
    {"ShowCarShopControllerDebugLogs", "Debug Logs"},
    {"ShowCarInfoPanelDebugLogs", "Debug Logs"},
    {"OverrideEnablelingDDA", "DDA"},
    {"EnableDDA", "DDA"},
    {.name = "OverrideGameLoopVariant",
     .category = "DDA",
     .description = "The remote value, forced Off or forced On",
     .lowest = -1,
     .highest = 1,
     .choices = {"Remote value", "Off", "On"}},
    {"GameLoopVariant", "DDA"},
    {"OverrideK", "DDA"},
    {"K", "DDA"},
    {"OverrideEnableEloVisual", "DDA - Elo Visuals"},
    {"EnableEloVisual", "DDA - Elo Visuals"},
    {"OverrideEnableEloVisualNoLossPopup", "DDA - Elo Visuals"},
    {"EnableEloVisualNoLossPopup", "DDA - Elo Visuals"},
    {"EnableDifficultyRelief", "Difficulty Relief"},
    {"DifficultyReliefThreshold", "Difficulty Relief"},
    {"CommitHash", "Info"},
    {"BuildTime", "Info"},
    {"AdvanceDays", "Overrides"},
    {"CurrentDate", "Overrides"},
});

// Applies the options that are saved between runs.
const AtStartup readSwitches(StartupPhase::AfterFirstScene, [] {
  SaveFileManager::AddOnDataLoaded([] {
    logSwitches.ShowExperimentDebug = QvPrefs::GetBool("ShowExperimentDebug");
    ApplyDifficultyOptions();
  });
});

}  // namespace
