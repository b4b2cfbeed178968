#pragma once
#include "engine/base/OrderedMap.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/Singleton.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/device/DeviceInfo.h"
#include "services/Attribution.h"
#include "services/Consent.h"
#include "services/PushMessages.h"

class NotificationsManager;
namespace StandardModule {
class PlayerStat;
}
namespace StandardUI {
class LoadingScreen;
}
namespace StandardModules {
namespace Toast {
class ToastController;
class AchievementToastController;
}  // namespace Toast
namespace Social_Platform_Plugin {
class QvAchievement;
}
namespace QvQuestRewards {
class QvQuestRewards;
}
}  // namespace StandardModules

// Turns the launch of the program into a playable main scene, stage by stage, and stays as the one object that exists
// from the first scene to the end: stages, dialogs, pages, rating, experiments, the connection check. Each topic has a
// source file. Code that only wants to know something asks Remote(), ThisRun() or GameClock instead.
class QvGameManager : public StrictSingleton<QvGameManager>, public RemoteValues, public RunFacts {
 public:
  // What content sets
  bool enableAuthController = false, enableAuthSignInRetry = false;
  bool delayNotificationPrompt = true;  // the player is not asked at the start
  std::string preloadSignInScreen;      // template of the screen that asks a new player how to sign in; none: a guest
  std::string nextLevelName = "game_base";
  std::vector<std::string> tipLocTags;  // of the loading screen; who stays away gets one a day as a reminder
  std::vector<std::string> loadingMessages;
  Ref<StandardUI::LoadingScreen> loadingScreen;
  std::string updateGameLink;      // instead of the store's page
  std::string adjustTrackerToken;  // of the device maker who installed the game
  bool enableAdjustPreinstallTracking = false;
  StandardModules::DeviceInfo::DeviceExclusionInfo deviceExclusionSettings;  // remote values can add more

  // Start-up
  LoadingStage Stage() const { return stage; }
  void SetStage(LoadingStage next);  // a stage that has been left is never entered again
  void RecheckStage() { LoadingStageUpdated = true; }
  RemoteConfigStatus remoteConfigInitialized() const { return remoteConfig; }
  void SetRemoteConfigInitialized(RemoteConfigStatus status);
  bool FirebaseDependenciesFinished() const { return servicesReady; }
  void WaitFor(std::function<bool()> done);  // the main scene begins only after this job
  void UpdateProgressBar(float progress, std::string textOverride = {});
  void QuitGame() { App::Quit(); }
  void OnUMPCompleted() { EndConsent(LoadingStage::VersionCheck); }  // for a scene with a consent form of its own

  float AnrWarningThreshold = 1;  // seconds; a frame that takes longer is noted in the log

  static inline Event<> onOldSaves;        // the games take over what their older versions had stored
  bool migratedOldSaveDataSuccess = true;  // false when that has failed

  // Checks that may stop the start, and the one that online features ask
  bool ConnectionCheck();
  void StartConnectionPings();
  void StopConnectionPings();
  bool IsFreeSpaceEnough();
  static bool CheckIfNewVersionAvailable(const std::string& currentVersion, double minVersionRequested);

  // Remote values and experiments
  int GetExperimentValue(const std::string& experimentName);  // 0 for an unknown one
  void SetExperimentOverride(const std::string& stringName, int value);
  bool HasExperimentOverride(const std::string& stringName) const;
  std::optional<int> GetExperimentOverride(const std::string& stringName) const;
  void ClearExperimentOverride(const std::string& stringName);
  static std::string Rconfig();  // all variants in one text, for analytics

  // Settings of live events that no scene of this game starts
  static inline std::string DDAGameConfig;  // of difficulty by rating; empty: the built-in values
  std::string rushModeConfig;               // empty: the built-in event, which is switched off
  int ShowRushBtnDuringCooldown = 0;

