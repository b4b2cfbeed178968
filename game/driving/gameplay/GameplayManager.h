#pragma once
#include "game/driving/gameplay/TutorialMission.h"
#include "game/driving/missions/MissionEnd.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/ThisDrive.h"
#include "game/shared/core/Singleton.h"
#include "game/shared/core/TimeHold.h"

class DistanceJumpMode;
class FadeCamera;
class FloorJumpMode;
class FreeRoamMode;
class GuideArrowControl;
class Mission;
class MissionMode;
class ObstacleMode;
class RacingMode;
class RacingTrack;
class SpeedCameraMode;
class TutorialManager;
class VKX_CarControllerV3;
class VKX_PhotonManager;
class VKX_PhotonNetwork;
class WayPointTracker;
namespace engine {
class Camera;
class RigidBody;
}  // namespace engine

// Controls the flow of the driving game, from the garage through a mission and back. Keeps the game state, the current
// mission and its clock, and raises the events that rewards, quests and crates depend on.
//   GameplayManager.cpp game states   MissionSetup.cpp   Countdown.cpp also has the intro cameras   MissionOutcome.cpp
//   MissionFinish.cpp scenes before the result   LevelComplete.cpp analytics   OnlineRaceFlow.cpp   TutorialHooks.cpp
//   PushGrants.cpp
class GameplayManager : public Singleton<GameplayManager>, public DriveFacts, public TutorialCallbacks {
 public:
  // Set by content
  float initialGameTime = 60;  // seconds on the clock if a mission has no time limit of its own
  int maxMissions = 20;        // passengers that wait on a taxi tour, at most
  int maxMissionsNearBy = 3;   // of them near the car, at most
  // Seconds until a mission starts; the flight of an intro camera may take longer. Live races use this value, too: if
  // you change it, also change VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION.
  int countDownTime = 3;
  Ref<SceneObject> tutorialGameObject;
  Ref<Camera> introCam;
  Ref<FadeCamera> introFade;
  Ref<VKX_PhotonManager> photonManager;

  // The state, see DriveFacts
  static bool IsIn(GameState state) { return Available() && Instance()->gameState == state; }
  void ChangeState(GameState newState, const std::optional<GameStateData>& data = {});
  static bool IsTutorialShown();  // the tutorial is completed, see PlayerInfo
  static bool GetIsTutorialShown() { return IsTutorialShown(); }

  // The current mission: a race course or a ride. Null in free roaming, and while a taxi is empty.
  std::shared_ptr<Mission> currentMission;
  std::vector<std::shared_ptr<Mission>> missions;  // the current one, and those of waiting passengers
  float gameTime = 0;                              // seconds left
  int numPassengersDelivered = 0;
  int playerFinishPosition = 0;  // place in the last race; 0 = none
  bool countdownStarted = false, showGuideArrow = true, showMinimap = true;
  static VKX_CarControllerV3* PlayersCar() { return Available() ? Instance()->currentCar.Get() : nullptr; }
  Ref<TutorialManager> tutorialManager;
  int pendingCar = -1;  // car acquired while driving, to be selected in the garage; −1 = none

  // Set by the loaded scenes
  Ref<RacingMode> racingMode;
  Ref<ObstacleMode> obstacleMode;
  Ref<FreeRoamMode> freeRoamMode;
  Ref<FloorJumpMode> floorJumpMode;
  Ref<DistanceJumpMode> distanceJumpMode;
  Ref<SpeedCameraMode> speedCameraMode;
  Ref<GuideArrowControl> guideArrowControl;
  Ref<Camera> gameCam;
  std::vector<MissionMode*> Modes() const;  // all modes in the loaded scenes
  MissionMode* CurrentMode() const;         // of the current mission; null for rides and free roaming
  RacingTrack* CurrentTrack() const;        // of the current mission or live race
  void SetTracksParents(RacingMode* racing, SpeedCameraMode* speed, FreeRoamMode* freeRoam, ObstacleMode* obstacle,
                        FloorJumpMode* floorJump, DistanceJumpMode* distanceJump);
  void RefreshSceneReferences();
  VKX_CarControllerV3* GetCurrentCar() { return CurrentCar(); }
  VKX_CarControllerV3* GetCurrentCarOptimized() { return CurrentCar(); }

  // Listeners get the kind of the mission.
  static inline Event<MissionMarkerType> OnMissionStart, OnMissionComplete, OnMissionFailed, OnMissionQuit;
  static inline Event<bool> OnLiveRaceComplete;                              // whether the player has won
  static inline Event<const std::optional<GameStateData>&> OnGarageEntered;  // with the page that the player came for
  Event<> onMissionStartSingleCall;                                          // only for the next start

  // Set-up
  void GameStateGameBegin();
  void StartGame(VKX_CarControllerV3* spawnedPlayerCar);
  void PrepareGameMode();
  void ShowGuidance(MissionType type);
  void PreparePassenger();
  void PrepareRacing();
  void ParepareObstacleMode();
  void PrepareSpeedCameraMode();
  void PrepareFloorJumpMode();
  void PrepareDistanceJumpMode();
  void PrepareFreeRoam();
  void SetCarPositions(MissionMode& mode);
  void SetupWayPoints(RacingTrack& track);
  bool ShouldEnableMissionTraffic() const;
  void SpawnTrafficAfterPlayerPositioned();
  int GetMissionsNearBy() const;
  void SetActiveGuideArrow(bool active);
  void ResetWaypoints();
  void SwitchToGameplay();

