/*
 * Registers DistanceJumpMode; its two methods only hand their own names to NotBuilt.
 */
#include "game/missions/DistanceJumpMode.h"

REGISTER(DistanceJumpMode)
void DistanceJumpMode::SetTrackLevel(int) { NotBuilt("DistanceJumpMode::SetTrackLevel"); }
void DistanceJumpMode::HideCurrentTrack() { NotBuilt("DistanceJumpMode::HideCurrentTrack"); }
