#include "engine/platform/Device.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Cloud.h"

// The stages from the first frame until the game's content is loaded, and the one for attribution. Each function runs
// when its stage begins, and again in the next frame only if it has called RecheckStage().

namespace {

constexpr float FirebaseDepsTimeoutSeconds = 8, UmpStageTimeoutSeconds = 8;
constexpr double remoteConfigTimeout = 10'000, remoteConfigTimeoutOffline = 5000;  // milliseconds

}  // namespace

void QvGameManager::RunGameManagerInit() {
  InitFlowAll();
  if (QvPrefs::GetString("noads") == "true") {
    showAds = false;
    Log("QvGameManager: Setting showAds to false.");
  }
  SetStage(LoadingStage::FirebaseDeps);
}

void QvGameManager::RunFirebaseDeps() {
  RecheckStage();
  const bool isFirstFrame = !std::exchange(_firebaseDepsRequested, true);
  if (isFirstFrame) {
    Cloud::CheckDependencies().Then([self = Ref(this)](const Task<int>& check) {
      if (!self) return;
      if (self->stage != LoadingStage::FirebaseDeps)
        return LogWarning(
            "[Startup] Firebase dependency callback arrived after startup had already moved on to {}. "
            "Ignoring late callback.",
            NameOf(self->stage));
      self->servicesReady = check.Succeeded() && check.Value() == 0;  // 0: nothing is missing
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
  const bool isFirstFrame = !std::exchange(remoteConfigRequested, true);
  if (isFirstFrame) {
    StartupTracking::Instance()->FirebaseStart();
    Run(FetchFirebaseConfig());
    return;
  }
  const double timeout =
      NetworkInfo::Instance()->InternetReachable() ? remoteConfigTimeout : remoteConfigTimeoutOffline;
  if (AdvanceWait(timeElapsedRemoteConfig, remoteConfigStart) <= timeout) return;
  SetRemoteConfigInitialized(RemoteConfigStatus::Failed);
  SetStage(LoadingStage::ConnectionCheck);
}

void QvGameManager::RunConnectionCheck() {
  if (pingStartTime < 0) pingStartTime = Time::RealNow();
  AdvanceWait(timeElapsedConnCheck, pingStartTime);
  if (!NetworkInfo::Instance()->InternetReachable() || !servicesReady) {
    const bool mayStillConnect = servicesReady && Device::IsOnline();  // servicesReady no longer changes in this stage
    if (mayStillConnect && timeElapsedConnCheck <= connectionTimeout) return RecheckStage();
    StopConnectionPings();
  }
  // Pings are only needed if the saved game or the start depends on a connection.
  if (!CloudSaveSourceOfTruth && allowOfflineMode) StopConnectionPings();
  if (CheckForConnectionIssues()) {
    IsOfflineMode = allowOfflineMode;
    if (!allowOfflineMode) return;  // the dialog stays open, and its button ends the game
  }
  SetStage(LoadingStage::Ump);
}

// This is only the timeout. OnConsentInfoUpdated() asks the player and ends the stage.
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
  if (IsOfflineMode) SetStage(LoadingStage::AuthCheck);  // don't wait for the requests below
  StartupTracking::Instance()->AttributionPartnerStart();
  Run(InitAttribtionPartner());
}

// Doesn't load anything, despite its name. It ends the attribution stage once the requests have been sent.
void QvGameManager::LoadGame() {
  if (std::exchange(mapLoaded, true)) return;
  StartupTracking::Instance()->AttributionPartnerStartupComplete();
  if (stage == LoadingStage::AttributionPartnerInit) SetStage(LoadingStage::AuthCheck);
}
