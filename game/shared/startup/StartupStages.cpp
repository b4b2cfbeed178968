#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Cloud.h"

// The stages from the first frame to the content of the game. Each function runs when its stage begins, and again in
// the next frame only if it has called RecheckStage.

namespace {

constexpr float FirebaseDepsTimeoutSeconds = 8, UmpStageTimeoutSeconds = 8;
constexpr double patience = 10'000, patienceOffline = 5000;  // milliseconds that the start waits for remote values

}  // namespace

void QvGameManager::RunGameManagerInit() {
  InitFlowAll();
  // The shop writes it by QvPrefs, which leaves it here only because device_keys.json names it.
  if (Preferences::GetString("noads") == "true") {
    showAds = false;
    Log("QvGameManager: Setting showAds to false.");
  }
  SetStage(LoadingStage::FirebaseDeps);
}

void QvGameManager::RunFirebaseDeps() {
  RecheckStage();
  if (!std::exchange(_firebaseDepsRequested, true)) {
    Cloud::CheckDependencies().Then([self = Ref(this)](const Task<int>& check) {
      if (!self) return;
      if (self->stage != LoadingStage::FirebaseDeps)
        return LogWarning(
            "[Startup] Firebase dependency callback arrived after startup had already moved on to {}. "
            "Ignoring late callback.",
            NameOf(self->stage));
      self->servicesReady = check.Succeeded() && check.Value() == 0;
      if (!self->servicesReady)
        LogError("Could not resolve all Firebase dependencies: {}", check.Succeeded() ? "unavailable" : check.Error());
      self->remoteConfigStart = Time::RealNow();
      self->SetStage(LoadingStage::RemoteConfig);
    });
    return;
  }
  const float waited = timeElapsed[int(LoadingStage::FirebaseDeps)];
  if (waited <= FirebaseDepsTimeoutSeconds) return;
  LogError("[Startup] FirebaseDeps timed out after {:.1f}s. Continuing startup without Firebase init.", waited);
  servicesReady = false;
  SetRemoteConfigInitialized(RemoteConfigStatus::Failed);
  StartupTracking::Instance()->FirebaseComplete(false);
  SetStage(LoadingStage::ConnectionCheck);
}

void QvGameManager::RunRemoteConfig() {
  RecheckStage();
  if (!std::exchange(remoteConfigAsked, true)) {
    StartupTracking::Instance()->FirebaseStart();
    Run(FetchFirebaseConfig());
    return;
  }
  const double most = NetworkInfo::Instance()->InternetReachable() ? patience : patienceOffline;
  if (AdvanceWait(timeElapsedRemoteConfig, remoteConfigStart) <= most) return;
  SetRemoteConfigInitialized(RemoteConfigStatus::Failed);
  SetStage(LoadingStage::ConnectionCheck);
}

void QvGameManager::RunConnectionCheck() {
  if (pingStartTime < 0) pingStartTime = Time::RealNow();
  AdvanceWait(timeElapsedConnCheck, pingStartTime);
  if (!NetworkInfo::Instance()->InternetReachable() || !servicesReady) {
    const bool mayCome = servicesReady && Device::Reachable();  // servicesReady no longer changes in this stage
    if (mayCome && timeElapsedConnCheck <= longestConnectionCheck) return RecheckStage();
    StopConnectionPings();
  }
  // Pings only measure the connection: they end here where neither the saved game nor the start depends on one.
  if (!CloudSaveSourceOfTruth && allowOfflineMode) StopConnectionPings();
  if (CheckForConnectionIssues()) {
    IsOfflineMode = allowOfflineMode;
    if (!allowOfflineMode) return;  // the dialog stays open, and its button ends the game
  }
  SetStage(LoadingStage::Ump);
}

// Only limits the wait: OnConsentInfoUpdated() asks the player, and ends this stage.
void QvGameManager::RunUmp() {
  RecheckStage();
  const float waited = timeElapsed[int(LoadingStage::Ump)];
  if (waited <= UmpStageTimeoutSeconds) return;
  LogError(
      "[Startup] UMP stage timed out after {:.1f}s. Forcing startup to continue from _preload without a consent "
      "callback.",
      waited);
  SetStage(LoadingStage::TrackingPrompt);
  StartupTracking::Instance()->UMPConsentComplete(false);
}

void QvGameManager::RunVersionCheck() {
  NeedToUpdateGame = !IsOfflineMode && CheckIfNewVersionAvailable(CurrentVersion, forceUpdateVersion);
  if (NeedToUpdateGame) return CheckForForceUpdateLatestGameVersion();
  ::AssetManager* bundles = ::AssetManager::Instance();
  Event<>& loaded = WaitForAllBundles ? bundles->onAssetBundlesLoaded : bundles->onP1BundlesLoaded;
  loaded.Add(this, [this] {
    if (stage == LoadingStage::AssetBundleInit) SetStage(LoadingStage::AttributionPartnerInit);
  });
  SetStage(LoadingStage::AssetBundleInit);
}

void QvGameManager::RunAttributionPartnerInit() {
  if (IsOfflineMode) SetStage(LoadingStage::AuthCheck);  // nobody waits for the answers below
  StartupTracking::Instance()->AttributionPartnerStart();
  Run(InitAttribtionPartner());
}

// Loads nothing: it ends the stage of attribution, whose questions are on their way.
void QvGameManager::LoadGame() {
  if (std::exchange(mapLoaded, true)) return;
  StartupTracking::Instance()->AttributionPartnerStartupComplete();
  if (stage == LoadingStage::AttributionPartnerInit) SetStage(LoadingStage::AuthCheck);
}
