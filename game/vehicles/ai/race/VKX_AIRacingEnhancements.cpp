#include "game/vehicles/ai/race/VKX_AIRacingEnhancements.h"

REGISTER(VKX_AIRacingEnhancements)
void VKX_AIRacingEnhancements::Initialize(Transform*, WayPointTracker*, VKX_CarControllerV3*) {
  NotBuilt("VKX_AIRacingEnhancements::Initialize");
}
void VKX_AIRacingEnhancements::ApplyDifficultyConfig(const AIDifficultyConfig&) {
  NotBuilt("VKX_AIRacingEnhancements::ApplyDifficultyConfig");
}
void VKX_AIRacingEnhancements::SetStartingLaneOffset(int) {
  NotBuilt("VKX_AIRacingEnhancements::SetStartingLaneOffset");
}
void VKX_AIRacingEnhancements::StartRacing() { NotBuilt("VKX_AIRacingEnhancements::StartRacing"); }
void VKX_AIRacingEnhancements::StopRacing() { NotBuilt("VKX_AIRacingEnhancements::StopRacing"); }
void VKX_AIRacingEnhancements::RestoreOriginalCarStats() {
  NotBuilt("VKX_AIRacingEnhancements::RestoreOriginalCarStats");
}
int VKX_AIRacingEnhancements::GetCurrentRacePosition() const {
  NotBuilt("VKX_AIRacingEnhancements::GetCurrentRacePosition");
  return {};
}
bool VKX_AIRacingEnhancements::IsRacing() const {
  NotBuilt("VKX_AIRacingEnhancements::IsRacing");
  return {};
}
float VKX_AIRacingEnhancements::GetDistanceToPlayer() const {
  NotBuilt("VKX_AIRacingEnhancements::GetDistanceToPlayer");
  return {};
}
