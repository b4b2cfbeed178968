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

// The flow of the game from the garage through a mission and back: the state, the mission that is played with its
// clock, and the events that rewards, quests and crates depend on.
//   GameplayManager.cpp states   MissionSetup.cpp   Countdown.cpp with the intro cameras   MissionOutcome.cpp
//   MissionFinish.cpp what is seen then   LevelComplete.cpp reports   OnlineRaceFlow.cpp   TutorialHooks.cpp
//   PushGrants.cpp
class GameplayManager : public Singleton<GameplayManager>, public DriveFacts, public TutorialCallbacks {
 public:
  // What content sets
  float initialGameTime = 60;                   // seconds on the clock where a mission sets no time
  int maxMissions = 20, maxMissionsNearBy = 3;  // of a taxi tour
  // Seconds before a mission starts; the flight of an intro camera may ask for more. It holds for live races, too:
  // another value needs another VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION.
  int countDownTime = 3;
  Ref<SceneObject> tutorialGameObject;
  Ref<Camera> introCam;
  Ref<FadeCamera> introFade;
  Ref<VKX_PhotonManager> photonManager;

  // The state, see DriveFacts
  static bool IsIn(GameState state) { return Available() && Instance()->gameState == state; }
  void ChangeState(GameState newState, const std::optional<GameStateData>& data = {});
  static bool IsTutorialShown();  // the first steps are over, as PlayerInfo knows it
  static bool GetIsTutorialShown() { return IsTutorialShown(); }

  // The mission that is played: its course, or the ride of the moment. None in free roam, and while a taxi is empty.
  std::shared_ptr<Mission> currentMission;
  std::vector<std::shared_ptr<Mission>> missions;  // that one, and passengers who wait
  float gameTime = 0;                              // seconds left
  int numPassengersDelivered = 0;
  int playerFinishPosition = 0;  // of the last race; 0: none
  bool countdownStarted = false, showGuideArrow = true, showMinimap = true;
  static VKX_CarControllerV3* PlayersCar() { return Available() ? Instance()->currentCar.Get() : nullptr; }
  Ref<TutorialManager> tutorialManager;
  int waitingCar = -1;  // that he has got on the way, for the garage; −1: none

  // What the loaded scenes bring along
  Ref<RacingMode> racingMode;
  Ref<ObstacleMode> obstacleMode;
  Ref<FreeRoamMode> freeRoamMode;
  Ref<FloorJumpMode> floorJumpMode;
  Ref<DistanceJumpMode> distanceJumpMode;
  Ref<SpeedCameraMode> speedCameraMode;
  Ref<GuideArrowControl> guideArrowControl;
  Ref<Camera> gameCam;
  std::vector<MissionMode*> Modes() const;  // those that are there
  MissionMode* CurrentMode() const;         // of the mission that is played; none for rides and free roaming
  RacingTrack* CurrentTrack() const;        // its course, or that of a race against another player
  void SetTracksParents(RacingMode* racing, SpeedCameraMode* speed, FreeRoamMode* freeRoam, ObstacleMode* obstacle,
                        FloorJumpMode* floorJump, DistanceJumpMode* distanceJump);
  void RefreshSceneReferences();
  VKX_CarControllerV3* GetCurrentCar() { return CarAtHand(); }
  VKX_CarControllerV3* GetCurrentCarOptimized() { return CarAtHand(); }

  // Handlers get the kind of the mission.
  static inline Event<MissionMarkerType> OnMissionStart, OnMissionComplete, OnMissionFailed, OnMissionQuit;
  static inline Event<bool> OnLiveRaceComplete;                              // whether the player has won
  static inline Event<const std::optional<GameStateData>&> OnGarageEntered;  // and what he came for
  Event<> onMissionStartSingleCall;                                          // for the next start only

  // Set-up
  void GameStateGameBegin();
  void StartGame(VKX_CarControllerV3* spawnedPlayerCar);
  void PrepareGameMode();
  void ShowWay(MissionType type);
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
  SceneObject* GetTrackIntroCam() const;  // none where the track has none
  void OnGetGasInput() override;
  Routine EnablePhysicsAfterDelay(Ref<RigidBody> body);

