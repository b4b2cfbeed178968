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
constexpr int timeToLive = 240'000;  // milliseconds, for the slot of a disconnected player and for an empty room
constexpr float updatesPerSecond = 5;
constexpr double cleanupDelay = 1;  // seconds after a player has left, in which the hosts reopen their races

std::string ConfiguredVersion() { return services::Settings::Text("rooms.version", "1"); }

std::string RandomString(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += char('A' + Random::Range(0, 26));
  return text;
}

void RaiseOnce(Event<>& event) {
  Event<> now = std::exchange(event, {});
  now();
}

// The back key cancels reconnecting.
void CancelReconnect() {
  VKX_PhotonManager::CurrentState.ReconnectingFromDisconnect = false;
  VKX_PhotonManager::Rooms().Disconnect();
  VKX_PhotonManager::FailedToConnect();
}

void ShowLoading(bool show, const std::string& message = {}) {
  if (auto* back = AndroidBackButtonHandler::IfAvailable()) {
    back->UnregisterDialog(&CancelReconnect);
    if (show) back->RegisterDialog(&CancelReconnect);
  }
  if (CanvasManager::Available()) CanvasManager::Instance()->SetActiveLoadingScreenWithMessage(show, message);
}

bool IsListed(const std::string& room) { return Contains(VKX_PhotonManager::CurrentState.AvailableRooms, room); }

void ClearMarkers() {
  if (MapController::Available()) MapController::Instance()->ClearAllMultiplayerMarkers();
}

Create NewRoom(bool byCode) {
  using Manager = VKX_PhotonManager;
  const auto slots = size_t(Manager::RoomSizeLimit());
  const std::string name = RandomString(Manager::roomNameLength);
  return {.name = name,
          .maxPlayers = int(slots),
          .playerTtl = timeToLive,
          .emptyTtl = timeToLive,
          // Only these are visible outside the room, so UpdateAvailableRooms() can't read any others.
          .lobbyProperties = {"customRoomName", Manager::ASSET_BUNDLE_VERSION_KEY, Manager::USER_ID_LIST_KEY,
                              Manager::BY_CODE_KEY},
          .properties = {{"customRoomName", name},
                         {Manager::ASSET_BUNDLE_VERSION_KEY, AssetManager::BundleVersion()},
                         {Manager::BY_CODE_KEY, byCode},
                         {Manager::USER_ID_LIST_KEY, std::vector<std::string>(slots)},
                         {Manager::USER_VIEW_LIST_KEY, std::vector<int>(slots, -1)}}};
}

// Tells the player if their opponent has left the live race.
Routine TellIfOpponentLeft(RoomPlayer opponent) {
  constexpr float timeToReturn = 10;  // seconds
  const auto isRacing = [&] {
    const VKX_CarControllerV3* car = CurrentCar();
    const auto* network = car ? car->Get<VKX_PhotonNetwork>() : nullptr;
    return network && network->IsRacingAgainst(opponent.user);
  };
  const auto hasCar = [&] {
    return std::ranges::count(VKX_PhotonManager::Rooms().Views(), opponent.number, &NetView::owner) > 0;
  };
  if (!isRacing()) co_return;
  if (hasCar()) {  // only the connection is lost
    co_await RealSeconds(timeToReturn);
    if (!isRacing() || !hasCar() || !VKX_PhotonManager::InRoom()) co_return;
    const RoomPlayer* now = VKX_PhotonManager::Rooms().Room()->Player(opponent.user);
    if (now && !now->inactive) co_return;
  }
  std::erase(opponent.nickname, '<');  // notices interpret tags
  CanvasManager::Instance()->ShowGenericText("", SayTagged("txtLiveLeft", "{0} has left the race", opponent.nickname),
                                             /*toast*/ true);
}

}  // namespace

bool liverace::ConnectionState::AlreadyInRoom() const { return VKX_PhotonManager::Rooms().Room() != nullptr; }

bool liverace::ConnectionState::PlayerCachedInRoom(const std::string& roomName) const {
  const auto found = std::find(AvailableRooms.begin(), AvailableRooms.end(), roomName);
  return found != AvailableRooms.end() && RoomContainsPlayer[found - AvailableRooms.begin()];
}

bool VKX_PhotonManager::MissionIsShared() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game && game->currentMissionData && game->currentMissionData->IsMultiplayer;
}

RoomSession& VKX_PhotonManager::Session() {
  static RoomSession session;
  return session;
}

// --- Connecting

void VKX_PhotonManager::OnCreate() {
  MyID = QvPrefs::GetString(userIdKey);
  if (!MyID.empty()) return;
  MyID = NewGuid();
  QvPrefs::SetString(userIdKey, MyID);
}

