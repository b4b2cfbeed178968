#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/map/EntryPanel.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(PopupMissionFail)

namespace {

// Tells the retry button whether a retry costs something. Retries are free during the tutorial.
void SetCosts(const Ref<SceneObject>& retry, bool costs) {
  if (Button* button = retry ? retry->Get<Button>() : nullptr) button->costs = costs;
}

std::string LeftTheRoute() { return Say("You left the route. You have to drive every street on it."); }

}  // namespace

void PopupMissionFail::SetData(const MissionEnd& shown) {
  PopupMissionEnd::SetData(shown);
  if (!end.mission) return;
  Run(IgnoreEarlyInput());
  std::string title = SayTagged("txtFailed", "FAILED");
  if (end.mission->markerType == MissionMarkerType::FreeRoam)
    title = Say("{0} OBJECTIVES REMAIN", PlayerInfo::Instance()->GetFreeRoamRemainingObjectiveSets());
  if (end.reason == GameEndReason::Crashed) title = SayTagged("txtCrashed", "CRASHED");
  if (end.reason == GameEndReason::WrongRoute) title = Say("OFF ROUTE");
  SetText(titleText, title);
  WriteGoalAndResult();
  if (retryCost) retryCost->SetEntry(end.mission);
  ShowPart(informationPanel, true);
  ShowPart(tutorialInformationPanel, false);
  ShowPart(tutorialContinueButton, false);
  ShowPart(tutorialRetryButton, true);
  SetCosts(tutorialRetryButton, true);
  ShowPart(tipText, true);
  ShowCarAdvice();
  ShowPlaceOrTime();
  const bool online = WasLiveRace();
  ShowPart(retryCost, !online);
  ShowPart(continueFreeRoamButton, online);
  ShowPart(raceAgainButton, online);
  if (online) SetText(returnToLobbyText, Say("RETURN TO LOBBY"));
}

// Ignores input for a second. The result appears while the player is still driving, so a key for drift, nitro or pause
// must not press one of its buttons.
Routine PopupMissionFail::IgnoreEarlyInput() {
  if (!panel) co_return;
  panel->GetOrAdd<Group>()->interactable = false;
  co_await RealSeconds(1);
  panel->GetOrAdd<Group>()->interactable = true;
}

void PopupMissionFail::OnAndroidBackButtonPressed() {
  const Group* answers = panel ? panel->Get<Group>() : nullptr;
  if (answers && !answers->interactable) return RegisterDialogForBackButton();  // so that the player can press it again
  OnMainMenuBtnClicked();
}

// Suggests an upgrade if the player drove their own car and can still upgrade it, otherwise a better way to drive.
// Events may lend the player another car.
void PopupMissionFail::ShowCarAdvice() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int current = player.CurrentCarId();
  const int drivenCar = int(end.mission->Condition(ConditionType::PlayerCarId, float(current)));
  const bool ownCar = drivenCar == current && player.OwnsCar(current);
  const bool canUpgrade = ownCar && !player.IsFullyUpgraded(current);
  ShowPart(upgradeButton, canUpgrade);
  ShowPart(mainMenuButton, !canUpgrade);
  ShowPart(carSection, ownCar);
  Text* tip = tipText ? tipText->Get<Text>() : nullptr;
  if (!tip) return;
  if (end.reason == GameEndReason::WrongRoute) return tip->SetWords(LeftTheRoute());
  const PositionRewardConfig places = PositionRewardConfig::FromMissionData(*end.mission);
  const bool lostRace = end.mission->mType == MissionType::Race && end.reason == GameEndReason::OpponentWon;
  std::string verdict;
  if (WasClose())
    verdict = Say("{0} place was {1:N1} seconds away.", GetPositionString(places.progressThreshold), end.gap) + "\n";
  else if (lostRace && !places.QualifiesForProgression(2))
    verdict = Say("Only first place counts.") + "\n";
  tip->SetWords(verdict + Advice(canUpgrade));
}

std::string PopupMissionFail::Advice(bool suggestUpgrade) const {
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  const bool straight =
      IsOneOf(end.mission->mType, {MissionType::Speed, MissionType::FloorJump, MissionType::DistanceJump}) ||
      (track && track->IsDragTrack());
  const DrivingHUD* hud = CanvasManager::Instance()->DrivingHUD();
  if (!straight && hud && hud->crashed) return Say("The crash cost you time. Brake before the bend.");
  if (IsOneOf(end.mission->mType, {MissionType::PickUp, MissionType::Taxi}))
    return Say("The map shows the shortest way.");
  if (suggestUpgrade) return SayTagged("txtFailTip", "A better car makes it easier. Upgrade yours in the garage.");
  return straight ? Say("Full throttle from the start, and keep it straight.")
                  : Say("Brake before the bend, and accelerate out of it.");
}

