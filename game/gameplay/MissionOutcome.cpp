// How missions end.
#include "engine/motion/Animator.h"
#include "game/city/guidance/WayPointTracker.h"
#include "game/city/map/MapController.h"
#include "game/city/traffic/TrafficAgentUpdateManager.h"
#include "game/city/traffic/TrafficSystem.h"
#include "game/core/text/Say.h"
#include "game/gameplay/GameplayManager.h"
#include "game/garage/shop/CarShopController.h"
#include "game/missions/DistanceJumpMode.h"
#include "game/missions/FloorJumpMode.h"
#include "game/missions/FreeRoamMode.h"
#include "game/missions/ObstacleMode.h"
#include "game/missions/PassengerMission.h"
#include "game/missions/RacingMode.h"
#include "game/missions/SpeedCameraMode.h"
#include "game/missions/track/CheckpointSystem.h"
#include "game/missions/track/GoalLine.h"
#include "game/missions/track/RacingTrack.h"
#include "game/online/liverace/VKX_PhotonManager.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"
#include "game/tutorial/TutorialManager.h"
#include "game/ui/RatePromptGate.h"
#include "game/vehicles/CarManager.h"

namespace {

constexpr float usualTime = 60;  // seconds, where a mission sets none

}  // namespace

void GameplayManager::TellMapRaceFinished() {
  if (MapController::Available()) MapController::Instance()->OnRaceFinished();
}

float GameplayManager::TimeSpent() const {
  const float time = currentMissionData ? currentMissionData->Condition(ConditionType::Time, usualTime) : usualTime;
  return time - std::max(gameTime, 0.f);
}

float GameplayManager::CarSpeed() const { return currentCar ? currentCar->GetMPHSpeed() : 0; }

void GameplayManager::OnFinishLineCrossed(VKX_CarControllerV3* car, VKX_PhotonNetwork* network) {
  const MissionType type = currentMissionData ? currentMissionData->mType : MissionType::Race;
  if (type == MissionType::FreeRoam) return OnOnlineRaceFinished(car, network);
  const WayPointTracker* tracker = car ? car->Get<WayPointTracker>() : nullptr;
  const bool skipped = type == MissionType::Race && tracker && !tracker->HasCoveredAllWayPoints();
  OnRaceFinished(skipped ? GameEndReason::WrongRoute : GameEndReason::Success);
}

void GameplayManager::OnRaceFinished(GameEndReason reason) {
  if (currentCar) {
    const SceneObject* wheelCamera = currentCar->object->Child("WheelCamera");
    if (Animator* clips = wheelCamera ? wheelCamera->Get<Animator>() : nullptr) {
      clips->ResetTrigger("StartTrigger");
      clips->SetTrigger("Finish");
    }
    CarManager::Instance()->ChangeCamera(CameraMode::WHEEL, false);
    if (WayPointTracker* tracker = Tracker()) tracker->DestroyPathLineOnGround();
  }
  if (gameState != GameState::IN_PLAYING) return;
  gameState = GameState::GAME_END;
  IsTutorialShown() ? JudgeMission(reason) : OnTutorialRaceFinished(reason);
}

void GameplayManager::OptimizedOnRaceFinished(GameEndReason reason, bool) { OnRaceFinished(reason); }

