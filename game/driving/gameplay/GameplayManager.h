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
//
// `currentMissionData` is the mission that the player has chosen on the map. A `Mission` is what they are driving to:
// the goal of a race course, or a passenger and their destination. So a taxi tour has several of them.
//
//   GameplayManager.cpp  game states                    MissionSetup.cpp    setting up each kind of mission
//   Countdown.cpp        intro cameras, countdown       MissionOutcome.cpp  how missions end
//   OnlineRaceFlow.cpp   live races                     LevelComplete.cpp   analytics
//   TutorialHooks.cpp    the tutorial
//
// In game/driving/screens:
//   MissionFinish.cpp    scenes before the result       PushGrants.cpp      rewards from push messages
class GameplayManager : public Singleton<GameplayManager>, public DriveFacts, public TutorialCallbacks {
 public:
  // Set by content
  float initialGameTime = 60;  // seconds on the clock if a mission has no time limit of its own
  int maxMissions = 20;        // most passengers that wait at the same time on a taxi tour
  int maxMissionsNearBy = 3;   // no new passengers appear while this many wait near the car
  // Length of the countdown in seconds. If a mission starts with a camera flight, the length of the flight counts
  // instead. Live races use this value, too. If you change it, also change
  // VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION. Otherwise one player would start before the other.
  int countDownTime = 3;
  Ref<SceneObject> tutorialGameObject;
  Ref<Camera> introCam;
  Ref<FadeCamera> introFade;
  Ref<VKX_PhotonManager> photonManager;

  // The game state is stored in DriveFacts.
  static bool IsIn(GameState state) { return Available() && Instance()->gameState == state; }
  void ChangeState(GameState newState, const std::optional<GameStateData>& data = {});
  static bool IsTutorialShown();  // whether the player has completed the tutorial
  static bool GetIsTutorialShown() { return IsTutorialShown(); }

  // The course or ride that the player is driving. Null in free roaming, and on a taxi tour until a passenger gets in.
  std::shared_ptr<Mission> currentMission;
  std::vector<std::shared_ptr<Mission>> missions;  // the current one, and those of waiting passengers
  float gameTime = 0;                              // seconds left
  int numPassengersDelivered = 0;
  int playerFinishPosition = 0;   // place in the last race; 0 = none
  bool countdownStarted = false;  // from the first number until "Let's Go"
  bool showGuideArrow = true;
  bool showMinimap = true;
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
  VKX_CarControllerV3* GetCurrentCar() { return CurrentCar(); }  // also the one in the garage, unlike PlayersCar()
  VKX_CarControllerV3* GetCurrentCarOptimized() { return CurrentCar(); }

  // Listeners get the kind of the mission.
  static inline Event<MissionMarkerType> OnMissionStart, OnMissionComplete, OnMissionFailed, OnMissionQuit;
  static inline Event<bool> OnLiveRaceComplete;                              // whether the player has won
  static inline Event<const std::optional<GameStateData>&> OnGarageEntered;  // says which page to open
  Event<> onMissionStartSingleCall;  // listeners are removed after the next start

  // Set-up
  void GameStateGameBegin();                              // spawns the cars, unless the mission can't start
  void StartGame(VKX_CarControllerV3* spawnedPlayerCar);  // sets up the mission and starts its intro
  void PrepareGameMode();                                 // the set-up for this type of mission
  void ShowGuidance(MissionType type);
  void PreparePassenger();
  void PrepareRacing();
  void ParepareObstacleMode();
  void PrepareSpeedCameraMode();
  void PrepareFloorJumpMode();
  void PrepareDistanceJumpMode();
  void PrepareFreeRoam();
  void SetCarPositions(MissionMode& mode);
  void SetupWayPoints(RacingTrack& track);  // like FollowWaypoints(), and draws the line on the road
  bool ShouldEnableMissionTraffic() const;
  void SpawnTrafficAfterPlayerPositioned();
  int GetMissionsNearBy() const;
  void SetActiveGuideArrow(bool active);
  void ResetWaypoints();
  void SwitchToGameplay();

