#include "game/driving/screens/hud/PauseMenu.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/map/EntryPanel.h"
#include "game/shared/core/text/Say.h"

REGISTER(PauseMenu)

namespace {

using MissionEndState = GameplayManager::MissionEndState;

}  // namespace

void PauseMenu::OnEnable() {
  QvDialogMono::OnEnable();
  // Remove the countdown, which would cover this menu.
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->ShowCountDownText("", 0, Colour{});
  ShowPart(rewindButton, false);
  if (retryCost && GameplayManager::Instance()->currentMissionData)
    retryCost->SetEntry(GameplayManager::Instance()->currentMissionData);
}

void PauseMenu::UpdateSetActive(bool isActive) {
  const bool tutorialCompleted = GameplayManager::IsTutorialShown();
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  ShowPart(retryButton, tutorialCompleted && !(mission && mission->IsMultiplayer));
  ShowPart(abandonMissionButton, tutorialCompleted);
  object->SetActive(isActive);
}

void PauseMenu::ResumeGame() {
  GameplayManager::Instance()->ResumeTimer();
  UpdateSetActive(false);
}

void PauseMenu::OnAndroidBackButtonPressed() { ResumeGame(); }

void PauseMenu::RestartMission() {
  GameplayManager::Instance()->SendLevelCompleteEvent(MissionEndState::Restart);
  CheckConditionsAndRestartMission();
}

void PauseMenu::QuitGame() {
  GameplayManager::Instance()->SendLevelCompleteEvent(MissionEndState::Quit);
  UpdateSetActive(false);
  GameplayManager::Instance()->ChangeState(GameState::GAME_END);
}

void PauseMenu::RewindMission() { object->SetActive(false); }

// A player who can pay for it can always restart the mission, whatever `reason` says.
void PauseMenu::CheckConditionsAndRestartMission() {
  GameplayManager& game = *GameplayManager::Instance();
  PlayerInfo& player = *PlayerInfo::Instance();
  const SharedMission mission = game.currentMissionData;
  if (!mission) return;
  const MissionPlayableReason reason = player.GetMissionPlayableInfo(*mission);
  if (player.HasResource(mission->cost)) {  // the old run has to end before the new one is paid for and starts
    game.ChangeState(GameState::MISSION_RESTART, GameStateData::ToMap());
    player.PlayMission(mission, reason, PlayerInfo::StartType::Restart);
    game.ChangeState(GameState::GAME_BEGIN);
    return UpdateSetActive(false);
  }

  CanvasManager& canvas = *CanvasManager::Instance();
  using enum MissionPlayableReason;
  const bool cannotAfford = IsOneOf(reason, {NotEnoughGas, NotEnoughCoin, NotEnoughDiamond, NotEnoughEventAttempts});
  if (cannotAfford) return canvas.OfferMoreOf(mission->cost.rType);
  canvas.ShowSimpleMessagePopup(Say("You can't play the mission. please try later"), Say("OKAY"));
}
