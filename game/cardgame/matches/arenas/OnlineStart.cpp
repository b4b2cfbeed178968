/*
 * Holds two more members of ArenaPrefab; both report to NotBuilt, and the action given to the
 * coroutine is not called.
 */
#include "game/cardgame/matches/ArenaPrefab.h"

void ArenaPrefab::StartGameWithArenaInfo(const ArenaInfo&, MatchType) {
  NotBuilt("ArenaPrefab::StartGameWithArenaInfo");
}
Routine ArenaPrefab::DoAfterConnectedToMasterOrLobby(Action<>) {
  NotBuilt("ArenaPrefab::DoAfterConnectedToMasterOrLobby");
  co_return;
}
