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

void GameplayManager::NotifyMapRaceFinished() {
  if (MapController::Available()) MapController::Instance()->OnRaceFinished();
}

float GameplayManager::CarSpeed() const { return currentCar ? currentCar->GetMPHSpeed() : 0; }

// In free roaming, only live races have a finish line.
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
  if (!IsTutorialShown()) return OnTutorialRaceFinished(reason);
  End(Judge(reason));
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

// Called once per mission or live race.
void GameplayManager::End(MissionEnd end, LevelComplete report) {
  const bool won = end.Won();
  if (!end.mission) end.mission = currentMissionData;
  if (end.reason == GameEndReason::WrongRoute) playerFinishPosition = 0;
  if (!end.place) end.place = playerFinishPosition;
  end.isTutorial = !IsTutorialShown();  // read before the last success completes the tutorial
  end.timeSpent = UltraOptimizedRaceFinish::CalculateMissionTime();
  end.passengers = numPassengersDelivered;
  report.endState = won ? MissionEndState::Success : MissionEndState::Fail;
  report.missionData = currentMissionData;
  report.time = end.timeSpent;
  report.speed = CarSpeed();
  report.carUsedId = currentCar ? currentCar->carId : -1;

  if (report.isOnlineRace) {
    OnLiveRaceComplete(won);  // its listeners pay the player; free roaming continues
  } else {
    ChangeState(won ? GameState::MISSION_SUCCESS : GameState::MISSION_FAIL);
    LeaveCourse();
    if (end.isTutorial) NotifyTutorial(won);  // before PayRewards(), which checks whether the tutorial is completed
    if (won) {
      PayRewards(end);
      PitySystem::OnBossRaceWon(*currentMissionData);
      OnMissionComplete.Raise(currentMissionData->markerType);
    } else {
      PitySystem::OnBossRaceFailed(*currentMissionData);
      OnMissionFailed.Raise(currentMissionData->markerType);
    }
  }
  Run(DeferExpensiveOperations(end, report));
}

void GameplayManager::LeaveCourse() {
  NotifyMapRaceFinished();
  if (!racingMode || CurrentMode() != racingMode.Get()) return;
  if (!GoalLine::raceFinishProcessing) return StopBossCar();
  // If the race ended at the finish line, the rivals continue across it.
  if (AITelemetry* telemetry = AITelemetry::Instance()) telemetry->EndRace();
}

void GameplayManager::PayRewards(MissionEnd& end) {
  const MissionData& mission = *currentMissionData;
  if (mission.markerType == MissionMarkerType::FreeRoam && freeRoamMode) {
    const auto withFinds = std::make_shared<MissionData>(mission);  // a copy, since the finds only belong to this run
    withFinds->rewards[ResourceType::Coin] += std::exchange(freeRoamMode->starsCollected, 0);
    withFinds->rewards[ResourceType::Diamond] += std::exchange(freeRoamMode->gemsCollected, 0);
    end.mission = withFinds;
  }
  if (PlayerInfo::Instance()->MissionComplete(mission.zoneId, *end.mission, end.RewardedPlace()))
    end.reason = GameEndReason::SuccessOneTimeReward;
  const bool beatBoss = mission.markerType == MissionMarkerType::Boss;
  // The rating prompt is only shown from a certain zone on. Right after the tutorial the zone doesn't matter.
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

// A player who pauses while the passenger gets in also gets control back.
void GameplayManager::MissionStart() {
  const bool isPlaying = gameState == GameState::IN_PLAYING || gameState == GameState::GAME_PAUSE;
  if (!isPlaying || !currentCar) return;
  currentCar->SetCanControl(true);
  CarManager::Instance()->TrackCarPosition();  // tracking ended when the car was stopped
}

void GameplayManager::OnDelivered() {
  if (gameState != GameState::IN_PLAYING) return;
  ++numPassengersDelivered;
  std::erase(missions, currentMission);
  if (currentMission) currentMission->CleanUp();
  currentMission = nullptr;
  if (WayPointTracker* tracker = Tracker()) tracker->DestroyPathLineOnGround();
  CanvasManager::Instance()->OnPassengerDroppedOff();
  const float required = currentMissionData->Condition(ConditionType::Passengers);
  if (float(numPassengersDelivered) >= required) return MissionComplete(/*floor*/ 0, /*distance*/ 0);
  if (!IsTutorialShown()) return;
  CanvasManager::Instance()->ShowCountDownText(fmt::format("{}/{}", numPassengersDelivered, int(required)), 2,
                                               Theme::ColourNamed("nextTop"));
  PreparePassenger();
  ShowAllMissions(true);
  MissionStart();  // the drop-off ring has stopped the car
}

std::shared_ptr<Mission> GameplayManager::CurrentRide() const {
  std::shared_ptr<Mission> next = currentMission;
  if (!next && !missions.empty()) next = missions.front();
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
    freeRoamMode->PayCollectibles();
    freeRoamMode->object->SetActive(false);
  }
  if (!IsTutorialShown() && tutorialManager) {
    tutorialManager->Reset();
    tutorialManager->StartTutorial();
  }
  NotifyMapRaceFinished();
  if (MapController::Available()) MapController::Instance()->ClearCustomGpsPin();  // the next drive has other routes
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

// Crossing the finish line ends the race, so it can't be paused any more. Live races can't be paused on the grid
// either, since the opponent doesn't wait.
void GameplayManager::PauseTimer() {
  const bool matched = currentCar && currentCar->liveRaceStatus == LiveRaceStatus::Matched;
  if (GoalLine::raceFinishProcessing || matched || IsJudged()) return;
  if (!pausedClock.Holding()) prevGameState = std::exchange(gameState, GameState::GAME_PAUSE);
  pausedClock.Hold();
}

// Returns to the previous state, which may be a countdown: then the car is still held, and the mission clock only
// starts at "Let's Go".
void GameplayManager::ResumeTimer() {
  if (pausedClock.Holding() && gameState == GameState::GAME_PAUSE) gameState = prevGameState;
  pausedClock.Release();
}

bool GameplayManager::RewindGame() {
  constexpr float extraTime = 5;  // seconds; the text txtRewindWords promises them
  // The ad may have ended after the race was over, or after the player had left it.
  if (!IsOneOf(gameState, {GameState::IN_PLAYING, GameState::GAME_PAUSE})) return false;
  // While the player paid for the rewind or watched the ad, an opponent may have accepted a race, or won it.
  using enum LiveRaceStatus;
  if (currentCar && IsOneOf(currentCar->liveRaceStatus, {Matched, Won, Lost})) return false;
  gameState = GameState::GAME_PAUSE;
  gameTime += extraTime;
  CarManager::Instance()->SetCarToRewindPoint();
  Run(CountDown(CarManager::rewindDuration));
  return true;
}

bool GameplayManager::IsMissionFailed() const { return currentMission && gameTime <= 0; }
