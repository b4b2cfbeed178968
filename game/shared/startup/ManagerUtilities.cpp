#include "engine/platform/Preferences.h"
#include "engine/platform/Window.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/achievements/AchievementManager.h"

// Small helpers of the game manager.

const RunFacts& ThisRun() {
  static const RunFacts none;
  return QvGameManager::Available() ? *QvGameManager::Instance() : none;
}
RunFacts* RunningGame() { return QvGameManager::IfAvailable(); }
RemoteValues& Remote() {
  static RemoteValues defaults;
  return QvGameManager::Available() ? *QvGameManager::Instance() : defaults;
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

void QvGameManager::HoldEvent(std::shared_ptr<StandardModule::PlayerStat> obj, std::string name) {
  heldEvents.emplace_back(std::move(obj), std::move(name));
  if (stage > LoadingStage::LoadMainScene) CheckForHeldEvents();  // otherwise RunLoadMainScene() sends it
}

// PlayerStat::SendToAnalytics() drops events as long as there are no remote values, so they are held until then.
// Nothing calls this when the values arrive, only when the main scene loads and with each later event.
void QvGameManager::CheckForHeldEvents() {
  if (remoteConfig != RemoteConfigStatus::Success) return;
  for (const auto& [event, name] : std::exchange(heldEvents, {})) event->SendEvent(name);
}

// Sent once for each id that the analytics service assigns to this installation.
void QvGameManager::SendAchievementEvent(const std::string& networkName) {
  if (firebaseID.empty() || firebaseID == Preferences::GetString("firebaseId")) return;
  Preferences::SetString("firebaseId", firebaseID);
  StandardModule::PlayerStat::Report("Achievement",
                                     {.counter = "app_launch", .type = firebaseID, .type_2 = networkName});
}

void QvGameManager::InitAchievements() {
  StandardModules::Social_Platform_Plugin::Scripts::AchievementManager::InitAchievements([](bool success) {
    if (success)
      Log("Successfully signed into achievements backend.");
    else
      LogError("Failed to sign into achievements backend.");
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
