/*
 * Registers the display and passes each call's name on to NotBuilt, whichever way the cards are
 * given. No place is filled, and staticPlayerCards is left as it was.
 */
#include "game/cardgame/matches/StaticRosterDisplay.h"

REGISTER(StaticRosterDisplay)

void StaticRosterDisplay::ManualInitialize(const Cards&, bool) { NotBuilt("StaticRosterDisplay::ManualInitialize"); }
void StaticRosterDisplay::ManualInitializeWithLevel(const Cards&, const SpecialEventInfo&, bool) {
  NotBuilt("StaticRosterDisplay::ManualInitializeWithLevel");
}
// The return type stands before the function's name, where the class scope is not open yet, so
// StaticPlayerCard needs its prefix; Cards and Labels in the parameters do not.
std::vector<std::pair<const StaticRosterDisplay::StaticPlayerCard*, const PlayerInfoStatic*>>
StaticRosterDisplay::ManualInitializeWithInfo(const Cards&, const Labels&, bool, bool) {
  NotBuilt("StaticRosterDisplay::ManualInitializeWithInfo");
  // An empty list: no place was filled, so a caller's loop over it does nothing.
  return {};
}
void StaticRosterDisplay::SetGraphics(const PlayerInfoStatic&, int, bool) {
  NotBuilt("StaticRosterDisplay::SetGraphics");
}
void StaticRosterDisplay::GoToInventory() { NotBuilt("StaticRosterDisplay::GoToInventory"); }
