// Options that let two testers meet in the same online room.
#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/tester/SROptions.h"

namespace {

VKX_PhotonManager* RoomManager() {
  return GameplayManager::Available() ? GameplayManager::Instance()->photonManager.Get() : nullptr;
}
const services::rooms::RoomClient::CurrentRoom* RoomNow() { return VKX_PhotonManager::Rooms().Room(); }

std::string RoomLines() {
  const auto* room = RoomNow();
  if (!room) return "";
  std::string text = Format(">>> YOUR ROOM CODE: {0} <<<\nPlayers: {1}/{2}\nIs Master Client: {3}\n", room->name,
                            room->players.size(), room->maxPlayers, VKX_PhotonManager::Rooms().IsMaster());
  if (!room->players.empty()) text += "Players in room:\n";
  for (const auto& [number, player] : room->players)
    text += fmt::format("  - {}{}\n", player.nickname, number == room->master ? " (Master)" : "");
  return text;
}

}  // namespace

class RoomOptions : public OptionGroup {
 public:
  std::string TargetRoomCode() const { return _targetRoomCode; }
  void SetTargetRoomCode(const std::string& value) {
    _targetRoomCode = UpperCase(std::string(Trimmed(value).substr(0, VKX_PhotonManager::roomNameLength)));
    Log("[SRDebug] Target room code set to: '{}'", _targetRoomCode);
  }

  void ShowMultiplayerStatus() {
    const auto& client = VKX_PhotonManager::Rooms();
    const std::vector<std::string>& rooms = VKX_PhotonManager::CurrentState.AvailableRooms;
    std::string text =
        Format("=== MULTIPLAYER STATUS ===\nConnected: {0}\nIn Room: {1}\n", client.Ready(), RoomNow() != nullptr) +
        RoomLines();
    if (client.Ready())
      text += Format("In Lobby: {0}\nRegion: {1}\n", client.GetState() == services::rooms::RoomClient::State::Lobby,
                     client.Region());
    text += fmt::format("\nAvailable Rooms ({}):\n", rooms.size());
    if (rooms.empty()) text += "  (none found)\n";
    for (const std::string& room : rooms) text += fmt::format("  - {}\n", room);
    Log("{}\nTarget Room Code: '{}'", text, _targetRoomCode);
  }

  void SwitchToRoom() {
    const std::string& code = _targetRoomCode;
    auto& state = VKX_PhotonManager::CurrentState;
    VKX_PhotonManager* manager = RoomManager();
    if (code.empty()) return LogWarning("[SRDebug] TargetRoomCode is empty! Set it first (e.g., 'ABCD').");
    if (!manager) return LogError("[SRDebug] PhotonManager not available. Are you in Free Roam?");
    if (!VKX_PhotonManager::ConnectedAndReady())
      return LogError("[SRDebug] Not connected to the rooms. Enter Free Roam first.");
    if (!Contains(state.AvailableRooms, code)) {
      LogWarning("[SRDebug] Room '{}' not found in available rooms!", code);
      LogWarning("[SRDebug] Available rooms: {}", fmt::join(state.AvailableRooms, ", "));
      return LogWarning("[SRDebug] Make sure the other tester is already in Free Roam and shared their room code.");
    }
    if (!RoomNow()) {
      Log("[SRDebug] Joining room '{}'...", code);
      return manager->ConnectToServer(/*joinRoom*/ true, code);
    }
    if (RoomNow()->name == code) return Log("[SRDebug] Already in room '{}'!", code);
    Log("[SRDebug] Leaving room '{}' to join '{}'...", RoomNow()->name, code);
    state.RequestedRoomCode = code;
    state.JoinRoomRequested = true;
    manager->onDisconnectFromRoom.Add(this, &RoomOptions::OnLeftRoomJoinTarget);  // removed after the first call
    VKX_PhotonManager::Rooms().LeaveRoom(/*forGood*/ false);
  }

  void LeaveRoom() {
    if (!RoomNow()) return Log("[SRDebug] Not in a room.");
    Log("[SRDebug] Leaving room: {}", RoomNow()->name);
    VKX_PhotonManager::Rooms().LeaveRoom(/*forGood*/ false);
  }

  void JoinTargetRoom() {
    if (_targetRoomCode.empty()) return LogWarning("[SRDebug] TargetRoomCode is empty! Set it first.");
    VKX_PhotonManager* manager = RoomManager();
    if (!manager) return LogError("[SRDebug] PhotonManager not available.");
    if (RoomNow()) return LogWarning("[SRDebug] Already in a room. Use SwitchToRoom instead.");
    Log("[SRDebug] Connecting to room '{}'...", _targetRoomCode);
    manager->ConnectToServer(/*joinRoom*/ true, _targetRoomCode);
  }

  MEMBERS(RoomOptions, OptionGroup, TargetRoomCode, ShowMultiplayerStatus, SwitchToRoom, LeaveRoom, JoinTargetRoom)

 private:
  void OnLeftRoomJoinTarget() {
    Log("[SRDebug] Left room, now connecting to '{}'...", _targetRoomCode);
    VKX_PhotonManager* manager = RoomManager();
    if (manager && !_targetRoomCode.empty()) manager->ConnectToServer(/*joinRoom*/ true, _targetRoomCode);
  }

  std::string _targetRoomCode;
};
REGISTER(RoomOptions)

namespace {

constexpr const char* rooms = "Multiplayer Testing";

static_assert(VKX_PhotonManager::roomNameLength == 4, "the text of TargetRoomCode names this number");
const OptionsOf<RoomOptions> roomOptions({
    {"TargetRoomCode", rooms,
     "Room code to join (4 uppercase letters, e.g., ABCD). Get code from other tester's ShowMultiplayerStatus."},
    {"ShowMultiplayerStatus", rooms, "Show current room code, players, and available rooms to join"},
    {"SwitchToRoom", rooms, "Switch to room in TargetRoomCode. Will leave current room and auto-join target."},
    {"LeaveRoom", rooms, "Leave current room (won't auto-rejoin)"},
    {"JoinTargetRoom", rooms, "Directly join TargetRoomCode using proper connection flow"},
});

}  // namespace
