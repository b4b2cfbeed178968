#include "engine/platform/Preferences.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/achievements/AchievementManager.h"

// Events for the analytics, and achievements.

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
