/*
 * Holds the members for what a match pays out. They report to NotBuilt and grant nothing: the
 * coins come back as 0 and the economy as a blank one.
 */
#include "game/cardgame/matches/GameController.h"

GameController::Economy GameController::GameOverEconomyGrant(MatchResult, int, int) {
  NotBuilt("GameController::GameOverEconomyGrant");
  return {};
}
int GameController::CalculateGameOverCoinGrant(MatchResult) const {
  NotBuilt("GameController::CalculateGameOverCoinGrant");
  return {};
}
std::shared_ptr<const ChestSlotInfo> GameController::DetermineAndGrantReward() {
  NotBuilt("GameController::DetermineAndGrantReward");
  // Empty pointer: no chest. Test it before reading the slot.
  return {};
}
void GameController::PostgameBoostGameOverEconomy() { NotBuilt("GameController::PostgameBoostGameOverEconomy"); }
void GameController::AppendMatchHistory() { NotBuilt("GameController::AppendMatchHistory"); }
