/*
 * Registers MissionMode and gives its shared track methods bodies that report to NotBuilt. The two
 * point getters then return null, so a caller must check before following them, and
 * GetOnlineStartPosition returns a value-initialised pair.
 */
#include "game/missions/MissionMode.h"

#include "game/missions/track/RacingTrack.h"

REGISTER(MissionMode)
Transform* MissionMode::startingPoint() const {
  NotBuilt("MissionMode::startingPoint");
  return {};
}
Transform* MissionMode::goalPoint() const {
  NotBuilt("MissionMode::goalPoint");
  return {};
}
std::pair<vec3, quat> MissionMode::GetOnlineStartPosition(VKX_CarControllerV3*, int) const {
  NotBuilt("MissionMode::GetOnlineStartPosition");
  return {};
}
void MissionMode::ResetCurrentTrack() { NotBuilt("MissionMode::ResetCurrentTrack"); }
void MissionMode::HideAllTracks() { NotBuilt("MissionMode::HideAllTracks"); }
void MissionMode::StartCountDown(int) { NotBuilt("MissionMode::StartCountDown"); }
