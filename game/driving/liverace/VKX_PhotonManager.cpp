#include "game/driving/liverace/VKX_PhotonManager.h"

#include "engine/base/Crypto.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/AssetBundlePhotonPool.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"
#include "services/Settings.h"

using namespace services::rooms;

REGISTER(VKX_PhotonManager)

namespace {

constexpr const char* userIdKey = "photon-UID";
constexpr int keptMilliseconds = 240'000;  // a player's place, and an empty room
constexpr float updatesPerSecond = 5;
constexpr float orphansWait = 1;  // seconds after somebody has left

std::string ConfiguredVersion() { return services::Settings::Text("rooms.version", "1"); }

std::string RandomString(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += char('A' + Random::Range(0, 26));
  return text;
}

// Each listener hears it once.
void RaiseOnce(Event<>& event) {
  Event<> now = std::exchange(event, {});
  now();
}

// While the game looks for the way back, the back key gives up.
void GiveUpReturn() {
  VKX_PhotonManager::CurrentState.ReconnectingFromDisconnect = false;
  VKX_PhotonManager::Rooms().Disconnect();
  VKX_PhotonManager::FailedToConnect();
}

void ShowLoading(bool show, const std::string& message = {}) {
  if (auto* back = AndroidBackButtonHandler::IfAvailable()) {
    back->UnregisterDialog(&GiveUpReturn);
    if (show) back->RegisterDialog(&GiveUpReturn);
  }
  if (CanvasManager::Available()) CanvasManager::Instance()->SetActiveLoadingScreenWithMessage(show, message);
}

bool IsListed(const std::string& room) {
  return std::ranges::count(VKX_PhotonManager::CurrentState.AvailableRooms, room) > 0;
}

void ClearMarkers() {
  if (MapController::Available()) MapController::Instance()->ClearAllMultiplayerMarkers();
}

}  // namespace

bool liverace::ConnectionState::AlreadyInRoom() const { return VKX_PhotonManager::Rooms().Room() != nullptr; }

bool liverace::ConnectionState::PlayerCachedInRoom(const std::string& roomName) const {
  const auto found = std::find(AvailableRooms.begin(), AvailableRooms.end(), roomName);
  return found != AvailableRooms.end() && RoomContainsPlayer[size_t(found - AvailableRooms.begin())];
}

bool VKX_PhotonManager::MissionIsShared() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game && game->currentMissionData && game->currentMissionData->IsMultiplayer;
}

RoomSession& VKX_PhotonManager::Session() {
  static RoomSession session;
  return session;
}

// --- The way to the service

void VKX_PhotonManager::OnCreate() {
  MyID = QvPrefs::GetString(userIdKey);
  if (!MyID.empty()) return;
  MyID = NewGuid();
  QvPrefs::SetString(userIdKey, MyID);
}

void VKX_PhotonManager::OnEnable() {
  RoomClient& rooms = Rooms();
  Hear(rooms.connected, &VKX_PhotonManager::OnConnectedToMaster);
  Hear(rooms.lobbyEntered, &VKX_PhotonManager::OnJoinedLobby);
  Hear(rooms.roomsListed, &VKX_PhotonManager::OnRoomListUpdate);
  Hear(rooms.answered, &VKX_PhotonManager::OnAnswer);
  Hear(rooms.joined, &VKX_PhotonManager::OnJoinedRoom);
  Hear(rooms.left, &VKX_PhotonManager::OnLeftRoom);
  Hear(rooms.playerWent, &VKX_PhotonManager::OnPlayerLeftRoom);
  Hear(rooms.propertiesChanged, &VKX_PhotonManager::OnRoomPropertiesUpdate);
  Hear(rooms.masterChanged, &VKX_PhotonManager::CleanupOrphanedRaces);
  Hear(rooms.disconnected, &VKX_PhotonManager::OnDisconnected);
}

void VKX_PhotonManager::OnDisable() { CancelPendingRaceJoin(false); }

void VKX_PhotonManager::OnStart() {
  if (!std::exchange(CurrentState.ConnectAttempted, true)) AttemptConnectToServer();
}

void VKX_PhotonManager::OnQuit() { Rooms().Disconnect(); }

void VKX_PhotonManager::AttemptConnectToServer() {
  RoomClient& rooms = Rooms();
  rooms.streamRate = updatesPerSecond;
  if (!dynamic_cast<AssetBundlePhotonPool*>(rooms.pool.get())) rooms.pool = std::make_unique<AssetBundlePhotonPool>();
  ConnectToServer(false);
}

