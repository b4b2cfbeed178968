/*
 * Registers two components of the road. OnStart passes on to UpdateDisplay, which reports to
 * NotBuilt; OnEnable is empty, so enabling again refreshes nothing.
 */
#include "game/cardgame/matches/road/ArenaRoadDisplay.h"

#include "game/cardgame/matches/road/MiniArenaRoadReward.h"

REGISTER(ArenaRoadDisplay)
REGISTER(MiniArenaRoadReward)

void ArenaRoadDisplay::UpdateDisplay() { NotBuilt("ArenaRoadDisplay::UpdateDisplay"); }
void ArenaRoadDisplay::OnArenaDisplayClick() { NotBuilt("ArenaRoadDisplay::OnArenaDisplayClick"); }
void ArenaRoadDisplay::OnEnable() {}
void ArenaRoadDisplay::OnStart() { UpdateDisplay(); }
