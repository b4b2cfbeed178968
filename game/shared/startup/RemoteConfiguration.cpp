#include "engine/base/File.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "game/shared/analytics/performance/PerfConfig.h"
#include "game/shared/core/QvNetworkUtils.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/performance/AdaptiveResolution.h"
#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"
#include "game/shared/liveevents/difficulty/EloConfig.h"
#include "game/shared/liveevents/gameloop/GameLoopRegistry.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "game/shared/startup/bundles/RemoteAssetBundle.h"
#include "services/Reachability.h"
#include "services/RemoteConfig.h"
#include "services/Settings.h"

// Fetches the remote values once per run, and copies them into the fields of RemoteValues.
namespace {

constexpr const char* fetchedBeforeKey = "configFetchedAndWaiting";  // set if an earlier run has fetched values

// Members whose remote value has a different name.
constexpr std::pair<std::string_view, const char*> renamed[] = {{"gameRatingLink", "gameLink"},
                                                                {"ShowRateDialog", "showRateDialog"},
                                                                {"maxConcurrentImmersiveAds", "MaxImmersiveAds"},
                                                                {"SanityCheck", "RemoteConfigSanityCheck"},
                                                                {"minimumSpace", "MinimumSpace"}};

template <class T>
void ReadRemote(const std::string& key, T& value) {
  if constexpr (std::is_same_v<T, std::string>)
    value = RemoteConfig::Text(key);
  else if constexpr (std::is_same_v<T, bool>)
    value = RemoteConfig::Flag(key);
  else if constexpr (std::is_floating_point_v<T>)
    value = T(RemoteConfig::Decimal(key));
  else if (const int64_t whole = RemoteConfig::Whole(key); std::in_range<T>(whole))
    value = T(whole);
  else
    throw std::out_of_range("the remote value \"" + key + "\" is too large");
}

// A typo in the remote catalogue must not cost players the content that the game needs at the start, such as missions.
bool ListsRequiredBundles(const std::string& catalogue) {
  RemoteAssetBundleHandler remote, builtIn;
  return Guard("[RemoteConfig] This content catalogue is no use", [&] {
    builtIn.Parse(RemoteAssetBundleHandler::BuiltIn());
    remote.Parse(catalogue);
    for (const RemoteAssetBundle& bundle : builtIn.Bundles())
      if (!bundle.isOnDemand && !remote.Find(bundle.name)) throw std::runtime_error("it lacks " + bundle.name);
  });
}

}  // namespace

std::string RemoteKeyOf(std::string_view member) {
  for (const auto& [name, key] : renamed)
    if (name == member) return key;
  return std::string(member);
}

Json QvGameManager::SetUpFirebaseRemoteConfigDefaultValues() {
  Json defaults = Json::object();
  RemoteValues& values = *this;
  EachField([&](const char* name, auto member, auto) { defaults[RemoteKeyOf(name)] = values.*member; }, &values);
  for (const auto& [name, key] : renamed)
    if (!defaults.contains(key)) LogError("[RemoteConfig] {} is never read: RemoteValues has no {}", key, name);
  defaults[RemoteKeyOf("SanityCheck")] = sanityCheckValue;
  defaults[RemoteKeyOf("gameRatingLink")] = GetGameRatingLink();
  defaults[AdaptiveResolutionController::RemoteDisableKey] = false;
  defaults[PerfConfig::KEY] = "";
  constexpr int deviceAndCloud = int(StandardModules::SaveSystem::SaveMode::Hybrid);
  defaults["SaveConfig"] =
      Json{{"mode", deviceAndCloud}, {"saveEndpoint", Settings::Text("save.databaseAddress")}}.dump();
  return defaults;
}

// A value that can't be read keeps its old value, and doesn't affect the others.
void QvGameManager::SetConfigVariables() {
  RemoteValues& values = *this;
  const auto read = [&](const char* name, auto member, auto) {
    Guard("[RemoteConfig]", [&] { ReadRemote(RemoteKeyOf(name), values.*member); });
  };
  EachField(read, &values);
  if (!RemoteAssetBundles.empty() && !ListsRequiredBundles(RemoteAssetBundles))
    RemoteAssetBundles = RemoteAssetBundleHandler::BuiltIn();
  if (showAdsLevelBanners == -1) showAdsLevelBanners = showAdsLevel;
  if (showNoAds == "true" && !AlwaysAllowAds) {
    showAds = false;
    Log("Setting showAds to false because showNoAds is set to true.");
  }
  EloConfig::SetKFactor(K);
  Preferences::SetString(consentTestDevicesKey, UMPDebugModeDeviceIdentifiers);
  if (!SaveConfig.empty()) SaveFileManager::SetConfig(SaveConfig, /*lockConfig*/ false);
}

