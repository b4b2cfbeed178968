#pragma once
#include "game/Game.h"

class VKX_PhotonNetwork;

namespace liverace {

struct ConnectionState {
  bool ConnectAttempted = false, CarLoaded = false;
  bool AlreadyInRoom() const { return false; }
};

}  // namespace liverace

// The connection to the room in which players meet. Until it is built it answers that there is no room.
class VKX_PhotonManager : public Component {
 public:
  using ConnectionState = liverace::ConnectionState;
  static inline ConnectionState CurrentState;
  static inline std::string MyID;
  static inline std::string CloudRegion;                   // where the rooms are: "eu", "eu/*"
  static void ConnectToRegion(const std::string& region);  // leaves the one before
  Event<> onDisconnectFromRoom;
  bool IsJoiningFromLobby = false;  // the player comes from the map, not from a ride in the room

  static bool ConnectedToRoom() { return CurrentState.AlreadyInRoom() && CurrentState.CarLoaded; }
  static bool InRoom() { return CurrentState.AlreadyInRoom(); }
  static bool ConnectedAndReady() { return false; }
  void ConnectToServer(bool joinRoom, const std::string& roomId = {});
  void LeaveRoom();
  std::string GetRoomInfo() const;
  std::string GetRoomName() const;
  int GetOnlinePlayersCount() const;
  int MyPhotonViewID() const;
  std::optional<int> GetOpponentsCarId() const;
  void CleanupRace(int viewId);
  void CancelSearch();
  MEMBERS(VKX_PhotonManager, Component)
};
