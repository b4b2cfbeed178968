#pragma once
#include "game/Game.h"

namespace services::rooms {
struct RoomEvent;
}

// Synchronises the start of an online match: both devices report when they are ready. One player is the master client,
// which leads the room, and the other one is the guest. Lives on the object that persists across all scenes of the card
// game.
class RoomSyncListener : public Component {
 public:
  // The event's content says who is ready. StreetWire.h lists the other event codes of a match's room.
  static constexpr int readyEventCode = 104;
  static inline Ref<RoomSyncListener> Instance;

  float RoomSyncTimeout = 15;  // seconds
  bool masterReady = false, guestReady = false, otherPlayerPerksReady = false;

  // Calls `success` once both players are ready, or `fail` if the other one has left or doesn't respond in time.
  Routine SyncRoomInformation(Action<> success, Action<> fail);
  void Cleanup();  // also cancels a running wait
  void NotifyMasterReady(bool ready) { masterReady = ready; }
  void NotifyGuestReady(bool ready) { guestReady = ready; }
  void PerkInfoReady() { otherPlayerPerksReady = true; }  // nothing reads it so far

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(RoomSyncListener, Component, RoomSyncTimeout)

 private:
  void OnEvent(const services::rooms::RoomEvent& event);
  void AnnounceAgain();
  void Announce() const;
  bool HasStarted() const;             // the match in the current room
  void End(const Action<>& callback);  // if the match can't start, the next menu says why

  int latestWait = 0;       // number of the latest wait; earlier ones stop by themselves
  bool announcing = false;  // this player has reported to be ready
  std::string startedRoom;  // where the latest match has started
};
