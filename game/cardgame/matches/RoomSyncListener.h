#pragma once
#include "game/Game.h"

// Before a match between two programs begins, both say that they are ready. It stands on the object that is kept for
// matches.
class RoomSyncListener : public Component {
 public:
  static inline Ref<RoomSyncListener> Instance;

  float RoomSyncTimeout = 15;  // seconds
  bool masterReady = false, guestReady = false, otherPlayerPerksReady = false;

  // Ends with one of the two: both are there, or the other one has not come within the time.
  Routine SyncRoomInformation(Action<> success, Action<> fail);
  void Cleanup();  // also ends a waiting that is under way
  void NotifyMasterReady(bool ready) { masterReady = ready; }
  void NotifyGuestReady(bool ready) { guestReady = ready; }
  void PerkInfoReady() { otherPlayerPerksReady = true; }

  void OnCreate() override;
  MEMBERS(RoomSyncListener, Component, RoomSyncTimeout)
};
