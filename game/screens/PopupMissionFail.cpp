#include "game/gameplay/GameplayManager.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/EntryPanel.h"
#include "game/screens/MissionSpot.h"
#include "game/screens/PopupMissionEnd.h"
#include "game/shop/ads/GameAdManager.h"

REGISTER(PopupMissionFail)

void PopupMissionFail::SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers,
                               float speed, int floor, int distance, bool showRateDialog, int position) {
  playerPosition = position;
  SetData(mission, reason, time, passengers, speed, floor, distance, showRateDialog);
}

void PopupMissionFail::SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers,
                               float speed, int floor, int distance, bool showRateDialog) {
  PopupMissionEnd::SetData(mission, reason, time, passengers, speed, floor, distance, showRateDialog);
  if (!missionData) return;
  std::string title = "FAILED";
  if (missionData->markerType == MissionMarkerType::FreeRoam)
    title = fmt::format("{} OBJECTIVES REMAIN", PlayerInfo::Instance()->GetFreeRoamRemainingObjectiveSets());
  if (reason == GameEndReason::Crashed) title = "CRASHED";
  Write(titleText, title);
  WriteGoalAndResult();
  if (retryCost) retryCost->SetEntry(missionData);
  Show(informationPanel, true);
  Show(tutorialInformationPanel, false);
  ShowCarAdvice();
  ShowPlaceOrTime();
  const bool online = reason == GameEndReason::OnlineRaceWon || reason == GameEndReason::OnlineRaceLost;
  if (retryCost) retryCost->object->SetActive(!online);
  Show(continueFreeRoamButton, online);
  Show(raceAgainButton, online);
  if (online) Write(returnToLobbyText, "RETURN TO LOBBY");
}

// A better car would help, as long as there is something to better.
void PopupMissionFail::ShowCarAdvice() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int current = player.CurrentCarId();
  const int judged = int(missionData->Condition(ConditionType::PlayerCarId, float(current)));
  const bool full = player.IsFullyUpgraded(current), owned = player.OwnsCar(judged);
  Show(upgradeButton, owned && !full);
  Show(mainMenuButton, !owned || full);
  Show(carSection, owned);
  Show(tipText, !full);
}

void PopupMissionFail::ShowPlaceOrTime() {
  bool place = false, time = true;
  if (missionData->mType == MissionType::FreeRoam) {
    place = playerPosition >= 1 && gameEndReason >= GameEndReason::OnlineRaceWon;
    time = false;
  } else if (missionData->mType == MissionType::Race) {
    place = gameEndReason == GameEndReason::OpponentWon && playerPosition >= 1;
    time = !place && gameEndReason != GameEndReason::TimeOver;
  }
  Show(positionPanel, place);
  Show(playerTimePanel, time);
  if (place) Write(positionText, GetPositionString(playerPosition));
}

void PopupMissionFail::SetTutorialData(const SharedMission& mission, GameEndReason reason, float time, int passengers,
                                       float speed, int floor, int distance) {
  Show(informationPanel, false);
  Show(tutorialInformationPanel, true);
  PopupMissionEnd::SetData(mission, reason, time, passengers, speed, floor, distance, false);
  constexpr const char* tooSlow = "<color=#F4AA00>Too Slow!</color> \n Try again.";
  static const std::map<GameEndReason, const char*> words{
      {GameEndReason::TimeOver, "Time Over!"},
      {GameEndReason::OpponentWon, tooSlow},
      {GameEndReason::WrongRoute, tooSlow},
      {GameEndReason::TutorialFailOffJump, "Busted!! You need to win the race to escape!!"},
      {GameEndReason::Fallen, "You Fell!"},
      {GameEndReason::Crashed, "You Crashed!"}};
  const auto found = words.find(reason);
  Write(tutorialMissionFailResult, found == words.end() ? GetGoalTitleText(mission->mType) : found->second);

  const bool offers = reason == GameEndReason::TimeOver || reason == GameEndReason::OpponentWon ||
                      reason == GameEndReason::Fallen || reason == GameEndReason::Crashed;
  if (offers) {
    const int level = PlayerInfo::Instance()->PlayerTutorialLevel();
    const bool goesOn = level == 2 || level == 0;
    Show(tutorialUpgradeButton, false);
    Show(tutorialContinueButton, goesOn);
    Show(tutorialRetryButton, !goesOn || (reason == GameEndReason::Crashed && level != 2));
  }
  if (retryCost) retryCost->SetEntry(mission);
  Show(upgradeButton, false);
  Show(tipText, false);
}

void PopupMissionFail::OnMainMenuBtnClicked() {
  GameplayManager& game = *GameplayManager::Instance();
  game.ChangeState(GameState::GAME_END);
  if (GameplayManager::IsTutorialShown() && GameAdManager::Available())
    GameAdManager::Instance()->showLoadedInterstitials(int(game.gameState));
}

void PopupMissionFail::OnUpgradeButtonClick() {
  object->SetActive(false);
  const bool plain = !GameplayManager::IsTutorialShown() && PlayerInfo::Instance()->PlayerTutorialLevel() != 2;
  if (plain) return GameplayManager::Instance()->ChangeState(GameState::GAME_END);
  GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData(false, true, false));
}

void PopupMissionFail::OnTutorialMainMenuBtnClicked() {
  if (PlayerInfo::Instance()->PlayerTutorialLevel() != 2)
    return GameplayManager::Instance()->ChangeState(GameState::GAME_END);
  GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData(false, true, false));
}
