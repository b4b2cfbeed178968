#pragma once
#include "game/shared/online/RoomSession.h"

// Connects the card game to the service, and creates rooms for two players.
class QvPhotonConnectionManager {
 public:
  static constexpr int MAX_PLAYERS = 2;
  static constexpr int MAX_PLAYER_TTL = -1;  // a disconnected player can return as long as the other one is there

  explicit QvPhotonConnectionManager(RoomSession& session) : session(session) {}

  // A hash. Only players with the same one can meet, so CustomMatchForm shows its first letters for comparison.
  static std::string Version();

  void ConnectToPhotonServer();  // does nothing if it is connected or connecting
  void JoinLobby();
  void SetPlayerNickName(const std::string& name);
  // The room isn't listed, and can only be found by its name. Returns whether the request was sent.
  bool CreatePrivateRoom(const std::string& roomName, const std::string& lobby, const Json& properties,
                         std::vector<std::string> lobbyProperties);
  static services::rooms::Create GetRoomOptions();

 private:
  RoomSession& session;
};
