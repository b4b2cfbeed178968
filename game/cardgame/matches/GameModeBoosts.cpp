/*
 * Registers three components and holds the bodies for two of them, GameModeBoosts and
 * GameModeButton. Each body passes its own qualified name to NotBuilt and reads neither its
 * arguments nor any field. Where that call returns, the three queries answer with an empty bool,
 * which is false: nothing is boosted and no button is to be shown.
 */
#include "game/cardgame/matches/GameModeBoosts.h"

REGISTER(GameModeBoosts)
REGISTER(GameModeButton)
REGISTER(PvpModeButton)

bool GameModeBoosts::GetGameModeBoosted(BoostMode) {
  NotBuilt("GameModeBoosts::GetGameModeBoosted");
  return {};
}
void GameModeBoosts::SetGameModeBoosted(BoostMode, bool) { NotBuilt("GameModeBoosts::SetGameModeBoosted"); }
bool GameModeBoosts::GetMatchTypeIsBoosted(MatchType) {
  NotBuilt("GameModeBoosts::GetMatchTypeIsBoosted");
  return {};
}
bool GameModeBoosts::ShouldShowButtonFor(BoostMode) {
  NotBuilt("GameModeBoosts::ShouldShowButtonFor");
  return {};
}
void GameModeBoosts::ShowBoostPopup(BoostMode) { NotBuilt("GameModeBoosts::ShowBoostPopup"); }
void GameModeBoosts::OnEnable() { NotBuilt("GameModeBoosts::OnEnable"); }
void GameModeBoosts::OnUpdate() { NotBuilt("GameModeBoosts::OnUpdate"); }

void GameModeButton::ShowBoostVisuals(BoostMode, bool) { NotBuilt("GameModeButton::ShowBoostVisuals"); }
void GameModeButton::OnEnable() { NotBuilt("GameModeButton::OnEnable"); }