void VKX_PhotonManager::OnEnable() {
  RoomClient& rooms = Rooms();
  Subscribe(rooms.connected, &VKX_PhotonManager::OnConnectedToMaster);
  Subscribe(rooms.lobbyEntered, &VKX_PhotonManager::OnJoinedLobby);
  Subscribe(rooms.roomsListed, &VKX_PhotonManager::OnRoomListUpdate);
  Subscribe(rooms.answered, &VKX_PhotonManager::OnAnswer);
  Subscribe(rooms.joined, &VKX_PhotonManager::OnJoinedRoom);
  Subscribe(rooms.left, &VKX_PhotonManager::OnLeftRoom);
  Subscribe(rooms.playerLeft, &VKX_PhotonManager::OnPlayerLeftRoom);
  Subscribe(rooms.propertiesChanged, &VKX_PhotonManager::OnRoomPropertiesUpdate);
  Subscribe(rooms.disconnected, &VKX_PhotonManager::OnDisconnected);
}

void VKX_PhotonManager::OnDisable() { CancelPendingRaceJoin(/*showError*/ false); }

void VKX_PhotonManager::OnStart() {
  const bool attemptedBefore = std::exchange(CurrentState.ConnectAttempted, true);
  if (!attemptedBefore) return AttemptConnectToServer();
  CurrentState.RoomListReceived = false;  // the list wasn't kept up to date during a visit to the card game
  Rooms().EnterLobby();
}

void VKX_PhotonManager::OnQuit() {
  LeaveRoom();  // otherwise the player's car would stay in the city for minutes
  Rooms().Disconnect();
}

void VKX_PhotonManager::AttemptConnectToServer() {
  RoomClient& rooms = Rooms();
  rooms.streamRate = updatesPerSecond;
  if (!dynamic_cast<AssetBundlePhotonPool*>(rooms.pool.get())) rooms.pool = std::make_unique<AssetBundlePhotonPool>();
  ConnectToServer(/*joinRoom*/ false);
}

void VKX_PhotonManager::ConnectToServer(bool joinRoom, const std::string& roomId) {
  const int disabled = Remote().OnlineDisabled;
  if (disabled >= 1) return;
  CurrentState.JoinRoomRequested = joinRoom;
  CurrentState.RequestedRoomCode = roomId;
  if (PlayerInfo::Available()) Rooms().SetNickname(PlayerInfo::Instance()->Nickname());  // it may have changed
  if (ConnectedAndReady()) {
    if (!SupportsLiveRaceProtocol()) return RejectIncompatibleConnection();
    // A player who couldn't return to a room isn't in the lobby, and needs the lobby's list of rooms first.
    if (!TryJoinOrCreateRoom(/*force*/ false)) JoinLobby();
    return;
  }
  if (Rooms().GetState() != RoomClient::State::Offline) return;  // already connecting; the room is joined after that
  // If OnlineDisabled is 0, all players share one region. Below 0, the region is set in this installation's settings.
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
    if (Session().IsSlotReserved() && Session().Rejoin()) return;
    CurrentState.ReconnectingFromDisconnect = false;
    return FailedToConnect();
  }
  if (!onConnectedToMaster.Empty()) return RaiseOnce(onConnectedToMaster);
  Log("Connected to master server: {}", Rooms().Region());
  JoinLobby();
}

void VKX_PhotonManager::OnDisconnected(bool byPlayer) {
  CancelPendingRaceJoin(/*showError*/ false);
  const bool wasInRoom = CurrentState.CarLoaded || CurrentState.ReconnectingFromDisconnect;
  CurrentState.CarLoaded = CurrentState.AttemptingRoomJoin = CurrentState.RoomListReceived = false;
  localRoomCache.clear();
  Log("Disconnected: {}", byPlayer ? "the player left" : "the line is lost");
  if (!byPlayer && MissionIsShared()) {
    if (!wasInRoom) return FailedToConnect();  // there is no room to return to
    const bool lostNow = !std::exchange(CurrentState.ReconnectingFromDisconnect, true);
    Session().Reconnect(lostNow);
    ShowLoading(true, Say("Please wait, attempting to reconnect..."));
  }
  if (CurrentState.ReconnectingFromDisconnect && !Session().IsSlotReserved()) {
    CurrentState.ReconnectingFromDisconnect = false;
    FailedToConnect();
  }
}