// Whether the mission's own goal was reached; every kind asks for something else.
void GameplayManager::JudgeMission(GameEndReason reason) {
  using Reason = GameEndReason;
  const MissionData& mission = *currentMissionData;
  const auto crashedOr = [reason](Reason otherwise) {
    return IsOneOf(reason, {Reason::Fallen, Reason::Crashed}) ? reason : otherwise;
  };
  switch (mission.mType) {
    case MissionType::Race: {
      const WayPointTracker* tracker = Tracker();
      const bool lost = IsOneOf(reason, {Reason::Crashed, Reason::Fallen, Reason::OpponentWon});
      if (!lost && (!tracker || tracker->HasCoveredAllWayPoints())) return MissionComplete(0, 0);
      return FailMission(reason, 0, 0, 0);
    }
    case MissionType::Speed: {
      const float speed = CarSpeed();
      if (speed <= mission.Condition(ConditionType::Speed))
        return FailMission(crashedOr(Reason::LowSpeed), speed, 0, 0);
      speedCameraMode->HideCurrentTrack();
      return MissionComplete(0, 0);
    }
    case MissionType::FloorJump: {
      const int floor = floorJumpMode->currentTrack->FurthestActivatedGate();
      if (mission.Condition(ConditionType::Floor) > float(floor))
        return FailMission(crashedOr(Reason::FloorFail), 0, floor, 0);
      floorJumpMode->HideCurrentTrack();
      return MissionComplete(floor, 0);
    }
    case MissionType::DistanceJump: {
      const RacingTrack& track = *distanceJumpMode->currentTrack;
      const int distance = track.ClosestUnactivatedGate();
      if (mission.Condition(ConditionType::Distance) <= float(distance)) {
        distanceJumpMode->HideCurrentTrack();
        return MissionComplete(0, distance);
      }
      if (reason == Reason::TutorialFailOffJump) return FailMission(reason, 0, 0, 0);
      return FailMission(crashedOr(Reason::DistanceFail), 0, 0, std::min(track.FurthestActivatedGate(), distance - 1));
    }
    case MissionType::Obstacle:
    case MissionType::FreeRoam:
      return reason == Reason::Success ? MissionComplete(0, 0) : FailMission(reason, 0, 0, 0);
    default:
      return reason == Reason::Crashed ? FailMission(reason, 0, 0, 0) : MissionComplete(0, 0);
  }
}

void GameplayManager::MissionComplete(int floor, int distance) {
  TellMapRaceFinished();
  if (!IsTutorialShown()) return;
  const float speed = CarSpeed();
  ChangeState(GameState::MISSION_SUCCESS);
  const float time = TimeSpent();
  MissionData& mission = *currentMissionData;
  if (mission.mType == MissionType::Race) StopBossCar();

  GameEndReason reason = GameEndReason::Success;
  const Rewards own = mission.rewards;
  const Finally restored([&] { mission.rewards = own; });  // what was found belongs to this run alone
  if (mission.markerType == MissionMarkerType::FreeRoam && freeRoamMode) {
    mission.rewards[ResourceType::Coin] += std::exchange(freeRoamMode->starsCollected, 0);
    mission.rewards[ResourceType::Diamond] += std::exchange(freeRoamMode->gemsCollected, 0);
  }
  if (PlayerInfo::Instance()->MissionComplete(mission.zoneId, mission, 1)) reason = GameEndReason::SuccessOneTimeReward;
  OnMissionComplete.Raise(mission.markerType);
  CanvasManager::Instance()->ShowMissionSuccess({.mission = currentMissionData,
                                                 .reason = reason,
                                                 .timeSpent = time,
                                                 .speed = speed,
                                                 .floor = floor,
                                                 .distance = distance});
  if (mission.markerType == MissionMarkerType::Boss && RatePromptGate::Check(PlayerInfo::Instance()->CurrentZoneId()))
    PlayerInfo::Instance()->Rating();
  SendLevelCompleteEvent(MissionEndState::Success);
}

void GameplayManager::FailMission(GameEndReason reason, float speed, int floor, int distance) {
  const float speedNow = CarSpeed();
  ChangeState(GameState::MISSION_FAIL);
  TellMapRaceFinished();
  const MissionMarkerType marker = currentMissionData->markerType;
  if (IsTutorialShown()) {
    const MissionType type = currentMissionData->mType;
    if (type == MissionType::Speed && speedCameraMode) speedCameraMode->HideCurrentTrack();
    if (type == MissionType::FloorJump && floorJumpMode) floorJumpMode->HideCurrentTrack();
    if (type == MissionType::DistanceJump && distanceJumpMode) distanceJumpMode->HideCurrentTrack();
    if (type == MissionType::Race) StopBossCar();
    ShowFailure({.reason = reason, .speed = speed, .floor = floor, .distance = distance});
  } else {
    OnTutorialMissionFail(reason, speedNow, 0, 0);
  }
  OnMissionFailed.Raise(marker);
}