void VKX_PhotonManager::ConnectToServer(bool joinRoom, const std::string& roomId) {
  const int disabled = Remote().OnlineDisabled;
  if (disabled >= 1) return;
  CurrentState.JoinRoomRequested = joinRoom;
  CurrentState.RequestedRoomCode = roomId;
  if (PlayerInfo::Available()) Rooms().SetNickname(PlayerInfo::Instance()->Nickname());  // he may have changed it
  if (ConnectedAndReady()) {
    if (!SupportsLiveRaceProtocol()) return RejectIncompatibleConnection();
    if (!TryJoinOrCreateRoom(false)) JoinLobby();  // after a failed return he is in no lobby; the room follows
    return;
  }
  if (Rooms().Now() != RoomClient::State::Offline) return;  // already connecting; the room follows
  // With 0 all share one region. Below 0 it is that of this installation's settings.
  const std::string region = disabled == 0 ? "us" : services::Settings::Text("rooms.region", "us");
  if (!ConnectToRegion(region) && joinRoom) FailedToConnect();
}

bool VKX_PhotonManager::ConnectToRegion(const std::string& region) {
  const std::string name = PlayerInfo::Available() ? PlayerInfo::Instance()->Nickname() : "";
  return Session().Connect(region, GetProtocolGameVersion(ConfiguredVersion()), MyID, name);
}

bool VKX_PhotonManager::ConnectedAndReady() { return Rooms().Ready(); }

std::string VKX_PhotonManager::GetProtocolGameVersion(const std::string& configuredVersion) {
  return fmt::format("{}-live-race-v{}", configuredVersion, LIVE_RACE_PROTOCOL_VERSION);
}
bool VKX_PhotonManager::IsCompatibleGameVersion(const std::string& gameVersion, const std::string& configuredVersion) {
  return !gameVersion.empty() && gameVersion == GetProtocolGameVersion(configuredVersion);
}
bool VKX_PhotonManager::SupportsLiveRaceProtocol() {
  return IsCompatibleGameVersion(Rooms().Service().version, ConfiguredVersion());
}

void VKX_PhotonManager::OnConnectedToMaster() {
  if (!SupportsLiveRaceProtocol()) return RejectIncompatibleConnection();
  if (CurrentState.ReconnectingFromDisconnect) {
    if (Session().PlaceIsKept() && Session().Rejoin()) return;
    CurrentState.ReconnectingFromDisconnect = false;
    return FailedToConnect();
  }
  if (!onConnectedToMaster.Empty()) return RaiseOnce(onConnectedToMaster);
  Log("Connected to master server: {}", Rooms().Region());
  JoinLobby();
}

void VKX_PhotonManager::OnDisconnected(bool asked) {
  CancelPendingRaceJoin(false);
  const bool hadPlace = CurrentState.CarLoaded || CurrentState.ReconnectingFromDisconnect;
  CurrentState.CarLoaded = CurrentState.AttemptingRoomJoin = CurrentState.RoomListReceived = false;
  localRoomCache.clear();
  Log("Disconnected: {}", asked ? "the player left" : "the line is lost");
  if (!asked && MissionIsShared()) {
    if (!hadPlace) return FailedToConnect();  // there is nothing that he could come back to
    Session().ConnectAnew(!std::exchange(CurrentState.ReconnectingFromDisconnect, true));
    ShowLoading(true, Say("Please wait, attempting to reconnect..."));
  }
  if (CurrentState.ReconnectingFromDisconnect && !Session().PlaceIsKept()) {
    CurrentState.ReconnectingFromDisconnect = false;
    FailedToConnect();
  }
}

// Another part of the game has connected with a version of its own.
void VKX_PhotonManager::RejectIncompatibleConnection() {
  CancelPendingRaceJoin(false);
  const bool attempted = CurrentState.ConnectAttempted;
  CurrentState = {};
  CurrentState.ConnectAttempted = attempted;
  localRoomCache.clear();
  Rooms().Disconnect();
  FailedToConnect();
}

void VKX_PhotonManager::FailedToConnect() {
  ShowLoading(false);
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game || !CanvasManager::Available()) return;
  const auto drives = [game] {
    return MissionIsShared() && IsOneOf(game->gameState, {GameState::IN_PLAYING, GameState::GAME_PAUSE});
  };
  // They would stay open above the map: pause menu, shop, and what sells a rewind.
  if (drives()) CanvasManager::Instance()->CloseDialogs();
  CanvasManager::Instance()->ShowOKMessagePopup(Say("Cannot connect to server. Please try again."),
                                                {game, [game] {
                                                   ClearMarkers();
                                                   game->ChangeState(GameState::IN_MISSION_SCREEN);
                                                   if (game->currentMissionData)
                                                     game->currentMissionData->IsMultiplayer = false;
                                                 }});
  if (!drives()) return;
  game->SendLevelCompleteEvent(GameplayManager::MissionEndState::Quit);
  game->ChangeState(GameState::GAME_END);
}

