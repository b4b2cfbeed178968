/*
 * Registers TemporaryZoneUnlocks, whose methods hand their own names to NotBuilt. None of them
 * reads or writes zonesUnlocked here, so the flags keep whatever they held. The questions answer
 * false, and HighestUnlockedZone gives 0, the same number as the first zone's index.
 */
#include "game/missions/TemporaryZoneUnlocks.h"

REGISTER(TemporaryZoneUnlocks)
bool TemporaryZoneUnlocks::IsFreeRoam() {
  NotBuilt("TemporaryZoneUnlocks::IsFreeRoam");
  return {};
}
bool TemporaryZoneUnlocks::IsVip() {
  NotBuilt("TemporaryZoneUnlocks::IsVip");
  return {};
}
int TemporaryZoneUnlocks::HighestUnlockedZone() const {
  NotBuilt("TemporaryZoneUnlocks::HighestUnlockedZone");
  return {};
}
bool TemporaryZoneUnlocks::ZoneAvailable(int) const {
  NotBuilt("TemporaryZoneUnlocks::ZoneAvailable");
  return {};
}
void TemporaryZoneUnlocks::UnlockZone(int, bool) { NotBuilt("TemporaryZoneUnlocks::UnlockZone"); }
void TemporaryZoneUnlocks::UnlockZoneAfterRewardedAd(int, const std::string&) {
  NotBuilt("TemporaryZoneUnlocks::UnlockZoneAfterRewardedAd");
}
void TemporaryZoneUnlocks::SetZoneUnlocked(int, bool) { NotBuilt("TemporaryZoneUnlocks::SetZoneUnlocked"); }
void TemporaryZoneUnlocks::ResetPlayerState() { NotBuilt("TemporaryZoneUnlocks::ResetPlayerState"); }
void TemporaryZoneUnlocks::OnEventHappend(Tandrel::EventType) { NotBuilt("TemporaryZoneUnlocks::OnEventHappend"); }
