/*
 * Takes in the card that comes, then reports through NotBuilt.
 */
#include "game/cardgame/matches/RosterSwapWindow.h"

REGISTER(RosterSwapWindow)

void RosterSwapWindow::Initialize(const PlayerInfoStatic* card) {
  // Only the address is kept, so the card must outlive its use here.
  playerInfo = card;
  NotBuilt("RosterSwapWindow::Initialize");
}
