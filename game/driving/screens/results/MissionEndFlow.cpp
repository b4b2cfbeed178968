// From the end of a mission to the next screen
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"

void CanvasManager::HideResults() {
  ShowPart(missionFailPopUp, false);
  ShowPart(missionCompletePopUp, false);
  ShowPart(liveRaceFailPopUp, false);
  ShowPart(liveRaceCompletePopUp, false);
}

void CanvasManager::ShowMissionSuccess(const MissionEnd& end) {
  showGameEndProcessCoroutine = Run(ShowGameEndProcess(end));
}
// Does the same, because `end.reason` decides which result is shown.
void CanvasManager::ShowMissionFail(const MissionEnd& end) { ShowMissionSuccess(end); }

PopupMissionEnd* CanvasManager::ResultFor(GameEndReason reason) const {
  using enum GameEndReason;
  switch (reason) {
    case Success:
    case SuccessOneTimeReward:
      return missionCompletePopUp.Get();
    case OnlineRaceWon:
      return liveRaceCompletePopUp.Get();
    case OnlineRaceLost:
      return liveRaceFailPopUp.Get();
    case TimeOver:
    case LowSpeed:
    case OpponentWon:
    case WrongRoute:
    case TutorialFailOffJump:
    case Fallen:
    case Crashed:
    case DistanceFail:
    case FloorFail:
      break;
  }
  return missionFailPopUp.Get();
}

void UltraOptimizedRaceFinish::ShowOptimizedUI(const MissionEnd& end) {
  const CanvasManager& canvas = *CanvasManager::Instance();
  PopupMissionEnd* popup = canvas.ResultFor(end.reason);
  if (!popup) return;
  popup->object->SetActive(true);
  if (end.isTutorial && popup == canvas.missionFailPopUp.Get())
    canvas.missionFailPopUp->SetTutorialData(end);
  else
    popup->SetData(end);
}

Routine CanvasManager::ShowGameEndProcess(MissionEnd end) {
  constexpr float rollOutTime = 1.5f;  // seconds
  if (CarManager::Available()) CarManager::Instance()->StopCar(/*stopImmediately*/ false);
  ShowPart(inGameUI, false);
  UltraOptimizedRaceFinish::ShowOptimizedUI(end);
  co_await Seconds(rollOutTime);
  if (CarManager::Available()) CarManager::Instance()->StopCar(/*stopImmediately*/ true);
}

void CanvasManager::StopShowGameEndProcessCoroutine() { showGameEndProcessCoroutine.Stop(); }
void CanvasManager::OnGameEndButtonClicked() { GameplayManager::Instance()->ChangeState(GameState::GAME_END); }

void CanvasManager::OnGameEnd(const std::optional<GameStateData>& data) {
  StopRoutines();
  SetActiveLoadingScreenWithMessage(false, "");  // the routine that hides it has just been stopped
  HideResults();
  ShowCountDownText("", 0, Colour{});  // the player may have left during the countdown
  GameplayManager& game = *GameplayManager::Instance();
  const bool toMap = data && data->showMissionScreen;
  if (GameplayManager::IsTutorialShown()) {
    const bool answeredNoAdsOffer = QvPrefs::GetBool(GameAdManager::answeredOfferKey);
    game.ChangeState(toMap ? GameState::IN_MISSION_SCREEN : GameState::IN_GARAGE);
    if (!toMap && !answeredNoAdsOffer && OffersNoAds())
      ScreenQueue::OpenWhenFree(ScreenQueue::RemoveAds, {this, [this] { ShowPart(noAdsPrompt, true); }});
  } else {
    const int tutorialLevel = PlayerInfo::Instance()->PlayerTutorialLevel();
    // The first drive and the race after the first fare start on the map.
    const bool nextStepOnMap = tutorialLevel == FirstSteps::FirstDrive ||
                               (data && tutorialLevel == FirstSteps::FirstStar && !data->showUpgrade);
    game.ChangeState(toMap || nextStepOnMap ? GameState::IN_MISSION_SCREEN : GameState::IN_GARAGE);
  }
  if (auto* hud = DrivingHUD()) hud->OnMissionEnd();
}
