#pragma once
#include "game/shared/online/RoomSession.h"

// Makes the card game's connection, and rooms for two.
class QvPhotonConnectionManager {
 public:
  static constexpr int MAX_PLAYERS = 2;
  static constexpr int MAX_PLAYER_TTL = -1;  // a disconnected player's place is kept as long as the other is there

  explicit QvPhotonConnectionManager(RoomSession& session) : session(session) {}

  // Only players of the same version can meet. Any difference shows in its first letters, which players can compare.
  static std::string Version();

  void ConnectToPhotonServer();  // unless it is connected, or on its way
  void JoinLobby();
  void JoinLobby(const std::string& lobbyName);
  void SetPlayerNickName(const std::string& name);
  // The room is in no list, and found by its name only. Returns whether the request was sent.
  bool CreatePrivateRoom(const std::string& roomName, const std::string& lobby, const Json& properties,
                         std::vector<std::string> lobbyProperties);
  static services::rooms::Create GetRoomOptions();

 private:
  RoomSession& session;
};
