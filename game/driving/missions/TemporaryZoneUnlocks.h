#pragma once
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/shared/core/EventManager.h"

class VKX_PhotonManager;

// Keeps track of the zones that the player has unlocked for free roaming by watching an ad. They are locked again when
// the garage loads.
class TemporaryZoneUnlocks : public Singleton<TemporaryZoneUnlocks>, public Tandrel::IEventNotifiable {
 public:
  bool zonesUnlocked[MissionDataManager::MaxZoneCount] = {};
  bool switchRooms = false;  // an unlock moves the player to another online room
  vec3 oldPos{0};            // position of the player's car before it left the first room

  static bool IsFreeRoam();
  static bool IsVip();  // a VIP can enter every zone in free roaming
  int HighestUnlockedZone() const;
  bool ZoneAvailable(int zone) const;
  // `allowRoomSwitch`: waits until the player drives online, and may then move them to another room
  void UnlockZone(int zone, bool allowRoomSwitch = true);
  void UnlockZoneAfterRewardedAd(int zone, const std::string& roomCode);  // returns to that room first
  void SetZoneUnlocked(int zone, bool notify);
  void ResetPlayerState();

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(TemporaryZoneUnlocks, Component)

 private:
  Routine LeaveRoom(Ref<VKX_PhotonManager> rooms);
  Routine BackToRoomAndUnlock(int zone, std::string roomCode);
  Routine DisconnectFromRoomAndJoinNewRoom(int zone);
};
