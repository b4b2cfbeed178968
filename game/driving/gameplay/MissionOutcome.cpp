// How missions end.
#include "engine/interface/Theme.h"
#include "engine/motion/Animator.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/rivals/AITelemetry.h"
#include "game/driving/missions/rivals/PitySystem.h"
#include "game/driving/missions/track/CheckpointSystem.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"     // up: opens windows
#include "game/driving/tutorial/TutorialManager.h"  // up: tells the guide of the first steps
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/RatePromptGate.h"

void GameplayManager::TellMapRaceFinished() {
  if (MapController::Available()) MapController::Instance()->OnRaceFinished();
}

float GameplayManager::CarSpeed() const { return currentCar ? currentCar->GetMPHSpeed() : 0; }

// In free roaming the only finish is that of a race against another player.
void GameplayManager::OnFinishLineCrossed(VKX_CarControllerV3* car, VKX_PhotonNetwork* network) {
  if (currentMissionData && currentMissionData->mType == MissionType::FreeRoam)
    return OnOnlineRaceFinished(car, network);
  OnRaceFinished(GameEndReason::Success);
}

void GameplayManager::OnRaceFinished(GameEndReason reason) {
  if (currentCar) {
    const auto* wheelCamera = currentCar->object->GetInChildren<VKX_WheelCamera>(Inactive::Include);
    if (Animator* clips = wheelCamera ? wheelCamera->Get<Animator>() : nullptr) {
      clips->ResetTrigger("StartTrigger");
      clips->SetTrigger("Finish");
    }
    CarManager::Instance()->ChangeCamera(CameraMode::WHEEL, false);
    if (WayPointTracker* tracker = Tracker()) tracker->DestroyPathLineOnGround();
  }
  if (gameState != GameState::IN_PLAYING) return;
  gameState = GameState::GAME_END;  // ChangeState would lead back to the garage
  IsTutorialShown() ? End(Judge(reason)) : OnTutorialRaceFinished(reason);
}

void GameplayManager::OptimizedOnRaceFinished(GameEndReason reason, bool) { OnRaceFinished(reason); }

// Rides and free roaming have no mode that could add conditions.
MissionEnd GameplayManager::Judge(GameEndReason reason) const {
  const MissionMode* mode = CurrentMode();
  return mode ? mode->Judge(reason) : MissionEnd{.reason = reason};
}

void GameplayManager::MissionComplete(int floor, int distance) {
  End({.speed = CarSpeed(), .floor = floor, .distance = distance});
}
void GameplayManager::FailMission(GameEndReason reason, float speed, int floor, int distance) {
  End({.reason = reason, .speed = speed, .floor = floor, .distance = distance});
}

bool GameplayManager::IsJudged() const {
  return IsOneOf(gameState, {GameState::MISSION_SUCCESS, GameState::MISSION_FAIL, GameState::GAME_END});
}

// However it ended, everything that follows from it happens here, once.
void GameplayManager::End(MissionEnd end, LevelComplete report) {
  const bool won = end.Won();
  if (!end.mission) end.mission = currentMissionData;
  if (end.reason == GameEndReason::WrongRoute) playerFinishPosition = 0;
  if (!end.place) end.place = playerFinishPosition;
  end.isTutorial = !IsTutorialShown();  // asked now: the last success ends the first steps
  end.timeSpent = UltraOptimizedRaceFinish::CalculateMissionTime();
  end.passengers = numPassengersDelivered;
  report.endState = won ? MissionEndState::Success : MissionEndState::Fail;
  report.missionData = currentMissionData;
  report.time = end.timeSpent;
  report.speed = CarSpeed();
  report.carUsedId = currentCar ? currentCar->carId : -1;

  if (report.isOnlineRace) {
    OnLiveRaceComplete(won);  // its handlers pay the player; free roaming goes on
  } else {
    ChangeState(won ? GameState::MISSION_SUCCESS : GameState::MISSION_FAIL);
    LeaveCourse();
    if (end.isTutorial) TellGuide(won);  // before Pay, which asks whether the first steps are over
    if (won) Pay(end);
    won ? PitySystem::OnBossRaceWon(*currentMissionData) : PitySystem::OnBossRaceFailed(*currentMissionData);
    (won ? OnMissionComplete : OnMissionFailed).Raise(currentMissionData->markerType);
  }
  Run(DeferExpensiveOperations(end, report));
}

