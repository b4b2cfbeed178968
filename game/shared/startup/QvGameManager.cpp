#include "game/shared/startup/QvGameManager.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Window.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/performance/AdaptiveResolution.h"
#include "game/shared/save/QvPrefs.h"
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

// Creates the game manager and runs the stages of the start-up.
REGISTER(QvGameManager)

namespace {

constexpr float slowStartSeconds = 30;                               // slower starts are reported
constexpr float progressSteps = float(LoadingStage::AdManagerInit);  // the progress bar is full from this stage on

// The remote values haven't been fetched yet, so this uses the setting stored by the last run.
void StartPerformanceManagers(SceneObject* host) {
  using StandardModules::Performance::Memory::LowMemoryResponder;
  constexpr int lastPriority = 100;  // handlers for low memory with a lower priority number are called first
  if (auto* memory = MemoryPressureCoordinator::GetOrAddTo(host)) {
    memory->Configure(true);
    static MemoryPressureCoordinator::Token response;
    response = memory->RegisterHandler(std::make_shared<LowMemoryResponder>(), lastPriority);
  }
  const bool disabled = Preferences::GetInt(AdaptiveResolutionController::RemoteDisableKey) == 1;
  if (AdaptiveResolutionController::ShouldInstall(/*enabledInInspector*/ true, disabled))
    AdaptiveResolutionController::Install(host)->WaitForStartup();
}

}  // namespace

const RunFacts& ThisRun() {
  static const RunFacts none;
  return QvGameManager::Available() ? *QvGameManager::Instance() : none;
}
RunFacts* RunningGame() { return QvGameManager::IfAvailable(); }
RemoteValues& Remote() {
  static RemoteValues defaults;
  return QvGameManager::Available() ? *QvGameManager::Instance() : defaults;
}

QvGameManager::QvGameManager() : qvQuestRewards(std::make_shared<StandardModules::QvQuestRewards::QvQuestRewards>()) {}

void QvGameManager::OnCreate() {
  StrictSingleton::OnCreate();
  GameClock::advancingDays = QvPrefs::GetInt("AdvancedDays");
  IsFirstSession = QvPrefs::GetInt("firstSession", 1);
  QvPrefs::SetInt("firstSession", 0);
  AnrWarningThreshold = Preferences::GetFloat("AnrWarningThreshold", AnrWarningThreshold);
  QvDebug::Install();
  AndroidANRInfo::Instance().StartAppStartUp();
  StartupTracking::Instance()->BeginStartup();
  NetworkInfo::Instance()->StartRoutine();
  WriteQueue::onWriteFailed.Add(this, &QvGameManager::OnNotStored);
  DeviceInfo::StartLightweightANRDetector();
  StartPerformanceManagers(object);
  if (Scene::Active() && Scene::Active()->name.find("preload") == std::string::npos)
    LogWarning("[Startup] The game manager was made in scene {}, not in _preload.", Scene::Active()->name);
  CurrentVersion = Device::version;
  notificationsManager = object->Get<NotificationsManager>();
  prod_url = Settings::Text("functions.address");
  stage_url = Settings::Text("functions.stagingAddress", prod_url);

  std::string lastRunVersion = QvPrefs::GetString("currentVersion");
  if (lastRunVersion.empty()) lastRunVersion = NumberText(QvPrefs::GetFloat("VersionRan"));
  if (lastRunVersion != CurrentVersion) {
    QvPrefs::SetString("lastVersion", lastRunVersion);
    QvPrefs::SetString("currentVersion", CurrentVersion);
  }
  CrashLog::SetKey("lastVersion", QvPrefs::GetString("lastVersion"));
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
  if (stage != LoadingStage::EndOfStartup) TrackStartTime();
  CheckMainScene();
  if (LoadingStageUpdated) LoadingStageUpdate();
  if (remoteConfig != RemoteConfigStatus::Success || verifiedRemoteconfig) return;
  verifiedRemoteconfig = true;
  if (SanityCheck != sanityCheckValue)
    LogError(
        "RemoteConfig initialized but the values are INCORRECT. This is likely caused by the virtual "
        "SetUpFirebaseRemoteConfigDefaultValues not starting the dictionary from the .base class, or "
        "SetConfigVariables not calling the base class, or SetConfigVariables throwing an exception.");
}

