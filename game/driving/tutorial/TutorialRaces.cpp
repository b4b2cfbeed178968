#include "game/driving/tutorial/TutorialRaces.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(TutorialMissionFour)
REGISTER(TutorialMissionGeneric)
REGISTER(TutorialMissionBoss)
REGISTER(TutorialMissionTwoDrag)

// The rematch
GuidedMission::Briefing TutorialMissionFour::Lines() const {
  return {.begin = {selectMission},
          .map = {selectMission},
          .selected = {readObjective, false},
          .garage = UntilFirstStar(ToSay("Upgrade your engine first!"))};
}

void TutorialMissionFour::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  tutorialStages = TutorialStages::TakeGasInput;
  UpdateText(winTheRace, true);
  Highlight(Control::Gas, true);
}

void TutorialMissionFour::OnUpdate() {
  if (!isInGameTutorialStarted) return;
  ReportStage(3);  // analytics counts both races against this rival as level 3
  if (tutorialStages == TutorialStages::TakeGasInput && StartOnGas()) tutorialStages = TutorialStages::TrackGasInput;
}

// Any mission
GuidedMission::Briefing TutorialMissionGeneric::Lines() const {
  return {.begin = {selectMission, false}, .map = {selectMission}, .garage = {selectMission, false}};
}

void TutorialMissionGeneric::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  UpdateText(getToTheGoal, true);
  tutorialStages = TutorialStages::TakeGasInput;
}

void TutorialMissionGeneric::OnUpdate() {
  if (isInGameTutorialStarted && tutorialStages == TutorialStages::TakeGasInput && StartOnGas())
    tutorialStages = TutorialStages::Driving;
}

// The boss
void TutorialMissionBoss::OnMissionMapOpened() {
  ClearText();
  tutorialStages = TutorialStages::SelectMissionType;
  CanvasManager::Instance()->ShowOKImagePopup(
      Say("<b>Beat the BOSS!</b>\n If you can beat me, I will unlock the city for you!"),
      {this, [this] { UpdateText(ToSay("Beat the boss and unlock the new zone!"), true); }},
      CanvasManager::Imagetype::GrandBoss);
}

// Praises the player for the previous race, but only once, and not after a race against the boss.
void TutorialMissionBoss::OnGarageOpened() {
  // Null if nothing has been played since the game was started.
  const SharedMission& lastMission = GameplayManager::Instance()->currentMissionData;
  const bool wonPreviousRace = lastMission && lastMission->markerType != MissionMarkerType::TutorialBoss;
  const auto askToDrive = [this] { UpdateText(ToSay("Select your car and DRIVE!"), true); };
  if (!wonPreviousRace || praised) return askToDrive();
  praised = true;
  CanvasManager::Instance()->ShowOKImagePopup(Say("<b>YOU DID IT!</b>\nGreat race! Now it's time to unlock the city!"),
                                              {this, askToDrive}, CanvasManager::Imagetype::GuideA);
}

void TutorialMissionBoss::OnMissionComplete() {
  TutorialMissionGeneric::OnMissionComplete();
  PlayerInfo& player = *PlayerInfo::Instance();
  player.userData->playerTutorialBossLevel = player.PlayerTutorialBossLevel() + 1;
}

// The drag race
void TutorialMissionTwoDrag::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  missionComplete = false;
  if (tutorialStages == TutorialStages::TakeGasInput || tutorialStages == TutorialStages::Racing) {
    tutorialStages = TutorialStages::Racing;
    return;
  }
  tutorialStages = TutorialStages::TakeGasInput;
  UpdateText(pressGas, true);
  Highlight(Control::Gas, true);
}

void TutorialMissionTwoDrag::OnUpdate() {
  if (!isInGameTutorialStarted) return;
  HideObjective();
  if (tutorialStages != TutorialStages::TakeGasInput) return Highlight(Control::Gas, false);
  if (!hasHandledGasInput) hasHandledGasInput = StartOnGas();
}

void TutorialMissionTwoDrag::OnMissionComplete() {
  Reset();
  missionComplete = true;
}

void TutorialMissionTwoDrag::Reset() {
  GuidedMission::Reset();
  if (CanvasManager::Available()) CanvasManager::Instance()->ShowGasControls(true);
  isCarHitPickupPoint = hasHandledGasInput = false;
}