void GameplayManager::LeaveCourse() {
  TellMapRaceFinished();
  const MissionType type = currentMissionData->mType;
  // The tower stays: the car still stands on one of its floors.
  if (IsOneOf(type, {MissionType::Speed, MissionType::DistanceJump}))
    if (MissionMode* mode = CurrentMode()) mode->HideCurrentTrack();
  if (!racingMode || CurrentMode() != racingMode.Get()) return;
  if (!GoalLine::raceFinishProcessing) return StopBossCar();
  if (AITelemetry* telemetry = AITelemetry::Instance()) telemetry->EndRace();  // the rivals drive on over the line
}

void GameplayManager::Pay(MissionEnd& end) {
  const MissionData& mission = *currentMissionData;
  if (mission.markerType == MissionMarkerType::FreeRoam && freeRoamMode) {
    const auto withFinds = std::make_shared<MissionData>(mission);  // what was found belongs to this run alone
    withFinds->rewards[ResourceType::Coin] += std::exchange(freeRoamMode->starsCollected, 0);
    withFinds->rewards[ResourceType::Diamond] += std::exchange(freeRoamMode->gemsCollected, 0);
    end.mission = withFinds;
  }
  if (PlayerInfo::Instance()->MissionComplete(mission.zoneId, *end.mission, end.PaidPlace()))
    end.reason = GameEndReason::SuccessOneTimeReward;
  const bool beatBoss = mission.markerType == MissionMarkerType::Boss;
  // The gate opens from a certain zone on. After the first steps it does not matter how far he is.
  const bool endsFirstSteps = IsShowRateUsDialog();
  const int zone = endsFirstSteps ? INT_MAX : PlayerInfo::Instance()->CurrentZoneId();
  end.asksToRate = (beatBoss || endsFirstSteps) && RatePromptGate::Check(zone);
}

void GameplayManager::OnFallenOffTrack(VKX_CarControllerV3* car) {
  if (!currentMissionData || currentMissionData->mType != MissionType::FreeRoam)
    return OnRaceFinished(GameEndReason::Fallen);
  if (CheckpointSystem* checkpoints = car ? car->Get<CheckpointSystem>() : nullptr)
    checkpoints->RespawnAtLastCheckpoint();
}

// Passengers
void GameplayManager::OnMissionPicked(const std::shared_ptr<Mission>& mission) {
  if (gameState != GameState::IN_PLAYING) return;
  if (currentCar) currentCar->canControl = false;
  currentMission = mission;
  ShowAllMissions(false);
  mission->Show(true);
  CanvasManager::Instance()->OnPassengerPickedUp();
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(mission);
  if (WayPointTracker* tracker = Tracker(); tracker && ride)
    if (Transform* goal = ride->GetDropoffTransform()) tracker->CreatePathLineOnGround(goal->object);
}

// A player who pauses at the moment of boarding gets his car back, too.
void GameplayManager::MissionStart() {
  const bool plays = gameState == GameState::IN_PLAYING || gameState == GameState::GAME_PAUSE;
  if (!plays || !currentCar) return;
  currentCar->SetCanControl(true);
  CarManager::Instance()->TrackCarPosition();  // ended when the car was stopped
}

void GameplayManager::OnDelivered() {
  if (gameState != GameState::IN_PLAYING) return;
  ++numPassengersDelivered;
  std::erase(missions, currentMission);
  if (currentMission) currentMission->CleanUp();
  currentMission = nullptr;
  if (WayPointTracker* tracker = Tracker()) tracker->DestroyPathLineOnGround();
  CanvasManager::Instance()->OnPassengerDroppedOff();
  if (currentMissionData->Condition(ConditionType::Passengers) <= float(numPassengersDelivered))
    return MissionComplete(0, 0);
  if (!IsTutorialShown()) return;
  const int wanted = int(currentMissionData->Condition(ConditionType::Passengers));
  CanvasManager::Instance()->ShowCountDownText(fmt::format("{}/{}", numPassengersDelivered, wanted), 2,
                                               Theme::ColourNamed("nextTop"));
  PreparePassenger();
  ShowAllMissions(true);
  MissionStart();  // the ring has stopped the car
}

