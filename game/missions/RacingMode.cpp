/*
 * Registers RacingMode; SetTrackLevel ignores its number and calls NotBuilt.
 */
#include "game/missions/RacingMode.h"

REGISTER(RacingMode)
void RacingMode::SetTrackLevel(int) { NotBuilt("RacingMode::SetTrackLevel"); }
