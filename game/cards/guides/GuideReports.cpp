// What guides hear from the floors below, which don't know them.
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/windows/QvWindow.h"

void MenuTutorialController::Listen() {
  QvWindow::anyClosing.Add(this, [this] { CheckContinueAction(MenuTutorialStep::PopupClosed); });
  PopupControl::anyEnabled.Add(this, [](PopupControl& popup) {
    if (VisualTutorialRunning()) popup.SetManualClose(true);
  });
  GameController::MatchDecided.Add(this, [this](MatchType type, MatchResult result) {
    CheckContinueAction(MenuTutorialStep::GameFinished);
    if (GameController::MatchIsPvP(type)) CheckContinueAction(MenuTutorialStep::PVPFinished);
    if (GameController::MatchIsCoop(type)) CheckContinueAction(MenuTutorialStep::CoopFinished);
    CheckContinueAction(result == MatchResult::Win ? MenuTutorialStep::GameWon : MenuTutorialStep::GameLost);
  });
  GameController::ChestDue.Add(
      this, [this](int place) { CheckTutorialStart(TriggerTiming::DetermineReward, {std::to_string(place)}); });
}
