/*
 * Registers SpeedCameraMode; both methods only hand their names to NotBuilt.
 */
#include "game/missions/SpeedCameraMode.h"

REGISTER(SpeedCameraMode)
void SpeedCameraMode::SetTrackLevel(int) { NotBuilt("SpeedCameraMode::SetTrackLevel"); }
void SpeedCameraMode::HideCurrentTrack() { NotBuilt("SpeedCameraMode::HideCurrentTrack"); }