// For a connection that was made with another version. Nothing in the game makes one at present.
void VKX_PhotonManager::RejectIncompatibleConnection() {
  CancelPendingRaceJoin(/*showError*/ false);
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
  const auto isDriving = [game] {
    using enum GameState;
    return MissionIsShared() && IsOneOf(game->gameState, {GAME_BEGIN, IN_PLAYING, GAME_PAUSE});
  };
  // Close dialogs, which would stay open above the map: the pause menu, the shop, or the offer of a rewind.
  if (isDriving()) CanvasManager::Instance()->CloseDialogs();
  const auto onConfirmed = [game] {
    ClearMarkers();
    game->ChangeState(GameState::IN_MISSION_SCREEN);
    if (game->currentMissionData) game->currentMissionData->IsMultiplayer = false;
  };
  CanvasManager::Instance()->ShowOKMessagePopup(Say("Cannot connect to server. Please try again."),
                                                {game, onConfirmed});
  if (!isDriving()) return;
  game->SendLevelCompleteEvent(GameplayManager::MissionEndState::Quit);
  game->ChangeState(GameState::GAME_END);
}

// --- Choosing a room

void VKX_PhotonManager::JoinLobby() {
  if (Rooms().GetState() == RoomClient::State::Connected && SupportsLiveRaceProtocol()) Rooms().EnterLobby();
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
  if (!InRoom() && !CurrentState.AttemptingRoomJoin) TryJoinOrCreateRoom(/*force*/ false);
}

void VKX_PhotonManager::UpdateAvailableRooms(const std::vector<RoomInfo>& rooms, ConnectionState& state,
                                             const std::string& bundleVersion) {
  state.BestRoomCode.clear();
  state.AvailableRooms.clear();
  state.RoomContainsPlayer.clear();
  int mostPlayers = -1;
  for (const RoomInfo& room : rooms) {
    const bool listed = CheckPlayerInRoom(MyID, room.properties);
    const bool full = room.players >= room.maxPlayers && !listed;
    const auto version = room.properties.find(ASSET_BUNDLE_VERSION_KEY);
    if (room.removed || room.maxPlayers == 0 || !room.open || !room.visible || full ||
        version == room.properties.end() || *version != bundleVersion)
      continue;
    state.AvailableRooms.push_back(room.name);
    state.RoomContainsPlayer.push_back(listed);
    // In a larger room, the service would drop many of the player's updates, because each one goes to so many others.
    const bool isTooLarge = room.maxPlayers > RoomSizeLimit();
    if (room.players < mostPlayers || isTooLarge || room.properties.value(BY_CODE_KEY, Json()) == true) continue;
    mostPlayers = room.players;
    state.BestRoomCode = room.name;
  }
}

bool VKX_PhotonManager::TryJoinOrCreateRoom(bool force) {
  ConnectionState& state = CurrentState;
  if (!SupportsLiveRaceProtocol() || !(state.JoinRoomRequested || force) || !state.RoomListReceived) return false;
  state.JoinRoomRequested = false;
  if (state.RequestedRoomCode == OWN_ROOM) {
    CreateRoom(/*byCode*/ true);
    return true;
  }
  const bool known = !state.RequestedRoomCode.empty() && IsListed(state.RequestedRoomCode);
  const std::string code = known ? state.RequestedRoomCode : state.BestRoomCode;
  if (code.empty())
    JoinRandomRoom();  // another player may have created one after the list was sent
  else
    JoinSpecificRoom(code);
  return true;
}

int VKX_PhotonManager::RoomSizeLimit() { return glm::clamp(Remote().OnlineRoomSize, 1, maxPlayersInRoom); }

void VKX_PhotonManager::CreateRoom(bool byCode) {
  if (SupportsLiveRaceProtocol()) Rooms().CreateRoom(NewRoom(byCode));
}

void VKX_PhotonManager::JoinSpecificRoom(const std::string& code) {
  if (SupportsLiveRaceProtocol() && IsListed(code)) {
    CurrentState.AttemptingRoomJoin = true;
    attemptedRoom = code;
    CurrentState.RejoiningSession = CurrentState.PlayerCachedInRoom(code);
    const bool requested = CurrentState.RejoiningSession ? Rooms().RejoinRoom(code) : Rooms().JoinRoom(code);
    if (requested) return;
    CurrentState.RejoiningSession = CurrentState.AttemptingRoomJoin = false;
  }
  FailedToConnect();
}

void VKX_PhotonManager::JoinRandomRoom() {
  Rooms().JoinAnyRoom({.properties = {{ASSET_BUNDLE_VERSION_KEY, AssetManager::BundleVersion()}, {BY_CODE_KEY, false}},
                       .otherwise = NewRoom(/*byCode*/ false)});
}

