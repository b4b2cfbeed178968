/*
 * Registers three small arena widgets, whose bodies all do the same: they pass their own name to
 * NotBuilt. Neither an arena id nor an ArenaInfo that is given gets stored, so nothing carries
 * over from one call to the next. The OnEnable and OnStart hooks do not call the update methods
 * beside them.
 */
#include "game/cardgame/matches/ArenaWidgets.h"

REGISTER(ArenaIconDisplay)
REGISTER(ArenaPlayButton)
REGISTER(MiniArenaWindow)

void ArenaIconDisplay::SetArena(int) { NotBuilt("ArenaIconDisplay::SetArena"); }
void ArenaIconDisplay::UpdateCurrentArenaDisplay() { NotBuilt("ArenaIconDisplay::UpdateCurrentArenaDisplay"); }
void ArenaIconDisplay::OnEnable() { NotBuilt("ArenaIconDisplay::OnEnable"); }
void ArenaIconDisplay::OnStart() { NotBuilt("ArenaIconDisplay::OnStart"); }

void ArenaPlayButton::UpdateEntryFee(const ArenaInfo&) { NotBuilt("ArenaPlayButton::UpdateEntryFee"); }
void ArenaPlayButton::FreemiumChange(int) { NotBuilt("ArenaPlayButton::FreemiumChange"); }
void ArenaPlayButton::OnEnable() { NotBuilt("ArenaPlayButton::OnEnable"); }

void MiniArenaWindow::SetInfo(const ArenaInfo&) { NotBuilt("MiniArenaWindow::SetInfo"); }
void MiniArenaWindow::Close() { NotBuilt("MiniArenaWindow::Close"); }
void MiniArenaWindow::OnUpdate() { NotBuilt("MiniArenaWindow::OnUpdate"); }
