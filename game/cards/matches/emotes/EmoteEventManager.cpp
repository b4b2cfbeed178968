#include "game/cards/matches/emotes/EmoteEventManager.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/online/QvPhotonManager.h"
#include "services/rooms/RoomClient.h"

using namespace services::rooms;

REGISTER(EmoteEventManager)

// Each match has its own manager, which replaces the previous one.
void EmoteEventManager::OnCreate() {
  if (Instance && Instance != this) Destroy(Instance->object);
  Instance = this;
}

void EmoteEventManager::OnEnable() {
  if (QvPhotonManager::Instance)
    Subscribe(QvPhotonManager::Instance->Rooms().eventReceived, &EmoteEventManager::OnEvent);
}

void EmoteEventManager::SendEmote(int emoteIndex, bool isPlayer, bool isMasterClient) {
  if (GameController::IsMultiplayerGame() && QvPhotonManager::Instance)
    QvPhotonManager::Instance->Rooms().SendEvent(
        {emoteEventCode, Json::array({emoteIndex, isPlayer, isMasterClient}), To::All});
  else
    OnEmote(emoteIndex, isPlayer, isMasterClient);
}

// Validates everything, since other clients may send anything. Whose emote it is depends on the sender's number and not
// on the flag in the message, because the room's master may change when a connection is lost.
void EmoteEventManager::OnEvent(const RoomEvent& event) {
  const Json& content = event.content;
  if (event.code != emoteEventCode || !content.is_array() || content.size() != 3) return;
  if (!content[0].is_number_integer() || !content[1].is_boolean() || !content[2].is_boolean()) return;
  const auto id = content[0].get<int64_t>();
  if (id < 0 || id > std::numeric_limits<int>::max()) return;
  const bool isOwnEmote = event.player == QvPhotonManager::Instance->Rooms().Number();
  const bool isFromMaster = isOwnEmote == GameController::IsMasterClient();  // one of the two players is the master
  OnEmote(int(id), content[1].get<bool>(), isFromMaster);
}
