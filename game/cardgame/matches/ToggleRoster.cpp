/*
 * Registers the component and sends each call to NotBuilt under its own name. The index and the
 * member flag are not read, and no toggle changes.
 */
#include "game/cardgame/matches/ToggleRoster.h"

REGISTER(ToggleRoster)

void ToggleRoster::SetSelectedRosterToggle() { NotBuilt("ToggleRoster::SetSelectedRosterToggle"); }
void ToggleRoster::ToggleVipRosterInteractability(bool) { NotBuilt("ToggleRoster::ToggleVipRosterInteractability"); }
void ToggleRoster::TogglePointerClicked(int) { NotBuilt("ToggleRoster::TogglePointerClicked"); }
void ToggleRoster::ShowRecommendedDecks() { NotBuilt("ToggleRoster::ShowRecommendedDecks"); }
