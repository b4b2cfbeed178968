#include "game/shared/startup/QvGameManager.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/performance/AdaptiveResolution.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/startup/LoadingScreen.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "game/shared/startup/achievements/AchievementManager.h"
#include "game/shared/startup/achievements/QvQuestRewards.h"
#include "game/shared/startup/achievements/ToastController.h"
#include "game/shared/startup/bundles/RemoteAssetBundle.h"
#include "services/CrashLog.h"
#include "services/Settings.h"

// The life of the game manager, and the machine that runs its stages.
REGISTER(QvGameManager)

namespace {

constexpr float slowStart = 30;                                      // seconds after which a start is reported
constexpr float progressSteps = float(LoadingStage::AdManagerInit);  // from this stage on the bar is full

// No remote values are loaded yet: the one that the last run has stored counts.
void StartPerformanceManagers(SceneObject* host) {
  using StandardModules::Performance::Memory::LowMemoryResponder;
  constexpr int last = 100;  // place in the order in which handlers are asked when memory is short
  if (auto* memory = MemoryPressureCoordinator::GetOrAddTo(host)) {
    memory->Configure(true);
    static MemoryPressureCoordinator::Token response;
    response = memory->RegisterHandler(std::make_shared<LowMemoryResponder>(), last);
  }
  const bool disabled = Preferences::GetInt(AdaptiveResolutionController::RemoteDisableKey) == 1;
  if (AdaptiveResolutionController::ShouldInstall(true, disabled))
    AdaptiveResolutionController::Install(host)->WaitForStartup();
}

}  // namespace

QvGameManager::QvGameManager() : qvQuestRewards(std::make_shared<StandardModules::QvQuestRewards::QvQuestRewards>()) {}

void QvGameManager::OnCreate() {
  StrictSingleton::OnCreate();
  // SwitchOptions.cpp writes it by QvPrefs, which leaves it here only because device_keys.json names it.
  GameClock::advancingDays = Preferences::GetInt("AdvancedDays");
  IsFirstSession = Preferences::GetInt("firstSession", 1);
  Preferences::SetInt("firstSession", 0);
  AnrWarningThreshold = Preferences::GetFloat("AnrWarningThreshold", AnrWarningThreshold);
  QvDebug::Install();
  AndroidANRInfo::Instance().StartAppStartUp();
  StartupTracking::Instance()->BeginStartup();
  NetworkInfo::Instance()->StartRoutine();
  WriteQueue::onNotStored.Add(this, &QvGameManager::OnNotStored);
  DeviceInfo::StartLightweightANRDetector();
  StartPerformanceManagers(object);
  if (Scene::Active() && Scene::Active()->name.find("preload") == std::string::npos)
    LogWarning("[Startup] The game manager was made in scene {}, not in _preload.", Scene::Active()->name);
  CurrentVersion = Device::version;
  notificationsManager = object->Get<NotificationsManager>();
  prod_url = Settings::Text("functions.address");
  stage_url = Settings::Text("functions.stagingAddress", prod_url);

  std::string ran = Preferences::GetString("currentVersion");
  if (ran.empty()) ran = NumberText(Preferences::GetFloat("VersionRan"));
  if (ran != CurrentVersion) {
    Preferences::SetString("lastVersion", ran);
    Preferences::SetString("currentVersion", CurrentVersion);
  }
  CrashLog::SetKey("lastVersion", Preferences::GetString("lastVersion"));
}

void QvGameManager::OnStart() {
  StrictSingleton::OnStart();
  RemoteAssetBundles = RemoteAssetBundleHandler::BuiltIn();
  if (loadingScreen) loadingScreen->InitUI(tipLocTags);
  SetRemoteConfigInitialized(RemoteConfigStatus::Pending);
  RequestConsent();
}

void QvGameManager::OnUpdate() {
  if (Time::unscaledDelta > AnrWarningThreshold)
    LogWarning("ANR Warning: The last frame took more than {} seconds to play ({})", AnrWarningThreshold,
               Time::unscaledDelta);
  if (stage != LoadingStage::EndOfStartup) WatchSlowStart();
  WatchMainScene();
  if (LoadingStageUpdated) LoadingStageUpdate();
  CheckForReestablishConnection();
  if (remoteConfig == RemoteConfigStatus::Success && !std::exchange(verifiedRemoteconfig, true) &&
      SanityCheck != sanityAnswer)
    LogError(
        "RemoteConfig initialized but the values are INCORRECT. This is likely caused by the virtual "
        "SetUpFirebaseRemoteConfigDefaultValues not starting the dictionary from the .base class, or "
        "SetConfigVariables not calling the base class, or SetConfigVariables throwing an exception.");
}

void QvGameManager::WatchSlowStart() {
  timeElapsed[int(stage)] += Time::unscaledDelta;
  _timeTakenTotal += Time::unscaledDelta;
  // Reported only before the main scene is loaded: from then on all stages have larger numbers than this one.
  const bool tooLate = stage > LoadingStage::AttributionPartnerInit;
  const float withPlayer = timeElapsed[int(LoadingStage::TrackingPrompt)] + timeElapsed[int(LoadingStage::Ump)];
  if (_sentTooLongStartupEvent || tooLate || _timeTakenTotal - withPlayer <= slowStart) return;
  _sentTooLongStartupEvent = true;
  StartupTracking::SendTooLongStartupEvent(timeElapsed);
}

