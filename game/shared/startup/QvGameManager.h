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

// Starts the game, stage by stage, until the main scene can be played. It exists in all scenes, so it also provides
// what belongs to none of them: dialogs, web pages, rating, experiments, the connection check. Each topic has a source
// file. Code that only needs information should use Remote(), ThisRun() or GameClock instead.
class QvGameManager : public StrictSingleton<QvGameManager>, public RemoteValues, public RunFacts {
 public:
  // Set by content. With `enableAuthController`, the start doesn't continue without a successful sign-in. With
  // `enableAuthSignInRetry`, a failed sign-in is repeated until it succeeds.
  bool enableAuthController = false, enableAuthSignInRetry = false;
  bool delayNotificationPrompt = true;  // don't ask for permission at the start
  std::string preloadSignInScreen;      // template of the sign-in screen for new players; empty: they play as guests
  std::string nextLevelName = "game_base";
  std::vector<std::string> tipLocTags;  // shown by the loading screen, and sent as reminders to players who stay away
  std::vector<std::string> loadingMessages;
  Ref<StandardUI::LoadingScreen> loadingScreen;
  std::string updateGameLink;      // replaces the link to the store page
  std::string adjustTrackerToken;  // of the device maker that preinstalled the game
  bool enableAdjustPreinstallTracking = false;
  StandardModules::DeviceInfo::DeviceExclusionInfo deviceExclusionSettings;  // remote values can add more

  // Start-up
  LoadingStage Stage() const { return stage; }
  void SetStage(LoadingStage next);  // a completed stage can't be entered again
  void RecheckStage() { LoadingStageUpdated = true; }
  RemoteConfigStatus remoteConfigInitialized() const { return remoteConfig; }
  void SetRemoteConfigInitialized(RemoteConfigStatus status);
  bool FirebaseDependenciesFinished() const { return servicesReady; }
  void WaitFor(std::function<bool()> done);  // the main scene doesn't start before `done` returns true
  void UpdateProgressBar(float progress, std::string textOverride = {});
  void QuitGame() { App::Quit(); }
  // Call it when the player has answered a consent form that the start-up didn't show.
  void OnUMPCompleted() { EndConsent(LoadingStage::VersionCheck); }

  float AnrWarningThreshold = 1;  // seconds; longer frames are logged

  static inline Event<> onOldSaves;        // raised for the games to convert save data of older versions
  bool migratedOldSaveDataSuccess = true;  // false if that conversion failed

  // Checks that can stop the start. ConnectionCheck() is for online features.
  bool ConnectionCheck();
  void StartConnectionPings();
  void StopConnectionPings();
  bool IsFreeSpaceEnough();
  static bool CheckIfNewVersionAvailable(const std::string& currentVersion, double minVersionRequested);

  // Remote values and experiments
  int GetExperimentValue(const std::string& experimentName);  // 0 if unknown
  void SetExperimentOverride(const std::string& stringName, int value);
  bool HasExperimentOverride(const std::string& stringName) const;
  std::optional<int> GetExperimentOverride(const std::string& stringName) const;
  void ClearExperimentOverride(const std::string& stringName);
  static std::string Rconfig();  // all variants in one text, for analytics

  // Settings of live events that no scene uses so far
  static inline std::string DDAGameConfig;  // difficulty by rating; empty: the built-in values
  std::string rushModeConfig;               // empty: the built-in event, which is disabled
  int ShowRushBtnDuringCooldown = 0;

  // Trusted time
  static DateTime GetUtcNow(bool applyAdvanceDays = true) { return GameClock::UtcNow(applyAdvanceDays); }
  static int64_t GetUtcNowTicks(bool applyAdvanceDays = true) { return GameClock::UtcNowTicks(applyAdvanceDays); }
  static int64_t GetUtcNowUnixTimestamp(bool applyAdvanceDays = true);

  // Work that continues when the scene changes
  RoutineHandle RunCoroutine(Routine routine) { return Run(std::move(routine)); }
  void RunActionIn1Tick(Action<> action, float sleepTime = 0);  // in the next frame, or after this many seconds
  // Sends an event when the main scene loads, or at once if it already has, because PlayerStat drops events as long as
  // there are no remote values. If they are still missing then, the event is sent together with the next one.
  void HoldEvent(std::shared_ptr<StandardModule::PlayerStat> obj, std::string name);
  static constexpr int screenNeverSleeps = -1, screenFollowsSystem = -2;
  void UpdateScreenSleepTime(int sleepTimeout);  // one of the two constants above

  // Player and device
  std::string adid, fcmToken, firebaseID, firebaseInstallId;
  float SfxVolume() const;
  void SetSfxVolume(float volume);
  float MusicVolume() const;
  void SetMusicVolume(float volume);

  // Notifications
  Ref<NotificationsManager> notificationsManager;
  Colour androidNotificationIconColor = {1, 1, 1, 1};
  void RegisterNotificationInitializationCB(Action<> callback) { OnNotificationInitializedCB.Add(std::move(callback)); }

