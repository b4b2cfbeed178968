// From the end of a mission to the next screen.
#include "game/gameplay/GameplayManager.h"
#include "game/save/QvPrefs.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/DrivingHUD.h"
#include "game/screens/PopupMissionEnd.h"
#include "game/vehicles/CarManager.h"

// Each popup is optional, and reading object through an empty Ref must not happen, hence a test
// for each.
void CanvasManager::HideResults() {
  if (missionFailPopUp) Show(missionFailPopUp->object, false);
  if (missionCompletePopUp) Show(missionCompletePopUp->object, false);
  if (liveRaceFailPopUp) Show(liveRaceFailPopUp->object, false);
  if (liveRaceCompletePopUp) Show(liveRaceCompletePopUp->object, false);
}

void CanvasManager::ShowMissionSuccess(const SharedMission& mInfo, GameEndReason reason, bool isTutorial,
                                       float timeSpent, int passengers, float speed, int floor, int distance) {
  // The handle is kept so that StopShowGameEndProcessCoroutine can end the routine during its
  // wait.
  showGameEndProcessCoroutine =
      Run(ShowGameEndProcess({mInfo, reason, isTutorial, timeSpent, passengers, speed, floor, distance}));
}

void CanvasManager::ShowMissionFail(const SharedMission& mInfo, GameEndReason reason, bool isTutorial, float timeSpent,
                                    int passengers, float speed, int floor, int distance) {
  // Success and failure share one path, because the reason and not the method called decides which
  // popup opens.
  ShowMissionSuccess(mInfo, reason, isTutorial, timeSpent, passengers, speed, floor, distance);
}

// Takes end by value, so the coroutine holds the result in its own frame after the caller has
// returned.
Routine CanvasManager::ShowGameEndProcess(MissionEnd end) {
  if (CarManager::Available()) CarManager::Instance()->StopCar(false);
  Show(inGameUI.Get(), false);
  const GameplayManager& game = *GameplayManager::Instance();

  PopupMissionComplete* popup = nullptr;
  // Relies on the order of the enum: each reason up to SuccessOneTimeReward counts as a success,
  // so a new failure must come after it. The two online reasons are tested later and override this
  // choice. If popup is still null, the fail popup is used.
  if (end.reason <= GameEndReason::SuccessOneTimeReward) popup = missionCompletePopUp.Get();
  if (end.reason == GameEndReason::OnlineRaceWon) popup = liveRaceCompletePopUp.Get();
  if (end.reason == GameEndReason::OnlineRaceLost) popup = liveRaceFailPopUp.Get();
  if (popup) {
    popup->object->SetActive(true);
    popup->SetData(end.mission, end.reason, end.timeSpent, end.passengers, end.speed, end.floor, end.distance,
                   game.IsShowRateUsDialog(), game.playerFinishPosition);
  } else if (PopupMissionFail* failed = missionFailPopUp.Get()) {
    failed->object->SetActive(true);
    if (end.isTutorial)
      failed->SetTutorialData(end.mission, end.reason, end.timeSpent, end.passengers, end.speed, end.floor,
                              end.distance);
    else
      failed->SetData(end.mission, end.reason, end.timeSpent, end.passengers, end.speed, end.floor, end.distance,
                      false);
  }
  co_await Seconds(1.5f);
  // Availability is asked again, because the car manager may have gone during the 1.5 seconds.
  if (CarManager::Available()) CarManager::Instance()->StopCar(true);
}

// The result buttons call this before the car is used again; else the second StopCar could still
// reach it.
void CanvasManager::StopShowGameEndProcessCoroutine() { showGameEndProcessCoroutine.Stop(); }
void CanvasManager::OnGameEndButtonClicked() { GameplayManager::Instance()->ChangeState(GameState::GAME_END); }

void CanvasManager::OnGameEnd(const std::optional<GameStateData>& data) {
  StopRoutines();
  SetActiveLoadingScreenWithMessage(false, "");  // whoever would have hidden it has been stopped
  // The time scale is global, so a paused or slowed mission would otherwise carry over into the
  // next screen.
  Time::scale = 1;
  HideResults();
  GameplayManager& game = *GameplayManager::Instance();
  const bool toMap = data && data->showMissionScreen;
  if (GameplayManager::IsTutorialShown()) {
    // Read before ChangeState, so that a change to the flag while the garage opens does not affect
    // the decision below.
    const bool asked = QvPrefs::GetBool("noads-prompt-shown");
    game.ChangeState(toMap ? GameState::IN_MISSION_SCREEN : GameState::IN_GARAGE);
    if (!toMap && !asked && PassCanBeSold()) Show(noAdsPrompt.Get(), true);
  } else {
    const int level = PlayerInfo::Instance()->PlayerTutorialLevel();
    // Level 0 goes to the map even without data. Level 2 goes there when data is given and
    // showUpgrade is false; with no data it goes to the garage, as level 1 does unless the map is
    // asked for.
    const bool map = toMap || level == 0 || (data && level == 2 && !data->showUpgrade);
    game.ChangeState(map ? GameState::IN_MISSION_SCREEN : GameState::IN_GARAGE);
  }
  if (auto* hud = DrivingHUD()) hud->OnMissionEnd();
}