void PopupMissionFail::ShowPlaceOrTime() {
  bool showPlace = false, showTime = true;
  if (end.mission->mType == MissionType::FreeRoam) {
    showPlace = end.place >= 1 && WasLiveRace();
    showTime = false;
  } else if (end.mission->mType == MissionType::Race) {
    showPlace = end.reason == GameEndReason::OpponentWon && end.place >= 1;
    showTime = !showPlace && end.reason != GameEndReason::TimeOver;
  }
  ShowPart(positionPanel, showPlace);
  ShowPart(playerTimePanel, showTime);
  if (showPlace) SetText(positionText, GetPositionString(end.place));
}

void PopupMissionFail::SetTutorialData(const MissionEnd& shown) {
  ShowPart(informationPanel, false);
  ShowPart(tutorialInformationPanel, true);
  PopupMissionEnd::SetData(shown);
  Run(IgnoreEarlyInput());
  const std::map<GameEndReason, std::string> words{
      {GameEndReason::TimeOver, Say("Time Over!")},
      {GameEndReason::OpponentWon, Say("<color=#F4AA00>Too Slow!</color> \n Try again.")},
      {GameEndReason::WrongRoute, LeftTheRoute()},
      {GameEndReason::TutorialFailOffJump, Say("Busted!! You need to win the race to escape!!")},
      {GameEndReason::Fallen, Say("You Fell!")},
      {GameEndReason::Crashed, Say("You Crashed!")}};
  const auto* found = Lookup(words, end.reason);
  SetText(tutorialMissionFailResult, found ? *found : GetGoalTitleText(end.mission->mType));

  // Whatever ended the mission, at least one button leads on.
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int level = player.PlayerTutorialLevel();
  const bool canContinue = level == FirstSteps::FirstStar || level == FirstSteps::FirstDrive;
  std::string why;
  if (end.reason == GameEndReason::OpponentWon) {
    if (end.ShowsGap()) why = Say("{0} place was {1:N1} seconds away.", GetPositionString(1), end.gap) + "\n";
    why += Advice(level == FirstSteps::FirstStar || player.CanUpgradeCar(player.CurrentCarId()));
  }
  SetText(tutorialReason, why);
  ShowPart(tutorialUpgradeButton, false);
  ShowPart(tutorialContinueButton, canContinue);
  ShowPart(tutorialRetryButton,
           !canContinue || (end.reason == GameEndReason::Crashed && level != FirstSteps::FirstStar));
  SetCosts(tutorialRetryButton, false);
  SetText(titleText, SayTagged("txtFailed", "FAILED"));
  ShowPlaceOrTime();
  ShowPart(carSection, false);
  ShowPart(mainMenuButton, false);
  if (retryCost) retryCost->SetEntry(end.mission);
  ShowPart(upgradeButton, false);
  ShowPart(tipText, false);
}

void PopupMissionFail::OnMainMenuBtnClicked() {
  GameplayManager& game = *GameplayManager::Instance();
  game.ChangeState(GameState::GAME_END);
  if (GameplayManager::IsTutorialShown() && GameAdManager::Available())
    GameAdManager::Instance()->showLoadedInterstitials(int(game.gameState));
}

void PopupMissionFail::OnUpgradeButtonClick() {
  object->SetActive(false);
  // In the tutorial, only the step FirstStar is about an upgrade.
  const bool mayUpgrade =
      GameplayManager::IsTutorialShown() || PlayerInfo::Instance()->PlayerTutorialLevel() == FirstSteps::FirstStar;
  if (!mayUpgrade) return GameplayManager::Instance()->ChangeState(GameState::GAME_END);
  GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData::ToUpgrades());
}

void PopupMissionFail::OnTutorialMainMenuBtnClicked() {
  if (PlayerInfo::Instance()->PlayerTutorialLevel() != FirstSteps::FirstStar)
    return GameplayManager::Instance()->ChangeState(GameState::GAME_END);
  GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData::ToUpgrades());
}