  // Outcome
  void OnFinishLineCrossed(VKX_CarControllerV3* car, VKX_PhotonNetwork* network);
  void OnRaceFinished(GameEndReason reason);
  MissionEnd Judge(GameEndReason reason) const;  // by the rules of the mission that is played
  void OptimizedOnRaceFinished(GameEndReason reason, bool deferExpensiveOps);
  void MissionComplete(int floor, int distance);
  void TutorialMissionComplete();
  void FailMission(GameEndReason reason, float speed, int floor, int distance);
  static void TellMapRaceFinished();
  void OnFallenOffTrack(VKX_CarControllerV3* car);
  void OnMissionPicked(const std::shared_ptr<Mission>& mission);
  void MissionStart();
  void OnDelivered();
  void ShowAllMissions(bool show);
  // The ride whose target comes next: the passenger aboard, else whoever the line leads to. None without passengers.
  std::shared_ptr<Mission> RideAhead() const;
  void StopBossCar();
  void CleanUpGame();
  void ShowCarOffers();  // see garage/shop/CarShopArrival.cpp
  std::string GetMissionObjective() const;
  void UpdateMissionObjective();
  virtual void PauseTimer();
  virtual void ResumeTimer();
  void RewindGame();
  bool IsMissionFailed() const;  // its time is up; any other defeat does not count here
  bool IsJudged() const;         // won or lost: nothing changes that any more

  // Reports of how a mission ended
  using MissionEndState = Assets::Scripts::PlayerStat::MissionEndState;
  struct LevelComplete {
    MissionEndState endState = MissionEndState::Success;
    SharedMission missionData;
    float time = 0;   // seconds
    float speed = 0;  // mph; like the car, it is not sent so far
    int carUsedId = -1;
    std::string type2, gameMode2;
    bool isOnlineRace = false;
    std::optional<int> raceFinishPosition;
  };
  // The state, the pay, the events, the window and the report. `end` says how it went; the rest is added here.
  void End(MissionEnd end, LevelComplete report);
  void End(const MissionEnd& end) { End(end, {}); }
  Routine DeferExpensiveOperations(MissionEnd end, LevelComplete report);
  void SendLevelCompleteEvent(const LevelComplete& report);
  void SendLevelCompleteEvent(MissionEndState endState);
  static std::string GetLevelCompleteTypeWithRacePlacement(const std::string& type, const MissionData& mission,
                                                           bool isOnlineRace, int finishPosition,
                                                           MissionEndState endState);

  // Online races
  void GameStateGameRejoin();
  void GameStateReconnect();
  Routine InitializeCarAfterPhotonView(bool startGameAnimation);
  void PrepareOnlineRace(int trackId, VKX_CarControllerV3* opponentCar);
  void SetOnlineCarPositions(MissionMode& mode, bool pos);  // `pos`: on the right
  bool InOnlineRace() const;
  void GoOnWithOnlineRace(int trackId, int waypoint);  // in another car, after a lost connection
  void OnOnlineRaceFinished(VKX_CarControllerV3* car, const VKX_PhotonNetwork* network);
  void RespawnOnlineCar();
  void ResetRacePlacement() { playerFinishPosition = 0; }

  // First steps
  static inline bool playFirstSteps = false;  // for scripts and tests, which skip them otherwise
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

  // What a push message grants
  void CheckForFCMGrant();
  void OnOkFCMGrantPopupButton();

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(GameplayManager, Component, countDownTime, initialGameTime, maxMissions, maxMissionsNearBy,
          tutorialGameObject, introCam, introFade, photonManager)

 private:
  bool CarsAreRead();
  void RunClock();
  void GameStateInGarage(const std::optional<GameStateData>& data);
  void GameStateInMissionScreen();
  void GameStateLoading();
  void LeaveRoom();
  void OnGameEnd(const std::optional<GameStateData>& data);
  MissionMode* ModeOf(MissionType type) const;
  RacingTrack* PrepareTrack(MissionMode* mode);
  bool FollowWaypoints(const RacingTrack& track);
  WayPointTracker* Tracker() const;
  Routine BackToDrivingView(Ref<VKX_CarControllerV3> car);
  void OnTutorialRaceFinished(GameEndReason reason);
  void LeaveCourse();
  void TellGuide(bool won);
  void Pay(MissionEnd& end);  // notes what it paid
  float CarSpeed() const;     // mph

  std::vector<int> carsToRead;  // of the rivals, before the race is set up
  TimeHold pausedClock;
};
