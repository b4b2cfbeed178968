/*
 * Registers ObstacleMode; SetTrackLevel ignores its number and calls NotBuilt.
 */
#include "game/missions/ObstacleMode.h"

REGISTER(ObstacleMode)
void ObstacleMode::SetTrackLevel(int) { NotBuilt("ObstacleMode::SetTrackLevel"); }