// --- Choosing a room

void VKX_PhotonManager::JoinLobby() {
  if (Rooms().Now() == RoomClient::State::Connected && SupportsLiveRaceProtocol()) Rooms().EnterLobby();
}

void VKX_PhotonManager::OnJoinedLobby() {
  localRoomCache.clear();
  CurrentState.RoomListReceived = false;
}

void VKX_PhotonManager::OnRoomListUpdate(const RoomList& list) {
  if (!SupportsLiveRaceProtocol()) return;
  CurrentState.RoomListReceived = true;
  for (const RoomInfo& room : list.rooms) {
    std::erase_if(localRoomCache, [&](const RoomInfo& known) { return known.name == room.name; });
    if (!room.removed && room.maxPlayers > 0) localRoomCache.push_back(room);
  }
  UpdateAvailableRooms(localRoomCache, CurrentState, AssetManager::BundleVersion());
  if (!InRoom() && !CurrentState.AttemptingRoomJoin && CurrentState.JoinRoomRequested) TryJoinOrCreateRoom(false);
}

void VKX_PhotonManager::UpdateAvailableRooms(const std::vector<RoomInfo>& rooms, ConnectionState& state,
                                             const std::string& bundleVersion) {
  state.BestRoomCode.clear();
  state.AvailableRooms.clear();
  state.RoomContainsPlayer.clear();
  int best = -1;
  for (const RoomInfo& room : rooms) {
    const bool listed = CheckPlayerInRoom(MyID, room.properties);
    const bool full = room.players >= room.maxPlayers && !listed;
    const auto version = room.properties.find(ASSET_BUNDLE_VERSION_KEY);
    if (room.removed || room.maxPlayers == 0 || !room.open || !room.visible || full ||
        version == room.properties.end() || *version != bundleVersion)
      continue;
    state.AvailableRooms.push_back(room.name);
    state.RoomContainsPlayer.push_back(listed);
    if (room.players < best) continue;
    best = room.players;
    state.BestRoomCode = room.name;
  }
}

bool VKX_PhotonManager::TryJoinOrCreateRoom(bool force) {
  ConnectionState& state = CurrentState;
  if (!SupportsLiveRaceProtocol() || !(state.JoinRoomRequested || force) || !state.RoomListReceived) return false;
  state.JoinRoomRequested = false;
  if (state.RequestedRoomCode == OWN_ROOM) {
    CreateRoom();
    return true;
  }
  const bool known = !state.RequestedRoomCode.empty() && IsListed(state.RequestedRoomCode);
  const std::string code = known ? state.RequestedRoomCode : state.BestRoomCode;
  if (code.empty())
    CreateRoom();
  else
    JoinSpecificRoom(code);
  return true;
}

int VKX_PhotonManager::RoomSizeLimit() { return glm::clamp(Remote().OnlineRoomSize, 1, mostPlayers); }

void VKX_PhotonManager::CreateRoom() {
  if (!SupportsLiveRaceProtocol()) return;
  const auto slots = size_t(RoomSizeLimit());
  const std::string name = RandomString(roomNameLength);
  Rooms().CreateRoom({.name = name,
                      .maxPlayers = int(slots),
                      .playerTtl = keptMilliseconds,
                      .emptyTtl = keptMilliseconds,
                      // All that UpdateAvailableRooms() can read: others are only told inside the room.
                      .lobbyProperties = {"customRoomName", ASSET_BUNDLE_VERSION_KEY, USER_ID_LIST_KEY},
                      .properties = {{"customRoomName", name},
                                     {ASSET_BUNDLE_VERSION_KEY, AssetManager::BundleVersion()},
                                     {USER_ID_LIST_KEY, std::vector<std::string>(slots)},
                                     {USER_VIEW_LIST_KEY, std::vector<int>(slots, -1)}}});
}

void VKX_PhotonManager::JoinSpecificRoom(const std::string& code) {
  if (SupportsLiveRaceProtocol() && IsListed(code)) {
    CurrentState.AttemptingRoomJoin = true;
    CurrentState.RejoiningSession = CurrentState.PlayerCachedInRoom(code);
    if (CurrentState.RejoiningSession ? Rooms().RejoinRoom(code) : Rooms().JoinRoom(code)) return;
    CurrentState.RejoiningSession = CurrentState.AttemptingRoomJoin = false;
  }
  FailedToConnect();
}

