/*
 * Registers FloorJumpMode; both methods pass their names to NotBuilt, nothing more.
 */
#include "game/missions/FloorJumpMode.h"

REGISTER(FloorJumpMode)
void FloorJumpMode::SetTrackLevel(int) { NotBuilt("FloorJumpMode::SetTrackLevel"); }
void FloorJumpMode::HideCurrentTrack() { NotBuilt("FloorJumpMode::HideCurrentTrack"); }