  // Trusted time
  static DateTime GetUtcNow(bool applyAdvanceDays = true) { return GameClock::UtcNow(applyAdvanceDays); }
  static int64_t GetUtcNowTicks(bool applyAdvanceDays = true) { return GameClock::UtcNowTicks(applyAdvanceDays); }
  static int64_t GetUtcNowUnixTimestamp(bool applyAdvanceDays = true);

  // Work that outlives a scene
  RoutineHandle RunCoroutine(Routine routine) { return Run(std::move(routine)); }
  void RunActionIn1Tick(Action<> action, float sleepTime = 0);
  void HoldEvent(std::shared_ptr<StandardModule::PlayerStat> obj, std::string name);
  static constexpr int screenNeverSleeps = -1, screenSleepsAsTheSystemSays = -2;
  void UpdateScreenSleepTime(int sleepTimeout);  // one of these two

  // Player and device
  std::string adid, fcmToken, firebaseID, firebaseInstallId;
  float SfxVolume() const;
  void SetSfxVolume(float volume);
  float MusicVolume() const;
  void SetMusicVolume(float volume);

  // Messages while the player is away
  Ref<NotificationsManager> notificationsManager;
  Colour androidNotificationIconColor = {1, 1, 1, 1};
  void RegisterNotificationInitializationCB(Action<> callback) { OnNotificationInitializedCB.Add(std::move(callback)); }

  // Notices that slide in, and achievements: this game has none of its own
  Ref<StandardModules::Toast::ToastController> toaster;
  Ref<StandardModules::Toast::AchievementToastController> achievementToaster;
  std::vector<std::shared_ptr<StandardModules::Social_Platform_Plugin::QvAchievement>> Achievements;
  const std::shared_ptr<StandardModules::QvQuestRewards::QvQuestRewards> qvQuestRewards;
  void InitAchievements();

  // Rating, web pages and mail
  void ShowRatePopup(SceneObject* parentCanvasToShowFakePopup = nullptr);
  static std::string GetStoreName();  // that installed the game
  std::string GetGameRatingLink();
  std::string GetUpdateGameLink();
  void OpenContactEmail(const std::string& subject, const std::string& contactEmail);
  void OpenPrivacy(const std::string& urlOverride = {}, bool overrideEnableLocalization = true);
  void ShowDefaultPrivacyPolicy(const std::string& urlOverride = {}, bool overrideEnableLocalization = true);
  void ShowTermsOfUse(const std::string& urlOverride = {}, bool overrideEnableLocalization = true);
  // For pages about privacy: who was asked for his consent gets that form instead.
  void OpenInWebView(const std::string& url, const std::string& title, const std::string& message,
                     const std::string& yesButton, const std::string& noButton);

  QvGameManager();
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnPause(bool paused) override;
  void OnDestroy() override;
  MEMBERS(QvGameManager, Component, allowOfflineMode, enableAuthController, enableAuthSignInRetry, unlimitedEnergy,
          delayNotificationPrompt, sendTutorialEvents, preloadSignInScreen, nextLevelName, tipLocTags, loadingMessages,
          loadingScreen, toaster, achievementToaster, updateGameLink, adjustTrackerToken,
          enableAdjustPreinstallTracking, deviceExclusionSettings, rushModeConfig, ShowRushBtnDuringCooldown,
          OnUMPCompleted)
  static constexpr int order = -1000;  // before ordinary components

 private:
  // The stages: each runs when it is entered, and again whenever it asked for that
  void LoadingStageUpdate();
  void AnnounceStage();
  void RunGameManagerInit();
  void RunFirebaseDeps();
  void RunRemoteConfig();
  void RunConnectionCheck();
  void RunTrackingPrompt() { SetStage(LoadingStage::VersionCheck); }
  void RunUmp();
  void RunVersionCheck();
  void RunAssetBundleInit() {}  // the bundle manager sees the stage and ends it
  void RunAuthCheck();
  void RunLoadSaveData();
  void RunLoadMainScene();
  void RunAttributionPartnerInit();
  void RunEnterMainScene();
  void RunPurchaserInit();
  void RunAdManagerInit();
  void RunSignInPrompt() { SetStage(LoadingStage::EnterMainScene); }
  void RunSetIOSSpotlight() { SetStage(LoadingStage::EndOfStartup); }
  void RunEndOfStartup() {}
  static constexpr double longestConnectionCheck = 10'000;  // milliseconds that the start waits for a connection
  static double WaitedThisFrame();
  double AdvanceWait(double& waited, double start) const;
  std::string GetDefaultLoadText();
  void WatchSlowStart();
  void WatchMainScene();
  void LoadGame();
  void SignIntoFirebase();
  void OnSignInForAuthCheck(bool success);
  void ChooseSaveBackend();

