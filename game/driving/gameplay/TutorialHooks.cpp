// The parts of the game flow that only belong to the tutorial.
#include "engine/draw/Camera.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/SceneLoadOptimizer.h"
#include "game/driving/missions/FloorJumpMode.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/PickDropOBJController.h"
#include "game/driving/missions/RacingMission.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/SpeedCameraMode.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"     // up: opens windows
#include "game/driving/tutorial/TutorialManager.h"  // up: tells the guide of the first steps
#include "game/shared/core/text/Say.h"

namespace {

int TutorialLevel() { return PlayerInfo::Instance()->PlayerTutorialLevel(); }

}  // namespace

void GameplayManager::StartFirstSteps() {
  InitTutorialPrefab();
  SetupCameraForFirstTutorial();
  tutorialManager->StartTutorial();
  tutorialManager->SetCallBacks(this);
}

// The guide is drawn above the screens, but below the popups.
void GameplayManager::InitTutorialPrefab() {
  const auto& overlay = CanvasManager::Instance()->screenOverlay;
  SceneObject* tutorial = CopyObject(tutorialGameObject.Get(), overlay ? overlay->Parent() : nullptr);
  if (overlay) tutorial->SetSiblingIndex(overlay->SiblingIndex() + 1);
  tutorialManager = tutorial->GetInChildren<TutorialManager>();
}

// The camera itself needs no setup.
void GameplayManager::SetupCameraForFirstTutorial() { ReactivateInGameObjectsForTutorial(); }

// The city is deactivated while the garage loads. A tutorial mission that starts right after that needs it active.
void GameplayManager::ReactivateInGameObjectsForTutorial() {
  if (!PlayerInfo::Available()) return;
  const bool isTutorialBoss = currentMissionData && currentMissionData->markerType == MissionMarkerType::TutorialBoss;
  if (TutorialLevel() >= FirstSteps::Done && IsTutorialShown() && !isTutorialBoss) return;
  if (SceneLoadOptimizer* optimizer = SceneLoadOptimizer::Instance()) optimizer->ReactivateInGameObjectsForTutorial();
}

void GameplayManager::OnMissionStartTutorialFix(MissionMarkerType) { ReactivateInGameObjectsForTutorial(); }

// Setup

void GameplayManager::PrepareTutorialMode() {
  ReactivateInGameObjectsForTutorial();
  if (!currentMissionData) return;
  const MissionData& mission = *currentMissionData;
  if (mission.conditions.count(ConditionType::Time)) gameTime = mission.Condition(ConditionType::Time);
  switch (mission.mType) {
    case MissionType::PickUp:
    case MissionType::Taxi:
      PreparePassengerForTutorial();
      break;
    case MissionType::Race:
    case MissionType::Boss:
    case MissionType::TutorialBoss:
      PrepareRaceForTutorial();
      break;
    case MissionType::Speed:
      PrepareSpeedCameraMode();
      break;
    case MissionType::Obstacle:
      ParepareObstacleMode();
      break;
    case MissionType::FloorJump:
      PrepareFloorJumpMode();
      break;
    case MissionType::DistanceJump:
      PrepareDistanceJumpMode();
      break;
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
      break;
  }
  ShowGuidance(mission.mType);
  SetActiveGuideArrow(showGuideArrow);
}

// Boss races and the first obstacle course start with the usual intro. In all other missions the guide takes over as
// soon as the car is in place.
void GameplayManager::BeginTutorialMission() {
  const bool boss = currentMissionData && currentMissionData->markerType == MissionMarkerType::TutorialBoss;
  const bool obstacles = currentMissionData && currentMissionData->mType == MissionType::Obstacle;
  CanvasManager& canvas = *CanvasManager::Instance();
  if (TutorialLevel() == FirstSteps::FirstStar && (boss || obstacles))
    return canvas.ShowOKImagePopup(
        Say("This is an obstacle course! Reach the <color=#FFE258><b>GOAL</b></color> for a BIG reward!"),
        {this, [this] { Run(IntroCameraSequence()); }}, CanvasManager::Imagetype::GuideA);
  if (boss) {
    Run(IntroCameraSequence());
    return;
  }
  canvas.ShowCountDownText("", 0, {0, 1, 0, 1});  // clears the text
  if (tutorialManager) tutorialManager->StartInGameTutorial(currentCar.Get());
}

void GameplayManager::PreparePassengerForTutorial() {
  if (currentMissionData->mType != MissionType::PickUp) return;
  const auto ride = PickDropOBJController::Instance()->GetNewPickupTutorialMission();
  if (!ride) return;
  currentMission = ride;
  missions.push_back(ride);
  if (guideArrowControl) guideArrowControl->useWrongWayEffect = false;
  if (MapController::Available()) MapController::Instance()->OnPrepareRacing(/*routeTurnsArrow*/ true, nullptr);
  ride->Show(true);
  Transform* pickup = ride->GetPickupTransform();
  if (WayPointTracker* tracker = Tracker()) tracker->CreatePathLineOnGround(pickup ? pickup->object : nullptr);
}

void GameplayManager::PrepareRaceForTutorial() {
  if (IsTutorialShown() || !currentMissionData) return;
  RacingTrack* track = PrepareTrack(racingMode.Get());
  if (!track) return;
  if (!track->carAIControllers.empty() && MapController::Available())
    MapController::Instance()->InitAIOpponentMarkers(track->carAIControllers);
  FollowWaypoints(*track);
  if (WayPointTracker* tracker = Tracker())
    tracker->CreatePathLineOnGround(track->goalPoint ? track->goalPoint->object : nullptr);
}

// Outcome

// The tutorial has no message for a player who didn't get high enough.
void GameplayManager::OnTutorialRaceFinished(GameEndReason reason) {
  MissionEnd end = Judge(reason);
  if (end.reason == GameEndReason::FloorFail) end.reason = GameEndReason::Fallen;
  End(end);
}

void GameplayManager::TutorialMissionComplete() { MissionComplete(0, 0); }
void GameplayManager::OnTutorialMissionFail(GameEndReason reason, float speed, int floor, int distance) {
  FailMission(reason, speed, floor, distance);
}

// The tutorial continues with the next mission, or offers this one again.
void GameplayManager::NotifyTutorial(bool won) {
  if (!tutorialManager) return;
  if (won) {
    tutorialManager->OnMissionComplete();
    return tutorialManager->UpdateMissionObject();
  }
  if (TutorialLevel() == FirstSteps::FirstStar)
    tutorialManager->ChangeState(TutorialMissionThree::TutorialStages::MissionFailed);
  tutorialManager->OnMissionFailed();
}

// The ring around a passenger or a destination has stopped and disabled the car. Enables it again, but its handbrake
// holds it until the player gets control back.
void GameplayManager::CarHitsPassengerPickupPoint() {
  if (!IsTutorialShown() && tutorialManager) tutorialManager->CarHitsPassengerPickupPoint();
  if (CarManager::Available() && CarManager::Instance()->currentCar)
    CarManager::Instance()->currentCar->SetEnabled(true);
}

// True for players who have just beaten the first boss, since they are likely to be pleased.
bool GameplayManager::IsShowRateUsDialog() const {
  if (!IsTutorialShown() || !PlayerInfo::Available()) return false;
  const PlayerInfo& player = *PlayerInfo::Instance();
  return player.PlayerTutorialLevel() == FirstSteps::Done &&
         player.GetMissionProgress(0, MissionMarkerType::Story) == 0 &&
         player.GetMissionProgress(0, MissionMarkerType::Grind) == 0;
}