std::shared_ptr<Mission> GameplayManager::RideAhead() const {
  const auto next = currentMission || missions.empty() ? currentMission : missions.front();
  return std::dynamic_pointer_cast<PassengerMission>(next);
}

void GameplayManager::ShowAllMissions(bool show) {
  for (const auto& mission : missions) mission->Show(show);
}

void GameplayManager::StopBossCar() {
  if (racingMode && racingMode->currentTrack) racingMode->currentTrack->StopCar();
}

void GameplayManager::CleanUpGame() {
  StopRoutines();
  countdownStarted = false;
  for (MissionMode* mode : Modes()) mode->ResetCurrentTrack();
  if (freeRoamMode) {
    freeRoamMode->PayFinds();
    freeRoamMode->object->SetActive(false);
  }
  if (!IsTutorialShown() && tutorialManager) {
    tutorialManager->Reset();
    tutorialManager->StartTutorial();
  }
  TellMapRaceFinished();
  if (MapController::Available()) MapController::Instance()->ClearCustomGpsPin();  // the next drive has other ways
  if (auto* traffic = TrafficAgentUpdateManager::Instance()) traffic->SetIsgameStarted(false);
  if (TrafficSystem* traffic = TrafficSystem::Instance()) traffic->ResetTrafficVehicles();
  if (CarManager::Available()) {
    if (CarManager::Instance()->currentCar) CarManager::Instance()->currentCar->OnRaceFinish();
    CarManager::Instance()->ResetCamera();
  }
  if (currentCar) Destroy(currentCar->object);
}

std::string GameplayManager::GetMissionObjective() const {
  if (!currentMissionData) return "";
  if (currentMission) return currentMission->MissionObjective;
  if (currentMissionData->mType == MissionType::Taxi) return Say("Drive to the <color=#46A8EE>Pickup Point</color>");
  return currentMissionData->GetGoalContentText();
}

void GameplayManager::UpdateMissionObjective() {
  if (currentMission && currentMissionData) currentMission->MissionObjective = currentMissionData->GetObjectiveText();
}

// Once the line is crossed the race is over: nothing stops or ends it any more. Nor does an opponent wait on the grid.
void GameplayManager::PauseTimer() {
  const bool matched = currentCar && currentCar->liveRaceStatus == LiveRaceStatus::Matched;
  if (GoalLine::raceFinishProcessing || matched || IsJudged()) return;
  if (!pausedClock.Holding()) prevGameState = std::exchange(gameState, GameState::GAME_PAUSE);
  pausedClock.Hold();
}

// During a countdown the car is still held, and the clock of the mission stands until "Let's Go".
void GameplayManager::ResumeTimer() {
  if (pausedClock.Holding() && gameState == GameState::GAME_PAUSE) gameState = prevGameState;
  pausedClock.Release();
}

void GameplayManager::RewindGame() {
  constexpr float given = 5;  // seconds; the text txtRewindWords promises them
  // Its advertisement may have come when the race was over, or when he had left it.
  if (!IsOneOf(gameState, {GameState::IN_PLAYING, GameState::GAME_PAUSE})) return;
  // A rival may have won while the player paid for it or watched the advertisement.
  if (currentCar && IsOneOf(currentCar->liveRaceStatus, {LiveRaceStatus::Won, LiveRaceStatus::Lost})) return;
  gameState = GameState::GAME_PAUSE;
  gameTime += given;
  CarManager::Instance()->SetCarToRewindPoint();
  Run(CountDown(CarManager::rewindLasts));
}

bool GameplayManager::IsMissionFailed() const { return currentMission && gameTime <= 0; }
