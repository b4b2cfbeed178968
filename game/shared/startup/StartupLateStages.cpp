#include "engine/platform/SystemDialog.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/AdsTracking.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/LoadingScreen.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/SeasonManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/NativeDialog.h"
#include "services/Attribution.h"
#include "services/CrashLog.h"

// The later stages of the start, from the sign-in on.

namespace {

constexpr double AuthCheckSignInTimeoutSeconds = 15;
constexpr double signInRetryDelay = 500;  // milliseconds
constexpr float storeTimeout = 5;         // seconds

}  // namespace

void QvGameManager::SignIntoFirebase() {
  if (std::exchange(_signInAttempted, true)) return;
  const bool signInChosen = QvPrefs::GetInt(AuthController::chosenKey) != 0;
  if (!signInChosen && !preloadSignInScreen.empty()) {
    if (const SceneObject* screen = Template::Load(preloadSignInScreen)) {
      AuthController::State = AuthState::PendingSignIn;  // until the player has chosen
      CopyObject(screen);
      return;
    }
    LogError("Preload Sign In Screen is null - skipping step");
  }
  AuthController* auth = AuthController::Instance();
  const AuthController::AuthCompleteEvent done(this, [this](bool success, AuthController::AuthFailureReason) {
    if (!success) _signInAttempted = false;
  });
  for (const AuthController::Service& service : AuthController::Services())
    if (signInChosen && QvPrefs::GetInt(service.key)) return (auth->*service.signIn)(done);
  auth->SignInAnonymously(done);
}

// Unless `enableAuthController` is set, the stage also ends if the sign-in fails or takes too long. With
// `enableAuthSignInRetry`, the sign-in is repeated without a timeout, so the player can't continue if the service never
// answers.
void QvGameManager::RunAuthCheck() {
  if (SaveFileManager::LocalOnly() || !servicesReady) return SetStage(LoadingStage::LoadSaveData);
  RecheckStage();
  switch (AuthController::State) {
    case AuthState::NotInitialized:
      AuthController::Instance();
      AuthController::OnSignIn.Add({this, [this](bool success, auto) { OnSignInForAuthCheck(success); }});
      AuthController::State = AuthState::NotSignedIn;
      if (enableAuthSignInRetry) DelaySignIn();
      break;
    case AuthState::SignedIn:
      CrashLog::SetKey("id", AuthController::UserId().empty() ? "unavailable" : AuthController::UserId());
      SetStage(LoadingStage::LoadSaveData);
      break;
    case AuthState::NotSignedIn:
      if (_authCheckSignInStartTime && !enableAuthSignInRetry) {
        const bool timedOut = Time::RealNow() - *_authCheckSignInStartTime > AuthCheckSignInTimeoutSeconds;
        if (timedOut && !enableAuthController) SetStage(LoadingStage::LoadSaveData);
        break;
      }
      _authCheckSignInStartTime = Time::RealNow();
      Log("Signing into Firebase...");
      SignIntoFirebase();
      if (enableAuthSignInRetry) DelaySignIn();
      break;
    case AuthState::PendingSignIn:
      if (!enableAuthSignInRetry) break;  // the player is choosing how to sign in
      timeElapsedPendingSignIn += FrameMilliseconds();
      if (timeElapsedPendingSignIn >= signInRetryDelay) AuthController::State = AuthState::NotSignedIn;
  }
}

void QvGameManager::DelaySignIn() {
  AuthController::State = AuthState::PendingSignIn;
  timeElapsedPendingSignIn = 0;
}

void QvGameManager::OnSignInForAuthCheck(bool success) {
  _authCheckSignInStartTime.reset();
  if (stage == LoadingStage::AuthCheck && (success || !enableAuthController)) SetStage(LoadingStage::LoadSaveData);
}

void QvGameManager::ChooseSaveBackend() {
  using namespace StandardModules::SaveSystem;
  const auto& config = SaveFileManager::Config;
  if (config.mode == SaveMode::LocalOnly || config.saveEndpoint.empty() || !AuthController::IsSignedIn())
    return SaveFileManager::UseBackend(std::make_unique<Backends::LocalBackend>());
  Backends::HybridSaveBackend::OnSignInConflict.Add(this, &QvGameManager::OnSaveSessionConflict);
  SaveFileManager::UseBackend(std::make_unique<Backends::HybridSaveBackend>());
}