  // Intro and countdown
  void StartCountdown() { StartCountdown(countDownTime); }
  void StartCountdown(int seconds);                       // instead of `countDownTime`
  Routine CountDown(int time);                            // only the player's; StartCountdown() also starts the rivals
  Routine IntroCameraSequence();                          // runs one of the next three
  Routine TrackIntroCam(Ref<SceneObject> trackIntroCam);  // a flight made for this course
  Routine NormalIntroCam();                               // a close look at the car
  Routine ManualIntroCam();                               // a flight from the finish line to the car
  SceneObject* GetTrackIntroCam() const;                  // null if the track has none
  void OnGetGasInput() override;
  Routine EnablePhysicsAfterDelay(Ref<RigidBody> body);

  // Outcome
  void OnFinishLineCrossed(VKX_CarControllerV3* car, VKX_PhotonNetwork* network);
  void OnRaceFinished(GameEndReason reason);
  MissionEnd Judge(GameEndReason reason) const;  // by the rules of the current mission
  // The same as OnRaceFinished(). `deferExpensiveOps` has no effect.
  void OptimizedOnRaceFinished(GameEndReason reason, bool deferExpensiveOps);
  void MissionComplete(int floor, int distance);
  void TutorialMissionComplete();
  void FailMission(GameEndReason reason, float speed, int floor, int distance);
  static void NotifyMapRaceFinished();
  void OnFallenOffTrack(VKX_CarControllerV3* car);
  void OnMissionPicked(const std::shared_ptr<Mission>& mission);  // the car has stopped beside a passenger
  void MissionStart();                                            // the player can drive on
  void OnDelivered();
  void ShowAllMissions(bool show);
  // The ride of the passenger on board. While there is none, the ride of the waiting passenger to whom the guide line
  // leads. Null if no passengers are left.
  std::shared_ptr<Mission> CurrentRide() const;
  void StopBossCar();
  void CleanUpGame();
  void ShowCarOffers();  // see garage/shop/CarShopArrival.cpp
  std::string GetMissionObjective() const;
  void UpdateMissionObjective();
  virtual void PauseTimer();  // stops the game clock
  virtual void ResumeTimer();
  bool RewindGame();             // returns false if it is too late for a rewind
  bool IsMissionFailed() const;  // time is up; other ways to fail don't count here
  bool IsJudged() const;         // won or lost; the result is final

  // Analytics reports on how a mission ended
  using MissionEndState = Assets::Scripts::PlayerStat::MissionEndState;
  struct LevelComplete {
    MissionEndState endState = MissionEndState::Success;
    SharedMission missionData;
    float time = 0;         // seconds
    float speed = 0;        // mph; not sent so far
    int carUsedId = -1;     // not sent so far
    std::string type2;      // in live races, the number of the track
    std::string gameMode2;  // in live races, the id of the opponent's car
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
  void GameStateReconnect();
  Routine InitializeCarAfterPhotonView();
  void PrepareOnlineRace(int trackId, VKX_CarControllerV3* opponentCar);
  void SetOnlineCarPositions(MissionMode& mode, bool onRightSide);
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
  void LoadRivalCar();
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
  void FollowWaypoints(const RacingTrack& track);
  WayPointTracker* Tracker() const;
  Routine BackToDrivingView(Ref<VKX_CarControllerV3> car);
  void OnTutorialRaceFinished(GameEndReason reason);
  void EndOnlineRace(bool won, std::optional<int> opponentCar);
  void LeaveCourse();
  void NotifyTutorial(bool won);
  void PayRewards(MissionEnd& end);  // also stores in `end` what was paid
  float CarSpeed() const;            // mph

  std::vector<int> rivalCarsToLoad;  // ids of cars; one is loaded per frame, before the race is set up
  TimeHold pausedClock;
};