void VKX_PhotonManager::OnAnswer(const Answer& answer) {
  if (answer.operation == RoomRequest::SetProperties) return OnRaceClaimResponse(answer);
  // The service only answers requests for a room if it refuses them.
  if (answer.operation == RoomRequest::Join) return OnJoinRoomFailed(answer.refusal);
  if (answer.operation == RoomRequest::Create && answer.refusal == Refusal::NameTaken)
    return CreateRoom(/*byCode*/ CurrentState.RequestedRoomCode == OWN_ROOM);  // with another name
  if (answer.operation == RoomRequest::Create) return FailedToConnect();       // the service doesn't accept more rooms
  if (answer.operation != RoomRequest::JoinAny) return;
  Log("Joining to random room has failed!, Creating new room...");
  CreateRoom();
}

void VKX_PhotonManager::OnJoinRoomFailed(Refusal why) {
  ConnectionState& state = CurrentState;
  const bool wasJoining = std::exchange(state.AttemptingRoomJoin, false);
  if (!SupportsLiveRaceProtocol()) return RejectIncompatibleConnection();
  if (state.ReconnectingFromDisconnect) {
    if (Session().RejoinAgain()) return;
    state.ReconnectingFromDisconnect = false;
    return FailedToConnect();
  }
  const bool rejoined = std::exchange(state.RejoiningSession, false);
  if (why == Refusal::MustRejoin) {
    // The room's list of players was out of date: the player had cancelled, or the master had left, before it was
    // updated. So after a failed return, join any room as a new player next, and the other way round.
    state.RoomContainsPlayer.assign(state.AvailableRooms.size(), !rejoined);
  } else if (wasJoining) {
    // The room would refuse the player again, so choose among the others until the lobby reports a change in it.
    std::erase_if(localRoomCache, [&](const RoomInfo& room) { return room.name == attemptedRoom; });
    UpdateAvailableRooms(localRoomCache, state, AssetManager::BundleVersion());
  }
  if (!TryJoinOrCreateRoom(/*force*/ true)) FailedToConnect();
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
    for (const auto& [number, other] : Rooms().Room()->players)
      if (other.inactive) Run(TellIfOpponentLeft(other));  // the player may have missed it
    VKX_PhotonNetwork::isReconnect = true;
    VKX_PhotonNetwork::KeepRaceForNextCar();
    if (game) game->GameStateReconnect();
    return;
  }
  state.RejoiningSession = false;  // otherwise a later join would be mistaken for a return
  if (!MissionIsShared()) {
    Log("leaving room quickly");
    // For good, which gives up the player's slot. They aren't listed in the room, so their next attempt would be a
    // plain join, and the service refuses that to players who still have a slot.
    Rooms().LeaveRoom(/*forGood*/ true);
    return;
  }
  game->ChangeState(GameState::GAME_BEGIN);
  if (Rooms().IsMaster()) CleanupOrphanedRaces();
}

void VKX_PhotonManager::LeaveRoom() { Rooms().LeaveRoom(/*forGood*/ false); }

void VKX_PhotonManager::OnLeftRoom() {
  CancelPendingRaceJoin(/*showError*/ false);
  CurrentState.AttemptingRoomJoin = false;
  if (CurrentState.ReconnectingFromDisconnect) return;
  CurrentState.CarLoaded = false;
  Log("left room");
  ShowLoading(false);
  ClearMarkers();
  RaiseOnce(onDisconnectFromRoom);
}

void VKX_PhotonManager::OnPlayerLeftRoom(const RoomPlayer& player) {
  ReopenOffer(player.user);
  Run(TellIfOpponentLeft(player));
  if (!Rooms().IsMaster()) return;
  cleanupDue = Time::RealNow() + cleanupDelay;  // even if they keep their slot: this player may be the new master
  if (player.inactive) return;
  UnregisterPlayerFromRoom(player.user);
  mayHaveRequests = true;
}

void VKX_PhotonManager::OnRoomPropertiesUpdate(const Json& changed) {
  OnRaceClaimUpdated(changed);
  mayHaveRequests = true;
}

// CompactRoom() in DrivingHUDModernizer.cpp reads the name and the number of players from this text.
std::string VKX_PhotonManager::GetRoomInfo() const {
  const RoomClient::CurrentRoom* room = Rooms().Room();
  if (!room) return {};
  return fmt::format("Room: {} Players: {}/{} Bundle Version: {}", room->name, room->players.size(), room->maxPlayers,
                     AssetManager::BundleVersion());
}
std::string VKX_PhotonManager::GetRoomName() const { return Rooms().Room() ? Rooms().Room()->name : ""; }
int VKX_PhotonManager::GetOnlinePlayersCount() const { return Rooms().PlayersInRooms(); }