void QvGameManager::RunLoadSaveData() {
  const bool isFirstTime = !std::exchange(freeSpaceChecked, true);
  if (isFirstTime && !IsFreeSpaceEnough()) return ShowNotEnoughSpace([] { App::Quit(); });
  switch (SaveFileManager::LoadedStatus()) {
    case LoadStatus::NotInitialized:
      ChooseSaveBackend();
      return RecheckStage();
    case LoadStatus::LoadFailed:
      return ShowDataError();
    case LoadStatus::Loaded:
      if (SaveFileManager::IsMigrationRequired()) {
        onOldSaves.Raise();
        SaveFileManager::SetIsMigrationRequired(false);
      }
      return SetStage(LoadingStage::LoadMainScene);
    case LoadStatus::Loading:
    case LoadStatus::NotLoaded:
      return RecheckStage();
  }
}

void QvGameManager::RunLoadMainScene() {
  StandardUI::Scripts::Utils::SeasonManager::GetSeasonData();
  CheckForHeldEvents();
  UpdateScreenSleepTime(screenSleepTime);
  AndroidANRInfo::Instance().EndAppStartUp();
  mainSceneLoad = Scene::Load(nextLevelName, /*additive*/ false, /*hold*/ true);
  AdsTracking::Instance()->StartTimer();
  if (IsOfflineMode) StopConnectionPings();
  SetStage(LoadingStage::SignInPrompt);
}

// Some damage to the main scene only shows while it is being built, after its stage has ended.
void QvGameManager::CheckMainScene() {
  if (!mainSceneLoad || !mainSceneLoad->Failed()) return;
  const std::string file = "scenes/" + mainSceneLoad->scene + ".json";
  mainSceneLoad.reset();
  ShowDamaged(file);
}

void QvGameManager::RunEnterMainScene() {
  if (!mainSceneLoad) return;  // it is damaged, and CheckMainScene() has told the player
  const bool jobsRunning =
      std::any_of(pendingJobs.begin(), pendingJobs.end(), [](const auto& done) { return !done(); });
  const bool dialogOpen = SystemDialog::Current() != nullptr;  // the game must not start behind a dialog
  if (!mainSceneLoad->Ready() || jobsRunning || dialogOpen) return RecheckStage();
  onJobsFinished.Raise();
  if (loadingScreen) loadingScreen->ShowComplete();
  mainSceneLoad->Activate();
  SetStage(LoadingStage::PurchaserInit);
  StartupTracking::Instance()->EndStartup(IsOfflineMode);
  Attribution::DeviceId().Then([self = Ref(this)](const Task<std::string>& id) {
    if (self) self->SetSessionInfo(id.Succeeded() ? id.Value() : "");
  });
}

void QvGameManager::RunPurchaserInit() {
  Purchaser* purchaser = Purchaser::instance.Get();
  if (!purchaser) return SetStage(LoadingStage::AdManagerInit);
  const auto moveOn = [this] {
    if (Stage() == LoadingStage::PurchaserInit) SetStage(LoadingStage::AdManagerInit);
  };
  purchaser->onPurchaserInitFailed.Add({this, moveOn});
  purchaser->onPurchaserInitialized.Add({this, moveOn});
  Run([moveOn]() -> Routine {
    co_await Seconds(storeTimeout);
    moveOn();
  });
  purchaser->Initialize();
}

void QvGameManager::RunAdManagerInit() {
  Run([this]() -> Routine {
    // Adds up frame times, so that play scripts get the first ad at the same point on every machine.
    for (float waited = 0; waited < delayTimeForAdSDKWakeUp; waited += Time::unscaledDelta) co_await NextFrame();
    const bool known = remoteConfig == RemoteConfigStatus::Failed || remoteConfig == RemoteConfigStatus::Success;
    if (!known || std::exchange(adManagerAwake, true)) co_return;
    StandardModules::DeviceInfo::DeviceInfo::IsCurrentDeviceExcluded(deviceExclusionSettings);  // only reports it
    GameAdManager::Instance()->WakeUp({});
  });
  SetStage(LoadingStage::SetIOSSpotlight);
}