void GameplayManager::ShowFailure(MissionEnd end) {
  end.mission = currentMissionData;
  end.timeSpent = TimeSpent();
  end.passengers = numPassengersDelivered;
  CanvasManager::Instance()->ShowMissionFail(end);
  SendLevelCompleteEvent(MissionEndState::Fail);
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

// Whoever pauses in the moment of boarding gets his car back too.
void GameplayManager::MissionStart() {
  const bool plays = gameState == GameState::IN_PLAYING || gameState == GameState::GAME_PAUSE;
  if (plays && currentCar) currentCar->SetCanControl(true);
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
    return IsTutorialShown() ? MissionComplete(0, 0) : TutorialMissionComplete();
  if (!IsTutorialShown()) return;
  constexpr Colour arrived{0, 1, 0, 1};
  const int wanted = int(currentMissionData->Condition(ConditionType::Passengers));
  CanvasManager::Instance()->ShowCountDownText(fmt::format("{}/{}", numPassengersDelivered, wanted), 2, arrived);
  PreparePassenger();
  ShowAllMissions(true);
  MissionStart();  // the ring has stopped the car
}

std::shared_ptr<Mission> GameplayManager::RideAhead() const {
  const auto isRide = [](const auto& mission) { return bool(std::dynamic_pointer_cast<PassengerMission>(mission)); };
  if (currentMission) return isRide(currentMission) ? currentMission : nullptr;
  const vec3 place = currentCar ? currentCar->transform->WorldPosition() : vec3(0);
  std::shared_ptr<Mission> nearest;
  for (const auto& mission : missions)
    if (isRide(mission) &&
        (!nearest || glm::distance(mission->GetTargetPoint(), place) < glm::distance(nearest->GetTargetPoint(), place)))
      nearest = mission;
  return nearest;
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
  if (auto* traffic = TrafficAgentUpdateManager::Instance()) traffic->SetIsgameStarted(false);
  if (TrafficSystem* traffic = TrafficSystem::Instance()) traffic->ResetTrafficVehicles();
  if (CarManager::Available()) {
    if (CarManager::Instance()->currentCar) CarManager::Instance()->currentCar->OnRaceFinish();
    CarManager::Instance()->ResetCamera();
  }
  if (currentCar) Destroy(currentCar->object);
}

void GameplayManager::ShowCarOffers() {
  const int zone = PlayerInfo::Instance()->CurrentZoneId();
  if (PlayerInfo::Instance()->GetOwnsCarInTier(zone)) return;
  CarShopController& shop = *CarShopController::Instance();
  shop.SwitchToTierByZone(zone);
  shop.SelectDiamondCarByZone(zone);
  shop.ShowOfferForCarByZone(zone);
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowCarOnSalePopup();
  canvas.NotifyTopbarForOffer(true);
  canvas.ShowGenericText(Say("Welcome to Zone {0}", zone + 1),
                         Say("You will need a Tier <sprite=\"TierIcons\" index={0}> Car!", zone + 1), true);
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
  if (GoalLine::raceFinishProcessing || matched) return;
  if (!pausedClock.Holding()) prevGameState = std::exchange(gameState, GameState::GAME_PAUSE);
  pausedClock.Hold();
}

// Within a count the car is still held, and the time of the mission stands until "Let's Go".
void GameplayManager::ResumeTimer() {
  if (pausedClock.Holding() && gameState == GameState::GAME_PAUSE) gameState = prevGameState;
  pausedClock.Release();
}

void GameplayManager::RewindGame() {
  constexpr float given = 5;  // seconds
  gameState = GameState::GAME_PAUSE;
  gameTime += given;
  CarManager::Instance()->SetCarToRewindPoint();
  Run(CountDown(3));
}

bool GameplayManager::IsMissionFailed() const { return currentMission && gameTime <= 0; }