void QvGameManager::TrackStartTime() {
  timeElapsed[int(stage)] += Time::unscaledDelta;
  _timeTakenTotal += Time::unscaledDelta;
  // Only reported until the main scene starts loading. All later stages have higher numbers than this one.
  if (_sentTooLongStartupEvent || stage > LoadingStage::AttributionPartnerInit) return;
  const float dialogSeconds = timeElapsed[int(LoadingStage::TrackingPrompt)] + timeElapsed[int(LoadingStage::Ump)];
  if (_timeTakenTotal - dialogSeconds <= slowStartSeconds) return;
  _sentTooLongStartupEvent = true;
  StartupTracking::SendTooLongStartupEvent(timeElapsed);
}

void QvGameManager::OnPause(bool paused) {
  UpdateScreenSleepTime(paused ? screenFollowsSystem : screenSleepTime);  // the game isn't visible while paused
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
  LogStage();  // logs even a stage that ends before its first frame
  stageComplete[int(stage)] = true;
  stage = next;
  LoadingStageUpdated = true;
  UpdateProgressBar(float(stage) / progressSteps);
  auto* resolution = object->Get<AdaptiveResolutionController>();
  if (resolution && stage == LoadingStage::EndOfStartup) resolution->StartupComplete();
}

void QvGameManager::LogStage() {
  if (stage == loggedStage) return;
  loggedStage = stage;
  LogWarning("Current stage: {}", NameOf(stage));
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
  LogStage();
  (this->*work[int(stage)])();
  if (LoadingStageUpdated) UpdateProgressBar(float(stage) / progressSteps);  // keeps the loading text animated
}

// At most half a second, so that a long pause of the program doesn't use up a timeout.
double QvGameManager::FrameMilliseconds() { return double(std::clamp(Time::unscaledDelta, 0.f, 0.5f)) * 1000; }

// Adds the last frame to `waited`, in milliseconds, but limits it to the real time since `start`, in seconds.
double QvGameManager::AdvanceWait(double& waited, double start) const {
  waited = std::min(waited + FrameMilliseconds(), (Time::RealNow() - start) * 1000);
  return waited;
}

void QvGameManager::UpdateProgressBar(float progress, std::string textOverride) {
  if (mainSceneLoad && mainSceneLoad->Progress() < 0.99f) progress = mainSceneLoad->Progress();
  if (textOverride.empty()) textOverride = GetDefaultLoadText();
  if (loadingScreen) loadingScreen->UpdateProgress(std::min(progress, 1.f), textOverride);
}

// Changes every half second, to the next message or number of dots.
std::string QvGameManager::GetDefaultLoadText() {
  if (Time::RealNow() >= _loadTextNextUpdate) {
    ++_loadTextIndex;
    _loadTextNextUpdate = Time::RealNow() + 0.5;
  }
  if (!loadingMessages.empty()) return loadingMessages[size_t(_loadTextIndex) % loadingMessages.size()];
  constexpr size_t maxDots = 3;
  const size_t dots = size_t(_loadTextIndex) % (maxDots + 1);
  // The missing dots are transparent, so that the word doesn't move.
  return SayTagged("txtLoading", "Loading") + std::string(dots, '.') + "<color=#00000000>" +
         std::string(maxDots - dots, '.') + "</color>";
}

bool QvGameManager::CheckIfNewVersionAvailable(const std::string& currentVersion, double minVersionRequested) {
  if (minVersionRequested == 0) return false;
  const auto version = ParseNumber(currentVersion);
  if (!version) LogError("Could not parse update version \"{}\"", currentVersion);
  return version && *version < minVersionRequested;
}

int64_t QvGameManager::GetUtcNowUnixTimestamp(bool applyAdvanceDays) {
  return int64_t(std::floor(GetUtcNow(applyAdvanceDays).UnixSeconds()));
}

void QvGameManager::RunActionIn1Tick(Action<> action, float sleepTime) {
  Run([action, sleepTime]() -> Routine {
    co_await Seconds(sleepTime);
    action();
  });
}

// AudioManager reads and writes the same values.
float QvGameManager::SfxVolume() const { return QvPrefs::GetFloat("SfxVolume", 1); }
void QvGameManager::SetSfxVolume(float volume) { QvPrefs::SetFloat("SfxVolume", volume); }
float QvGameManager::MusicVolume() const { return QvPrefs::GetFloat("MusicVolume", 1); }
void QvGameManager::SetMusicVolume(float volume) { QvPrefs::SetFloat("MusicVolume", volume); }

void QvGameManager::UpdateScreenSleepTime(int sleepTimeout) {
  if (sleepTimeout == screenNeverSleeps)
    Window::KeepScreenOn(true);
  else if (sleepTimeout == screenFollowsSystem)
    Window::KeepScreenOn(false);
  else
    Log("[Startup] {} is no screen sleep setting: {} is never, {} leaves it to the system.", sleepTimeout,
        screenNeverSleeps, screenFollowsSystem);
}
