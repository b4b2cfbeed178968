#include "game/shared/core/Experiments.h"

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/platform/Preferences.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/device/LogSwitches.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/RemoteConfig.h"

// Experiments are remote values that differ between players. The remote value `experimentMapping` lists them.
namespace {

// The variant that is stored for players who already had the game when an experiment for new players began.
// GetExperimentValue() returns 0 for it. Stored on devices, so never change this number.
constexpr int pinnedControl = 9;
constexpr int noOverride = -1;

struct ExperimentMapping {
  std::string experiment, description, stringname;
  bool onlyNewUsers = false;
};
FIELDS(ExperimentMapping, experiment, description, stringname, onlyNewUsers)

// Analytics expects these letters in every summary, even if no experiment uses them.
OrderedMap<std::string, int> InitialValues() {
  OrderedMap<std::string, int> values;
  for (char letter = 'A'; letter <= 'Y'; ++letter) values[std::string(1, letter)] = 0;
  return values;
}

OrderedMap<std::string, int> experimentValues = InitialValues();  // variant by experiment
OrderedMap<std::string, std::string> experimentKeys;              // experiment by the name that callers use
// All variants in one text for analytics, URL-encoded
std::string rConfigInfo;

// The variant for offline players if no earlier start has stored one. Features that settings/remote.json enables for
// everybody in the driving game must be listed here, too, otherwise these players wouldn't see them.
int OfflineDefault(const std::string& name) {
  const std::string key = UpperCase(name);
  return key == "USEGUIDELINE" || key == "ENABLESLIPSTREAMVFX" ? 1 : 0;
}

std::string OverrideKey(const std::string& name) { return "experiment-" + UpperCase(name) + "-override"; }
std::string LastValueKey(const std::string& name) { return "experiment-" + UpperCase(name) + "-lastValue"; }

int* VariantOf(const std::string& name) {
  const std::string* experiment = Lookup(experimentKeys, UpperCase(name));
  return experiment ? Lookup(experimentValues, *experiment) : nullptr;
}

void ReportUnknownExperiment(const std::string& name) {
  MainThreadDispatcher::Enqueue([name] {
    std::vector<std::string> known;
    for (const auto& [key, experiment] : experimentKeys) known.push_back(key);
    LogError("No experimentKey found for {}. Available keys: {}", name, fmt::join(known, ", "));
  });
}

}  // namespace

void QvGameManager::ConfigureExperimentVariables() {
  std::vector<ExperimentMapping> mapping;
  if (!experimentMapping.empty())
    Guard("[Experiments] mapping", [&] { FromText(experimentMapping, "experimentMapping", mapping); });
  for (const ExperimentMapping& entry : mapping) {
    if (entry.stringname.empty()) continue;
    const std::string key = UpperCase(entry.stringname), experiment = UpperCase(entry.experiment);
    experimentKeys[key] = experiment;
    try {
      const int variant = int(RemoteConfig::Whole(entry.stringname));
      experimentValues[experiment] = variant;
      // Experiments for new players keep their first variant, which is stored as an override.
      const auto pinned = GetExperimentOverride(entry.stringname);
      if (!entry.onlyNewUsers) {
        ClearExperimentOverride(entry.stringname);
      } else if (pinned) {
        experimentValues[experiment] = *pinned;
        Log("Overriding experiment {} with value {}", experiment, *pinned);
      } else {
        SetExperimentOverride(entry.stringname, IsFirstSession ? variant : pinnedControl);
      }
      Log("Set experimentKeys {} to {} and experimentValues {} to {}", key, experiment, experiment,
          experimentValues[experiment]);
    } catch (const std::exception& error) {
      LogWarning("Active experiment {} has no value set for remote config key {}! {}", entry.experiment,
                 entry.stringname, error.what());
    }
  }
  for (const auto& [key, experiment] : experimentKeys)  // for runs without a connection
    Preferences::SetInt(LastValueKey(key), LookupOr(experimentValues, experiment, 0));
  std::string summary;
  for (const auto& [experiment, variant] : experimentValues)
    summary += "_" + experiment + "_" + std::to_string(variant);
  rConfigInfo = EscapeUrl(summary);
}

int QvGameManager::GetExperimentValue(const std::string& experimentName) {
  int value = 0;
  if (IsOfflineMode)
    value = Preferences::GetInt(LastValueKey(experimentName), OfflineDefault(experimentName));
  else if (const int* variant = VariantOf(experimentName))
    value = *variant;
  else {
    value = GetExperimentOverride(experimentName).value_or(0);
    if (logSwitches.ShowExperimentDebug) ReportUnknownExperiment(experimentName);
  }
  return value == pinnedControl ? 0 : value;
}

int ExperimentValue(const std::string& name) {
  QvGameManager* manager = QvGameManager::IfAvailable();
  return manager ? manager->GetExperimentValue(name) : 0;
}

void OverrideExperiment(const std::string& name, int variant) {
  QvGameManager::Instance()->SetExperimentOverride(name, variant);
}
void RestoreExperiment(const std::string& name) {
  QvGameManager* manager = QvGameManager::IfAvailable();
  if (!manager || !manager->HasExperimentOverride(name)) return;
  // An override also sets the current variant, so this stores one and deletes it again.
  manager->SetExperimentOverride(name, int(RemoteConfig::Whole(name)));
  manager->ClearExperimentOverride(name);
}
std::string Rconfig() { return QvGameManager::Rconfig(); }

void QvGameManager::SetExperimentOverride(const std::string& stringName, int value) {
  int* variant = VariantOf(stringName);
  if (!variant) return LogWarning("[Experiments] {} stays as it is: it is not in experimentMapping", stringName);
  Preferences::SetInt(OverrideKey(stringName), value);
  if (*variant != value) LogWarning("Overriding experiment {} to {}!", stringName, value);
  *variant = value;
}
bool QvGameManager::HasExperimentOverride(const std::string& stringName) const {
  return Preferences::Has(OverrideKey(stringName));
}
std::optional<int> QvGameManager::GetExperimentOverride(const std::string& stringName) const {
  const int value = Preferences::GetInt(OverrideKey(stringName), noOverride);
  return value == noOverride ? std::nullopt : std::optional(value);
}
void QvGameManager::ClearExperimentOverride(const std::string& stringName) {
  Preferences::Delete(OverrideKey(stringName));
}

std::string QvGameManager::Rconfig() {
  if (!Available() || (rConfigInfo.empty() && Instance()->IsOfflineMode)) return "Offline";
  return rConfigInfo;
}
