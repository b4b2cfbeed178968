// The ways into a match.
#include "game/cardgame/menus/StandardUIController.h"

void StandardUIController::StartMatchmaking(MatchType, int) { NotBuilt("StandardUIController::StartMatchmaking"); }
void StandardUIController::StartTutorialMatchmaking() { NotBuilt("StandardUIController::StartTutorialMatchmaking"); }
void StandardUIController::StartCoopTutorialMatchmaking() {
  NotBuilt("StandardUIController::StartCoopTutorialMatchmaking");
}
void StandardUIController::StartFindingOpponent(MatchType, bool, int) {
  NotBuilt("StandardUIController::StartFindingOpponent");
}
void StandardUIController::StartCoopGame() { NotBuilt("StandardUIController::StartCoopGame"); }
void StandardUIController::StartMultiplayerCoopMatchMaking() {
  NotBuilt("StandardUIController::StartMultiplayerCoopMatchMaking");
}
void StandardUIController::OpenFindingOpponentWindow(MatchType, bool, bool, int) {
  NotBuilt("StandardUIController::OpenFindingOpponentWindow");
}
void StandardUIController::SetOpponentNickAndTrophies() {
  NotBuilt("StandardUIController::SetOpponentNickAndTrophies");
}
void StandardUIController::DeductCoopTurnCount() { NotBuilt("StandardUIController::DeductCoopTurnCount"); }
