/*
 * Holds the controller's members that have to do with the opponent, the matchup and the start of a
 * match. Each passes its name to NotBuilt and leaves the stored matchup and type untouched, so no
 * order among the setters shows in the results. The queries answer with an empty line-up, an empty
 * text or false, except IsMasterClient.
 */
#include "game/cardgame/matches/GameController.h"

void GameController::CreateOpponent(MatchType) { NotBuilt("GameController::CreateOpponent"); }
void GameController::CreateOpponentLoadout(MatchType, bool) { NotBuilt("GameController::CreateOpponentLoadout"); }
void GameController::SetOpponentLoadout(MatchType) { NotBuilt("GameController::SetOpponentLoadout"); }
void GameController::SetOpponentProfile(MatchType) { NotBuilt("GameController::SetOpponentProfile"); }
void GameController::SetMatchup(MatchupList) { NotBuilt("GameController::SetMatchup"); }
void GameController::SetUserRoster() { NotBuilt("GameController::SetUserRoster"); }
void GameController::SetDraftEvenMatchup(const MatchupList&) { NotBuilt("GameController::SetDraftEvenMatchup"); }
MatchupList GameController::GetMatchupRoster(bool) const {
  NotBuilt("GameController::GetMatchupRoster");
  return {};
}
bool GameController::MatchupContainsVipTower(bool) const {
  NotBuilt("GameController::MatchupContainsVipTower");
  return {};
}
std::string GameController::Rosters(const std::string&) const {
  NotBuilt("GameController::Rosters");
  return {};
}
void GameController::StartGame(const std::string&) { NotBuilt("GameController::StartGame"); }
void GameController::Begin(const std::string&) { NotBuilt("GameController::Begin"); }
bool GameController::IsTutorialGameOrTutorialCassette() {
  NotBuilt("GameController::IsTutorialGameOrTutorialCassette");
  return {};
}
bool GameController::IsMasterClient() {
  NotBuilt("GameController::IsMasterClient");
  // True, unlike the other bool answers here, which are false: where NotBuilt returns, the caller
  // acts as the master.
  return true;
}
// Static questions like this one do not look at Instance, so they give the same answer before a
// controller exists.
bool GameController::IsInCustomMatch() {
  NotBuilt("GameController::IsInCustomMatch");
  return {};
}
