/*
 * Only the win streak is worked out here; the other members report to NotBuilt and give false or
 * 0.
 */
#include "game/cardgame/matches/GameController.h"

bool GameController::IsTrophyDeductionAllowed(MatchType) {
  NotBuilt("GameController::IsTrophyDeductionAllowed");
  return {};
}
void GameController::GameStartDeductTrophies(MatchType) { NotBuilt("GameController::GameStartDeductTrophies"); }
int GameController::CalculateGameOverTrophyDiff(MatchResult) {
  NotBuilt("GameController::CalculateGameOverTrophyDiff");
  return {};
}
int GameController::PreviewTrophyDiff(MatchResult) const {
  NotBuilt("GameController::PreviewTrophyDiff");
  return {};
}

int GameController::GetTrophiesForWinStreak(int winStreak, bool isWinStreakForTrophiesActive) {
  // Two trophies for each win after the first, at most 10. A streak of 1 gives 0, 4 gives 6, 6
  // gives 10 and 9 still 10; a streak of 0 comes to -2 and is raised to 0.
  return isWinStreakForTrophiesActive ? std::clamp(2 * winStreak - 2, 0, 10) : 0;
}
