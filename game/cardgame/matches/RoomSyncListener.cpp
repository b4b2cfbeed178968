/*
 * Each body hands its name to NotBuilt; the ready flags stay as they are and neither callback is
 * called.
 */
#include "game/cardgame/matches/RoomSyncListener.h"

REGISTER(RoomSyncListener)

Routine RoomSyncListener::SyncRoomInformation(Action<>, Action<>) {
  NotBuilt("RoomSyncListener::SyncRoomInformation");
  // This co_return is what makes the function a coroutine, so that the Routine comes from its
  // promise.
  co_return;
}
void RoomSyncListener::Cleanup() { NotBuilt("RoomSyncListener::Cleanup"); }
void RoomSyncListener::OnCreate() { NotBuilt("RoomSyncListener::OnCreate"); }
