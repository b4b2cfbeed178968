#pragma once
#include "game/Game.h"

namespace services::rooms {
struct Tell;
}

// Before a match between two programs begins, both say that they are ready. It belongs to the object that is kept for
// matches.
class RoomSyncListener : public Component {
 public:
  // Its content: who is ready, and whether. StreetWire.h names the other codes of a match's room.
  static constexpr int readyEventCode = 104;
  static inline Ref<RoomSyncListener> Instance;

  float RoomSyncTimeout = 15;  // seconds
  bool masterReady = false, guestReady = false, otherPlayerPerksReady = false;

  // Calls `success` once both players are ready, or `fail` if the other one has gone or does not come within the time.
  Routine SyncRoomInformation(Action<> success, Action<> fail);
  void Cleanup();  // also ends a wait that is under way
  void NotifyMasterReady(bool ready) { masterReady = ready; }
  void NotifyGuestReady(bool ready) { guestReady = ready; }
  void PerkInfoReady() { otherPlayerPerksReady = true; }

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(RoomSyncListener, Component, RoomSyncTimeout)

 private:
  void OnEvent(const services::rooms::Tell& event);
  void AnnounceAgain();
  void Announce() const;
  void End(const Action<>& how);

  int current = 0;          // number of the latest wait; earlier ones end by themselves
  bool announcing = false;  // this player has said that he is ready
};
