/*
 * Runs four guided races as small state machines. Menu hooks set the stage and its text,
 * StartInGameTutorial moves to TakeGasInput once Begin accepts the car, and OnUpdate waits there
 * for the first gas. The boss takes its driving part from the generic mission and adds popups and
 * a level count. Each Reset runs GuidedMission's first and then puts the stage back to None.
 */
#include "game/tutorial/TutorialRaces.h"

#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/DrivingHUD.h"

REGISTER(TutorialMissionFour)
REGISTER(TutorialMissionGeneric)
REGISTER(TutorialMissionBoss)
REGISTER(TutorialMissionTwoDrag)

// The race against a better engine
void TutorialMissionFour::StartTutorial() {
  // Sets the stage and the text before the map is asked for, so both are in place when GoToMap
  // runs. The call is virtual: a subclass with its own OnMissionMapOpened would have that one run
  // here.
  OnMissionMapOpened();
  GoToMap();
}

void TutorialMissionFour::OnMissionMapOpened() {
  tutorialStages = TutorialStages::SelectMissionType;
  UpdateText(selectMission, true);
}

void TutorialMissionFour::OnMissionSelected() {
  tutorialStages = TutorialStages::AcceptMission;
  UpdateText(readObjective, false);
}

void TutorialMissionFour::StartInGameTutorial(VKX_CarControllerV3* car) {
  // When Begin refuses the car, stage, text and highlight all stay as they were.
  if (!Begin(car)) return;
  tutorialStages = TutorialStages::TakeGasInput;
  UpdateText(winTheRace, true);
  Highlight(Control::Gas, true);
}

void TutorialMissionFour::OnUpdate() {
  if (!isInGameTutorialStarted) return;
  ReportStage(tutorialStages, currentTutorialStage, "5", 3);
  // The stage is tested before TakeFirstGas, so the gas is asked for only while it is awaited.
  // Once it has come, the stage is TrackGasInput and the question is not put again.
  if (tutorialStages == TutorialStages::TakeGasInput && TakeFirstGas()) tutorialStages = TutorialStages::TrackGasInput;
}

void TutorialMissionFour::Reset() {
  GuidedMission::Reset();
  tutorialStages = TutorialStages::None;
}

// Any mission
void TutorialMissionGeneric::StartTutorial() {
  tutorialStages = TutorialStages::SelectMissionType;
  // The same text is set twice on the way: here with false, and with true once the map is open.
  UpdateText(selectMission, false);
  GoToMap();
}

void TutorialMissionGeneric::OnMissionMapOpened() {
  tutorialStages = TutorialStages::SelectMissionType;
  UpdateText(selectMission, true);
}

void TutorialMissionGeneric::OnMissionSelected() {
  tutorialStages = TutorialStages::AcceptMission;
  UpdateText(readObjective, true);
}

void TutorialMissionGeneric::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  UpdateText(getToTheGoal, true);
  tutorialStages = TutorialStages::TakeGasInput;
}

void TutorialMissionGeneric::OnUpdate() {
  // Needs both the started drive and the waiting stage; && stops at the first that fails, so
  // TakeFirstGas is not called in the menus or after Driving has begun. The boss inherits this.
  if (isInGameTutorialStarted && tutorialStages == TutorialStages::TakeGasInput && TakeFirstGas())
    tutorialStages = TutorialStages::Driving;
}

void TutorialMissionGeneric::Reset() {
  GuidedMission::Reset();
  tutorialStages = TutorialStages::None;
}

// The boss
void TutorialMissionBoss::StartTutorial() {
  tutorialStages = TutorialStages::SelectMissionType;
  GoToMap();
}