  // Toasts and achievements. This game has no achievements.
  Ref<StandardModules::Toast::ToastController> toaster;
  Ref<StandardModules::Toast::AchievementToastController> achievementToaster;
  std::vector<std::shared_ptr<StandardModules::Social_Platform_Plugin::QvAchievement>> Achievements;
  const std::shared_ptr<StandardModules::QvQuestRewards::QvQuestRewards> qvQuestRewards;
  void InitAchievements();

  // Rating, web pages and mail
  void ShowRatePopup(SceneObject* parentCanvasToShowFakePopup = nullptr);
  static std::string GetStoreName();  // the store that installed the game
  std::string GetGameRatingLink();
  std::string GetUpdateGameLink();
  void OpenContactEmail(const std::string& subject, const std::string& contactEmail);
  void ShowDefaultPrivacyPolicy(const std::string& urlOverride = {}, bool overrideEnableLocalization = true);
  void ShowTermsOfUse(const std::string& urlOverride = {}, bool overrideEnableLocalization = true);
  // For pages about privacy. Players who were asked for their consent get the consent form from both instead.
  void OpenPrivacy(const std::string& urlOverride = {}, bool overrideEnableLocalization = true);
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
  // The stages. Each function runs when its stage begins, and again in the next frame if it has called RecheckStage().
  void LoadingStageUpdate();  // calls the function of the current stage
  void LogStage();
  void RunGameManagerInit();
  void RunFirebaseDeps();
  void RunRemoteConfig();
  void RunConnectionCheck();
  void RunTrackingPrompt() { SetStage(LoadingStage::VersionCheck); }
  void RunUmp();
  void RunVersionCheck();
  void RunAssetBundleInit() {}  // AssetManager detects this stage; a listener from RunVersionCheck() ends it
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
  static constexpr double connectionTimeout = 10'000;  // milliseconds
  static double FrameMilliseconds();
  double AdvanceWait(double& waited, double start) const;
  std::string GetDefaultLoadText();
  void TrackStartTime();
  void CheckMainScene();
  void LoadGame();
  void SignIntoFirebase();
  void DelaySignIn();
  void OnSignInForAuthCheck(bool success);
  void ChooseSaveBackend();

  // Remote values and experiments
  static constexpr int64_t sanityCheckValue = 99;  // expected after the defaults have been set and read back
  Json SetUpFirebaseRemoteConfigDefaultValues();
  void SetConfigVariables();
  Routine FetchFirebaseConfig();
  bool FetchConfigComplete();
  void CheckAndSetConfigVariables(bool fromActivate);
  void RemoteConfigSuccess(bool hasNewValues);
  void RemoteConfigFail();
  void ConfigureExperimentVariables();

  // Consent and attribution
  // Consent is requested before the remote values are known, so the list of test devices is stored for the next run.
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

  // Problems and their dialogs, see StartupChecks.cpp
  bool CheckForConnectionIssues();
  void DisplayWifiErrorMessage(int errorCode);
  void ShowNotEnoughSpace(Action<> onOkay);
  void OnNotStored(int failuresInARow);
  void CheckForForceUpdateLatestGameVersion();
  void ShowDataError();
  void OnSaveSessionConflict();

  bool LoadingStageUpdated = true;                        // OnUpdate() has to run the stage's function
  LoadingStage loggedStage = LoadingStage::EndOfStartup;  // the last stage that was logged
  bool stageComplete[loadingStageCount] = {};
  std::vector<std::function<bool()>> pendingJobs;
  std::shared_ptr<SceneLoad> mainSceneLoad;
  bool mapLoaded = false, adManagerAwake = false, _signInAttempted = false;
  TimeHold updateDialogHold, socialNetworkHold, diskFullHold;  // stop the game while a dialog or window is open
  bool NeedToUpdateGame = false, askedToUpdate = false, connectionPopupShowing = false;
  bool _firebaseDepsRequested = false, remoteConfigRequested = false, freeSpaceChecked = false,
       diskFullReported = false;
  bool isRemoteCofigVariablesSet = false, verifiedRemoteconfig = false;
  double remoteConfigStart = 0, pingStartTime = -1;                                            // real seconds
  double timeElapsedRemoteConfig = 0, timeElapsedConnCheck = 0, timeElapsedPendingSignIn = 0;  // milliseconds
  std::optional<double> _authCheckSignInStartTime;  // real seconds; empty if no sign-in is running
  float _timeTakenTotal = 0;
  bool _sentTooLongStartupEvent = false;
  Event<> OnNotificationInitializedCB;
  int _loadTextIndex = -1;
  double _loadTextNextUpdate = 0;
  std::vector<std::pair<std::shared_ptr<StandardModule::PlayerStat>, std::string>> heldEvents;
};