void QvGameManager::OnPause(bool paused) {
  UpdateScreenSleepTime(paused ? screenSleepsAsTheSystemSays : screenSleepTime);  // nobody looks at the game
  if (paused)
    Preferences::Flush();
  else if (notificationsManager)
    notificationsManager->DismissAllNotifications();
}

void QvGameManager::OnLateUpdate() { FileSave::FlushSaveQueue(); }

void QvGameManager::OnDestroy() {
  FileSave::FlushSaveQueue();
  Log("Destroying {}", GetType().name);
}

void QvGameManager::SetStage(LoadingStage next) {
  if (next == stage) return;
  if (stageComplete[int(next)])
    return LogError("Tried to reset LoadingStage to an already-complete value: {}!", NameOf(next));
  AnnounceStage();  // also one that ends before its first frame
  stageComplete[int(stage)] = true;
  stage = next;
  LoadingStageUpdated = true;
  UpdateProgressBar(float(stage) / progressSteps);
  auto* resolution = object->Get<AdaptiveResolutionController>();
  if (resolution && stage == LoadingStage::EndOfStartup) resolution->StartupComplete();
}

void QvGameManager::AnnounceStage() {
  if (std::exchange(announcedStage, stage) != stage) LogWarning("Current stage: {}", NameOf(stage));
}

void QvGameManager::SetRemoteConfigInitialized(RemoteConfigStatus status) {
  if (remoteConfig != RemoteConfigStatus::Success) remoteConfig = status;
}

void QvGameManager::WaitFor(std::function<bool()> done) {
  pendingJobs.push_back(std::move(done));
  LogWarning("Added waiting job");
}

void QvGameManager::LoadingStageUpdate() {
  // In the order of LoadingStage.
  constexpr void (QvGameManager::* work[])() = {
      &QvGameManager::RunGameManagerInit, &QvGameManager::RunFirebaseDeps,    &QvGameManager::RunRemoteConfig,
      &QvGameManager::RunConnectionCheck, &QvGameManager::RunTrackingPrompt,  &QvGameManager::RunUmp,
      &QvGameManager::RunVersionCheck,    &QvGameManager::RunAssetBundleInit, &QvGameManager::RunAuthCheck,
      &QvGameManager::RunLoadSaveData,    &QvGameManager::RunLoadMainScene,   &QvGameManager::RunAttributionPartnerInit,
      &QvGameManager::RunEnterMainScene,  &QvGameManager::RunPurchaserInit,   &QvGameManager::RunAdManagerInit,
      &QvGameManager::RunSignInPrompt,    &QvGameManager::RunSetIOSSpotlight, &QvGameManager::RunEndOfStartup};
  static_assert(std::size(work) == loadingStageCount);
  if (stage == LoadingStage::GameManagerInit && (!Scene::Active() || Scene::Active()->name != "_preload")) return;
  LoadingStageUpdated = false;
  AnnounceStage();
  (this->*work[int(stage)])();
  if (LoadingStageUpdated) UpdateProgressBar(float(stage) / progressSteps);  // the player sees that the start goes on
}

// Milliseconds. A long pause of the program counts as half a second.
double QvGameManager::WaitedThisFrame() { return double(std::clamp(Time::unscaledDelta, 0.f, 0.5f)) * 1000; }

// Milliseconds waited in a stage that began at `start`, in real seconds.
double QvGameManager::AdvanceWait(double& waited, double start) const {
  waited += WaitedThisFrame();
  return waited = std::min(waited, (Time::RealNow() - start) * 1000);
}

void QvGameManager::UpdateProgressBar(float progress, std::string textOverride) {
  if (async && async->Progress() < 0.99f) progress = async->Progress();
  if (textOverride.empty()) textOverride = GetDefaultLoadText();
  if (loadingScreen) loadingScreen->UpdateProgress(std::min(progress, 1.f), textOverride);
}

std::string QvGameManager::GetDefaultLoadText() {
  if (Time::RealNow() >= _loadTextNextUpdate) {
    ++_loadTextIndex;
    _loadTextNextUpdate = Time::RealNow() + 0.5;
  }
  if (loadingMessages.empty()) {  // the missing dots are written invisibly, so that the word stands still
    const size_t dots = size_t(_loadTextIndex % 4);
    return LocalizationManager::Translate("txtLoading", "Loading") + std::string(dots, '.') + "<color=#00000000>" +
           std::string(3 - dots, '.') + "</color>";
  }
  return loadingMessages[size_t(_loadTextIndex) % loadingMessages.size()];
}

bool QvGameManager::CheckIfNewVersionAvailable(const std::string& currentVersion, double minVersionRequested) {
  if (minVersionRequested == 0) return false;
  const auto version = ParseNumber(currentVersion);
  if (!version) LogError("Could not parse update version \"{}\"", currentVersion);
  return version && *version < minVersionRequested;
}