  // Remote values and experiments
  static constexpr int64_t sanityAnswer = 99;  // SanityCheck, once defaults and reader have run to their end
  Json SetUpFirebaseRemoteConfigDefaultValues();
  void SetConfigVariables();
  Routine FetchFirebaseConfig();
  int FetchConfigComplete();
  void ActivateConfigComplete(const Task<bool>& task);
  void CheckAndSetConfigVariables(bool fromActivate);
  void RemoteConfigSuccess();
  void RemoteConfigFail();
  void ConfigureExperimentVariables();

  // Consent and attribution
  // The player is asked before this run has its remote values, so the list of test devices is kept from the last one.
  static constexpr const char* consentTestDevicesKey = "UMPDebugModeDeviceIdentifiers";
  void InitFlowAll();
  void RequestConsent();
  Routine OnConsentInfoUpdated(std::optional<Consent::Problem> consentError);
  void EndConsent(LoadingStage next);
  Routine InitAttribtionPartner();
  void HandleAdjustAttribution(const std::optional<Attribution::Origin>& attribution);
  void OnAdvertisingId(const std::string& id);
  void SendAchievementEvent(const std::string& networkName);
  void CheckForHeldEvents();
  void SetSessionInfo(const std::string& deviceID);

  Routine InitNotification();
  void OnMessageReceived(const PushMessage& message);
  SceneObject* CreateRateCanvas();
  Routine RequestGoogleReview();

  // Dialogs that stop the start
  bool CheckForConnectionIssues();
  void DisplayWifiErrorMessage(int errorCode);
  void ShowNotEnoughSpace(Action<> onOkay);
  void OnNotStored(int stepsInARow);
  void CheckForForceUpdateLatestGameVersion();
  void ShowDataError();
  void OnSaveSessionConflict();
  void CheckForReestablishConnection();

  bool LoadingStageUpdated = true;
  LoadingStage announcedStage = LoadingStage::EndOfStartup;  // the last one named in the log
  bool stageComplete[loadingStageCount] = {};
  std::vector<std::function<bool()>> pendingJobs;
  std::shared_ptr<SceneLoad> async;  // the main scene
  bool mapLoaded = false, adManagerAwake = false, _signInAttempted = false;
  TimeHold updateQuestion, coveredByNetwork, diskFull;  // while one of them is on the screen
  bool NeedToUpdateGame = false, askedToUpdate = false, connectionPopupShowing = false, AdsReinitialized = false;
  bool _firebaseDepsRequested = false, remoteConfigAsked = false, freeSpaceTested = false, toldOfFullDisk = false;
  bool isRemoteCofigVariablesSet = false, verifiedRemoteconfig = false;
  bool canActivateFetchedConfig = true;  // no longer once values of an earlier run had to do: these stay for this run
  double remoteConfigStart = 0, pingStartTime = -1;                                            // real seconds
  double timeElapsedRemoteConfig = 0, timeElapsedConnCheck = 0, timeElapsedPendingSignIn = 0;  // milliseconds
  bool _authCheckSignInInFlight = false;
  double _authCheckSignInStartTime = 0;
  float _timeTakenTotal = 0;
  bool _sentTooLongStartupEvent = false;
  Event<> OnNotificationInitializedCB;
  int _loadTextIndex = -1;
  double _loadTextNextUpdate = 0;
  std::vector<std::pair<std::shared_ptr<StandardModule::PlayerStat>, std::string>> heldEvents;
};
