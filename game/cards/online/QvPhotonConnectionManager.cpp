#include "game/cards/online/QvPhotonConnectionManager.h"

#include "game/cards/online/CloudRegion.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Settings.h"

using services::rooms::RoomClient;

// The driving game uses the same service, and its players must never meet those of the card game. Nor may players whose
// trucks differ, as after an update: each device computes the match by itself, so both could lose.
std::string QvPhotonConnectionManager::Version() {
  const TextAsset trucks = AssetManager::Available() ? AssetManager::Instance()->LoadPlayerData() : TextAsset();
  return ContentHash::Of(services::Settings::Text("rooms.version", "1") + trucks.value_or("")).Text() + "-cards";
}

void QvPhotonConnectionManager::ConnectToPhotonServer() {
  if (session.client.GetState() != RoomClient::State::Offline)
    return Log("Already connected to server {}", session.client.Region());
  if (!UserData::FinishedLoading()) return;
  UserData& user = *UserData::Instance;
  const std::string& wished = user.userDataInfo.regionPref;
  const std::string region = CloudRegion::Exists(wished) ? wished : services::Settings::Text("rooms.region", "us");
  session.Connect(region, Version(), user.PhotonUserID(), user.Nickname(), user.PhotonKey());
}

void QvPhotonConnectionManager::JoinLobby() {
  if (!session.client.Ready())
    return Log("Not connected to server.Plase call ConnectToPhotonServer() before joining Lobby");
  session.client.EnterLobby();
}

void QvPhotonConnectionManager::SetPlayerNickName(const std::string& name) {
  if (!session.client.Ready()) return Log("Not connected to server: nobody hears of the new name yet");
  session.client.SetNickname(name);
}

bool QvPhotonConnectionManager::CreatePrivateRoom(const std::string& roomName, const std::string& lobby,
                                                  const Json& properties, std::vector<std::string> lobbyProperties) {
  services::rooms::Create room = GetRoomOptions();
  room.name = roomName;
  room.lobby = lobby;
  room.visible = false;
  room.lobbyProperties = std::move(lobbyProperties);
  room.properties = properties;
  return session.client.CreateRoom(room);
}

services::rooms::Create QvPhotonConnectionManager::GetRoomOptions() {
  return {.maxPlayers = MAX_PLAYERS, .playerTtl = MAX_PLAYER_TTL};
}
