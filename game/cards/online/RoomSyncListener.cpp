#include "game/cards/online/RoomSyncListener.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/shared/core/text/Say.h"
#include "services/rooms/RoomClient.h"

using namespace services::rooms;

REGISTER(RoomSyncListener)

namespace {

constexpr const char *masterCall = "NotifyMasterReady", *guestCall = "NotifyGuestReady";

RoomClient* RoomsOfMatch() { return QvPhotonManager::Instance ? &QvPhotonManager::Instance->Rooms() : nullptr; }

// False if the other player has left for good, or if the service has closed the room.
bool CanOtherRespond() {
  const RoomClient* rooms = RoomsOfMatch();
  if (!rooms) return false;
  return rooms->Room() ? rooms->Room()->players.size() > 1 : QvPhotonManager::Instance->IsReturning();
}

}  // namespace

void RoomSyncListener::OnCreate() {
  if (!Instance) Instance = this;
  if (Instance == this) return;
  LogWarning("An instance of this singleton already exists.");
  Destroy(object);
}

void RoomSyncListener::OnEnable() {
  RoomClient* rooms = RoomsOfMatch();
  if (!rooms) return;
  Subscribe(rooms->eventReceived, &RoomSyncListener::OnEvent);
  Subscribe(rooms->joined, &RoomSyncListener::AnnounceAgain);
  Subscribe(rooms->playerJoined, &RoomSyncListener::AnnounceAgain);
  Subscribe(rooms->masterChanged, &RoomSyncListener::AnnounceAgain);
}

Routine RoomSyncListener::SyncRoomInformation(Action<> success, Action<> fail) {
  const int thisWait = ++latestWait;
  startedRoom.clear();  // another room may have the same code
  for (float spent = 0; !QvPhotonManager::OtherPlayer(); co_await EndOfFrame()) {
    if (thisWait != latestWait) co_return;
    spent += Time::delta;
    if (spent >= RoomSyncTimeout || !CanOtherRespond()) co_return End(fail);
  }
  const std::string room = RoomsOfMatch()->Room()->name;
  // Not the master, who changes if one player loses the connection after the other has started the match.
  GameController::SetIsPlayerHost(RoomsOfMatch()->Number() < QvPhotonManager::OtherPlayer()->number);
  announcing = true;
  Announce();
  for (float spent = 0; !masterReady || !guestReady; co_await EndOfFrame()) {
    if (thisWait != latestWait) co_return;
    spent += Time::delta;
    if (spent > RoomSyncTimeout || !CanOtherRespond()) co_return End(fail);
  }
  startedRoom = room;
  End(success);
}

void RoomSyncListener::End(const Action<>& callback) {
  const bool failed = !masterReady || !guestReady;
  const OpponentProfile* other = OpponentProfile::Instance.Get();
  if (failed && other && QvPhotonManager::Instance)
    QvPhotonManager::Instance->ToastInNextMenu(RoomsOfMatch()->Room()
                                                   ? SayTagged("txtMatchGone", "{0} has gone home", other->nickname)
                                                   : SayTagged("txtCannotConnect", "Cannot connect to Internet!"));
  Cleanup();
  callback();
}

void RoomSyncListener::Cleanup() {
  ++latestWait;  // the wait runs on the GameController, so StopRoutines() doesn't stop it
  announcing = masterReady = guestReady = false;
  StopRoutines();
}

void RoomSyncListener::Announce() const {
  if (RoomClient* rooms = RoomsOfMatch())
    rooms->SendEvent({readyEventCode, Json::array({rooms->IsMaster() ? masterCall : guestCall, true}), To::All});
}

// Called when a player returns after losing the connection: they have missed messages, and the master client may have
// changed. If this player has started the match already, the other one can now follow.
void RoomSyncListener::AnnounceAgain() {
  if (!announcing && !HasStarted()) return;
  masterReady = guestReady = false;
  Announce();
}

bool RoomSyncListener::HasStarted() const {
  const RoomClient* rooms = RoomsOfMatch();
  return rooms && rooms->Room() && rooms->Room()->name == startedRoom;
}

// Each player can only report themselves as ready.
void RoomSyncListener::OnEvent(const RoomEvent& event) {
  if (event.code != readyEventCode || !event.content.is_array() || event.content.size() != 2) return;
  const Json &call = event.content[0], &ready = event.content[1];
  const RoomClient::CurrentRoom* room = RoomsOfMatch()->Room();
  if (!room || !ready.is_boolean() || HasStarted()) return;
  const bool fromMaster = event.player == room->master;
  if (call == masterCall && fromMaster) NotifyMasterReady(ready.get<bool>());
  if (call == guestCall && !fromMaster) NotifyGuestReady(ready.get<bool>());
}
