/*
 * Declares the singleton that keeps one flag per zone and can be told of events. The two static
 * questions need no instance, while the others work on the one that holds the flags.
 */
#pragma once
#include "game/core/EventManager.h"
#include "game/missions/MissionDataManager.h"

// Closed land that is open for this ride.
class TemporaryZoneUnlocks : public Singleton<TemporaryZoneUnlocks>, public Tandrel::IEventNotifiable {
 public:
  // Starts all false; an index must stay from 0 to MaxZoneCount - 1.
  bool zonesUnlocked[MissionDataManager::MaxZoneCount] = {};

  static bool IsFreeRoam();
  static bool IsVip();
  int HighestUnlockedZone() const;
  bool ZoneAvailable(int zone) const;
  void UnlockZone(int zone, bool allowRoomSwitch = true);
  void UnlockZoneAfterRewardedAd(int zone, const std::string& roomCode);
  void SetZoneUnlocked(int zone, bool notify);
  void ResetPlayerState();
  void OnEventHappend(Tandrel::EventType eventType) override;

  MEMBERS(TemporaryZoneUnlocks, Component)
};