void VKX_PhotonManager::JoinRandomRoom() {
  Rooms().JoinAnyRoom({.properties = {{ASSET_BUNDLE_VERSION_KEY, AssetManager::BundleVersion()}}});
}

void VKX_PhotonManager::OnAnswer(const Answer& answer) {
  if (answer.operation == RoomRequest::SetProperties) return OnRaceClaimResponse(answer);
  if (answer.operation == RoomRequest::Join) return OnJoinRoomFailed(answer.refusal);
  if (answer.operation == RoomRequest::Create) return FailedToConnect();  // the service takes no further one
  if (answer.operation != RoomRequest::JoinAny) return;
  Log("Joining to random room has failed!, Creating new room...");
  CreateRoom();
}

void VKX_PhotonManager::OnJoinRoomFailed(Refusal why) {
  ConnectionState& state = CurrentState;
  state.AttemptingRoomJoin = false;
  if (!SupportsLiveRaceProtocol()) return RejectIncompatibleConnection();
  if (state.ReconnectingFromDisconnect) {
    if (Session().RejoinAgain()) return;
    state.ReconnectingFromDisconnect = false;
    return FailedToConnect();
  }
  const bool rejoined = std::exchange(state.RejoiningSession, false);
  if (rejoined && IsListed(state.BestRoomCode) && Rooms().JoinRoom(state.BestRoomCode)) return;
  // The room keeps a place for him though it does not list him: he cancelled, or its master was gone, before it could.
  // So the next try, whichever room it takes, asks for his place.
  if (why == Refusal::MustRejoin && !rejoined) state.RoomContainsPlayer.assign(state.AvailableRooms.size(), true);
  if (!TryJoinOrCreateRoom(true)) FailedToConnect();
}

// --- In the room

void VKX_PhotonManager::OnJoinedRoom() {
  if (!SupportsLiveRaceProtocol()) return RejectIncompatibleConnection();
  ConnectionState& state = CurrentState;
  state.AttemptingRoomJoin = false;
  Session().RememberRoom();
  Log("Joined room {}", GetRoomInfo());
  PurgeRegistry();
  state.RequestedRoomCode.clear();
  state.JoinRoomRequested = false;
  GameplayManager* game = GameplayManager::IfAvailable();
  if (std::exchange(state.ReconnectingFromDisconnect, false)) {
    Log("Successfully reconnected.");
    ShowLoading(false);
    VKX_PhotonNetwork::isReconnect = true;
    VKX_PhotonNetwork::KeepRace();
    if (game) game->GameStateReconnect();
    return;
  }
  // A later plain join must not be taken for a return.
  const bool again = std::exchange(state.RejoiningSession, false);
  if (!MissionIsShared()) {
    Log("leaving room quickly");
    Rooms().LeaveRoom(true);  // he was never listed there: with his place kept, no later join would let him in
    return;
  }
  again ? game->GameStateGameRejoin() : game->GameStateGameBegin();
  if (Rooms().IsMaster()) CleanupOrphanedRaces();
}

void VKX_PhotonManager::LeaveRoom() { Rooms().LeaveRoom(false); }

void VKX_PhotonManager::OnLeftRoom() {
  CancelPendingRaceJoin(false);
  CurrentState.AttemptingRoomJoin = false;
  if (CurrentState.ReconnectingFromDisconnect) return;
  CurrentState.CarLoaded = false;
  Log("left room");
  ShowLoading(false);
  ClearMarkers();
  RaiseOnce(onDisconnectFromRoom);
}

void VKX_PhotonManager::OnPlayerLeftRoom(const RoomPlayer& player) {
  OfferAgain(player);
  if (!Rooms().IsMaster() || player.inactive) return;
  UnregisterPlayerFromRoom(player.user);
  Run([this]() -> Routine {
    co_await Seconds(orphansWait);
    CleanupOrphanedRaces();
  });
}

void VKX_PhotonManager::OnRoomPropertiesUpdate(const Json& changed) {
  OnRaceClaimUpdated(changed);
  if (Rooms().IsMaster()) FinalizePlayersInRoom(changed);
}

// The driving display finds name and number in it: CompactRoom() in DrivingHUDModernizer.cpp.
std::string VKX_PhotonManager::GetRoomInfo() const {
  const RoomClient::CurrentRoom* room = Rooms().Room();
  if (!room) return {};
  return fmt::format("Room: {} Players: {}/{} Bundle Version: {}", room->name, room->players.size(), room->maxPlayers,
                     AssetManager::BundleVersion());
}
std::string VKX_PhotonManager::GetRoomName() const { return Rooms().Room() ? Rooms().Room()->name : ""; }
int VKX_PhotonManager::GetOnlinePlayersCount() const { return Rooms().PlayersInRooms(); }