  // Intro and countdown
  void StartCountdown() { StartCountdown(countDownTime); }
  void StartCountdown(int seconds);  // for this mission only
  Routine CountDown(int time);
  Routine IntroCameraSequence();
  Routine TrackIntroCam(Ref<SceneObject> trackIntroCam);
  Routine NormalIntroCam();
  Routine ManualIntroCam();
  SceneObject* GetTrackIntroCam() const;  // null if the track has none
  void OnGetGasInput() override;
  Routine EnablePhysicsAfterDelay(Ref<RigidBody> body);

  // Outcome
  void OnFinishLineCrossed(VKX_CarControllerV3* car, VKX_PhotonNetwork* network);
  void OnRaceFinished(GameEndReason reason);
  MissionEnd Judge(GameEndReason reason) const;  // by the rules of the current mission
  void OptimizedOnRaceFinished(GameEndReason reason, bool deferExpensiveOps);
  void MissionComplete(int floor, int distance);
  void TutorialMissionComplete();
  void FailMission(GameEndReason reason, float speed, int floor, int distance);
  static void NotifyMapRaceFinished();
  void OnFallenOffTrack(VKX_CarControllerV3* car);
  void OnMissionPicked(const std::shared_ptr<Mission>& mission);
  void MissionStart();
  void OnDelivered();
  void ShowAllMissions(bool show);
  // The ride whose target comes next: that of the passenger on board, otherwise the one that the guide line leads to.
  // Null if there are no passengers.
  std::shared_ptr<Mission> CurrentRide() const;
  void StopBossCar();
  void CleanUpGame();
  void ShowCarOffers();  // see garage/shop/CarShopArrival.cpp
  std::string GetMissionObjective() const;
  void UpdateMissionObjective();
  virtual void PauseTimer();
  virtual void ResumeTimer();
  void RewindGame();
  bool IsMissionFailed() const;  // time is up; other ways to fail don't count here
  bool IsJudged() const;         // won or lost; the result is final

  // Analytics reports on how a mission ended
  using MissionEndState = Assets::Scripts::PlayerStat::MissionEndState;
  struct LevelComplete {
    MissionEndState endState = MissionEndState::Success;
    SharedMission missionData;
    float time = 0;   // seconds
    float speed = 0;  // mph; not sent so far, like `carUsedId`
    int carUsedId = -1;
    std::string type2, gameMode2;
    bool isOnlineRace = false;
    std::optional<int> raceFinishPosition;
  };
  // Ends the mission: changes the state, pays the rewards, raises the events, shows the result and sends the report.
  // `end` says how it went; the other values are filled in.
  void End(MissionEnd end, LevelComplete report);
  void End(const MissionEnd& end) { End(end, {}); }
  Routine DeferExpensiveOperations(MissionEnd end, LevelComplete report);
  void SendLevelCompleteEvent(const LevelComplete& report);
  void SendLevelCompleteEvent(MissionEndState endState);
  static std::string GetLevelCompleteTypeWithRacePlacement(const std::string& type, const MissionData& mission,
                                                           bool isOnlineRace, int finishPosition,
                                                           MissionEndState endState);

  // Live races
  void GameStateGameRejoin();
  void GameStateReconnect();
  Routine InitializeCarAfterPhotonView(bool startGameAnimation);
  void PrepareOnlineRace(int trackId, VKX_CarControllerV3* opponentCar);
  void SetOnlineCarPositions(MissionMode& mode, bool pos);  // `pos`: true = right side of the grid
  bool InOnlineRace() const;
  void ResumeOnlineRace(int trackId, int waypoint);  // in a new car, after the connection was lost
  void OnOnlineRaceFinished(VKX_CarControllerV3* car, const VKX_PhotonNetwork* network);
  void RespawnOnlineCar();
  void ResetRacePlacement() { playerFinishPosition = 0; }

  // Tutorial
  static inline bool playFirstSteps = false;  // set by scripts and tests that need the tutorial; otherwise they skip it
  void StartFirstSteps();
  void InitTutorialPrefab();
  void SetupCameraForFirstTutorial();
  void PrepareTutorialMode();
  void BeginTutorialMission();
  void PrepareRaceForTutorial();
  void PreparePassengerForTutorial();
  void OnTutorialMissionFail(GameEndReason reason, float speed, int floor, int distance);
  void CarHitsPassengerPickupPoint();
  void ReactivateInGameObjectsForTutorial();
  void OnMissionStartTutorialFix(MissionMarkerType type);
  bool IsShowRateUsDialog() const;

  // Rewards granted by a push message
  void CheckForFCMGrant();
  void OnOkFCMGrantPopupButton();

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(GameplayManager, Component, countDownTime, initialGameTime, maxMissions, maxMissionsNearBy,
          tutorialGameObject, introCam, introFade, photonManager)

 private:
  bool LoadRivalCars();
  void RunClock();
  void GameStateInGarage(const std::optional<GameStateData>& data);
  void GameStateInMissionScreen();
  void GameStateLoading();
  void LeaveRoom();
  void OnGameEnd(const std::optional<GameStateData>& data);
  MissionMode* ModeOf(MissionType type) const;
  RacingTrack* PrepareTrack(MissionMode* mode);
  void PrepareTaxiTour();
  void PrepareRide();
  bool FollowWaypoints(const RacingTrack& track);
  WayPointTracker* Tracker() const;
  Routine BackToDrivingView(Ref<VKX_CarControllerV3> car);
  void OnTutorialRaceFinished(GameEndReason reason);
  void EndOnlineRace(bool won, std::optional<int> opponentCar);
  void LeaveCourse();
  void NotifyTutorial(bool won);
  void PayRewards(MissionEnd& end);  // also stores in `end` what was paid
  float CarSpeed() const;            // mph

  std::vector<int> rivalCarsToLoad;  // of the rivals, loaded before the race is set up
  TimeHold pausedClock;
};