Routine QvGameManager::FetchFirebaseConfig() {
  const bool fetchedBefore = Preferences::GetInt(fetchedBeforeKey);
  const Task<> defaults = RemoteConfig::SetDefaults(SetUpFirebaseRemoteConfigDefaultValues());
  co_await Until([defaults] { return defaults.Done(); });
  if (!defaults.Succeeded()) co_return RemoteConfigFail();

  const Task<> fetch = RemoteConfig::Fetch();
  // Once the start has stopped waiting, the values of an earlier run are used if there are any, just as without a
  // connection. They apply for the whole run, even if an answer still comes.
  co_await Until(
      [this, fetch, fetchedBefore] { return fetch.Done() || (fetchedBefore && stage > LoadingStage::RemoteConfig); });
  if (!fetch.Succeeded()) {
    LogError("FetchAsync task encountered some error. Setting status to Failed. {}",
             fetch.Done() ? fetch.Error() : "no answer");
    if (!fetchedBefore) co_return RemoteConfigFail();
    LogError("Activating previously fetched config instead, as a fallback.");
  } else if (FetchConfigComplete()) {
    WebCheck::NetVerified();
  } else {
    LogError("Failed fetching remote config.");
    co_return RemoteConfigFail();
  }
  const Task<bool> activate = RemoteConfig::Activate();
  co_await Until([activate] { return activate.Done(); });
  if (!activate.Succeeded()) co_return RemoteConfigFail();
  RemoteConfigSuccess(activate.Value());
}

// Returns whether there are values to activate.
bool QvGameManager::FetchConfigComplete() {
  const RemoteConfig::FetchInfo& info = RemoteConfig::Info();
  switch (info.status) {
    case RemoteConfig::Status::Success:
      Log("Remote config data fetched and ready to activate (last fetch time {}).", info.lastFetch.Text());
      Preferences::SetInt(fetchedBeforeKey, 1);
      break;
    case RemoteConfig::Status::Failure:
      CheckAndSetConfigVariables(false);
      if (info.reason == RemoteConfig::Reason::Throttled)
        LogError("Remote config fetch throttled until {}", info.throttledUntil.Text());
      else
        LogError("Remote Config fetch failed {}",
                 info.reason == RemoteConfig::Reason::Error ? "for unknown reason" : "with unknown error code");
      break;
    case RemoteConfig::Status::Pending:
      Log("Latest Fetch call still pending.");
  }
  return info.status == RemoteConfig::Status::Success;
}

// Applies the remote values once per run, sometimes while the player is already playing, and not at all if the very
// first start gets no answer. So everything set up here has to work with the defaults of RemoteValues, too.
void QvGameManager::CheckAndSetConfigVariables(bool fromActivate) {
  if (isRemoteCofigVariablesSet || (IsOfflineMode && !fromActivate)) return;
  isRemoteCofigVariablesSet = true;
  SetConfigVariables();
  constexpr const char* fixedResolution = AdaptiveResolutionController::RemoteDisableKey;
  Guard("[RemoteConfig]", [] { Preferences::SetInt(fixedResolution, RemoteConfig::Flag(fixedResolution)); });
  if (auto* memory = MemoryPressureCoordinator::IfAvailable())
    memory->SetOptimizationsEnabled(Device::Profile().platform == Platform::Android ? AndroidMemoryOptimizationEnabled
                                                                                    : IOSMemoryOptimizationEnabled);
  deviceExclusionSettings.AddNames(AdditionalExcludedDevices);
  ConfigureExperimentVariables();
  GameLoopRegistry::InitializeAll();
  try {
    EventSendProbability =
        FromJsonOrThrow<OrderedMap<std::string, float>>(ParseJson(EventSendProbabilityJson), "chances");
  } catch (const std::exception& error) {
    QvNetworkUtils::YeetMessageToAlertsChannel(
        fmt::format("Error parsing EventSendProbabilityJson {}: {}", EventSendProbabilityJson, error.what()));
  }
}

void QvGameManager::RemoteConfigSuccess(bool hasNewValues) {
  Log("Activating config...");
  if (!hasNewValues) LogWarning("Remote Config was already activated");
  CheckAndSetConfigVariables(true);
  SetRemoteConfigInitialized(RemoteConfigStatus::Success);
  if (stage == LoadingStage::RemoteConfig) SetStage(LoadingStage::ConnectionCheck);
  DeviceInfo::UpdateDetectorConfig();
  StartupTracking::Instance()->FirebaseComplete(true);
  QvPrefs::SetFloat("VersionRan", float(std::atof(Device::version.c_str())));
}

void QvGameManager::RemoteConfigFail() {
  SetRemoteConfigInitialized(RemoteConfigStatus::Failed);
  if (stage == LoadingStage::RemoteConfig) SetStage(LoadingStage::ConnectionCheck);
  StartupTracking::Instance()->FirebaseComplete(false);
}