void TutorialMissionBoss::OnMissionMapOpened() {
  // The old text goes first, because the new one is set only by the popup's callback. Until that
  // runs, no text of this mission is on the screen.
  ClearText();
  tutorialStages = TutorialStages::SelectMissionType;
  CanvasManager::Instance()->ShowOKImagePopup(
      "<b>Beat the BOSS!</b>\n If you can beat me, I will unlock the city for you!",
      {this, [this] { UpdateText("Beat the boss and unlock the new zone!", true); }},
      CanvasManager::Imagetype::GrandBoss);
}

void TutorialMissionBoss::OnMissionSelected() {
  tutorialStages = TutorialStages::AcceptMission;
  UpdateText(readObjective, false);
}

void TutorialMissionBoss::OnGarageOpened() {
  // As on the map, the text follows from the popup's callback and not from opening the garage.
  CanvasManager::Instance()->ShowOKImagePopup("<b>YOU DID IT!</b>\nGreat race! Now it's time to unlock the city!",
                                              {this, [this] { UpdateText("Select your car and DRIVE!", true); }},
                                              CanvasManager::Imagetype::GuideA);
}

void TutorialMissionBoss::OnMissionComplete() {
  // Generic has no OnMissionComplete of its own, so this reaches the one of GuidedMission. It runs
  // before the level is raised and so still sees the old one.
  TutorialMissionGeneric::OnMissionComplete();
  PlayerInfo& player = *PlayerInfo::Instance();
  // Stores one more than the getter gives: 0 becomes 1, 1 becomes 2. userData must be there by
  // now, as it is not tested.
  player.userData->playerTutorialBossLevel = player.PlayerTutorialBossLevel() + 1;
}

// The drag race
void TutorialMissionTwoDrag::StartTutorial() {
  tutorialStages = TutorialStages::SelectMissionType;
  UpdateText(buyFirstCar, false);
  GoToMap();
}

void TutorialMissionTwoDrag::OnMissionMapOpened() {
  tutorialStages = TutorialStages::SelectMissionType;
  UpdateText("Try a story mission. They award easy money!", true);
}

void TutorialMissionTwoDrag::OnMissionSelected() {
  tutorialStages = TutorialStages::AcceptMission;
  UpdateText(readObjective, true);
}

void TutorialMissionTwoDrag::OnGarageOpened() {
  // Without a car the player is told to buy one, and only an owner is told to select.
  HasCar() ? UpdateText(selectCar, true) : UpdateText(buyFirstCar, false);
}

void TutorialMissionTwoDrag::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  missionComplete = false;
  // A second start without a Reset between finds the stage still at TakeGasInput or Racing. It
  // goes on as Racing and skips the lesson about the gas. After a Reset the stage is None, and the
  // prompt comes again.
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
  // Done on every frame of the drive and before the stage is looked at, so the objective panel
  // stays hidden in all stages, even if something else shows it again. Both the HUD and its panel
  // may be absent.
  if (DrivingHUD* hud = CanvasManager::Instance()->DrivingHUD(); hud && hud->objectivePanel)
    hud->objectivePanel->SetActive(false);
  // Outside the gas lesson, as in Racing, the highlight is switched off on each frame and nothing
  // more happens.
  if (tutorialStages != TutorialStages::TakeGasInput) return Highlight(Control::Gas, false);
  // Remembers the first gas, so TakeFirstGas is not asked again until Reset. The stage itself
  // stays TakeGasInput, which is what a second start looks for.
  if (!hasHandledGasInput) hasHandledGasInput = TakeFirstGas();
}

void TutorialMissionTwoDrag::OnMissionComplete() {
  // Reset leaves missionComplete alone, and the flag set after it holds until the next accepted
  // start clears it.
  Reset();
  missionComplete = true;
}

void TutorialMissionTwoDrag::Reset() {
  GuidedMission::Reset();
  // A Reset may come when there is no canvas; the gas controls are then left as they are, and the
  // rest is still reset.
  if (CanvasManager::Available()) CanvasManager::Instance()->ShowGasControls(true);
  isCarHitPickupPoint = hasHandledGasInput = false;
  tutorialStages = TutorialStages::None;
}
