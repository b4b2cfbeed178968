#include "game/cards/online/QvPhotonManager.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/menus/StandardUIController.h"  // up: starts matches, and asks which page is open
#include "game/cards/online/QvChatClient.h"
#include "game/cards/online/QvPhotonConnectionManager.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"

using namespace services::rooms;

REGISTER(QvPhotonManager)

namespace {

constexpr double reconnectInterval = 3;    // seconds between two attempts to connect
constexpr int64_t maxTimeAway = 60'000;    // milliseconds after which a running match is given up
constexpr double friendsInterval = 15;     // seconds between two updates of the friends
constexpr double friendsPageInterval = 2;  // the same while the friends page is open
static_assert(2 * friendsInterval <= QvChatClient::onlineTimeout,
              "a player who is there must not count as offline now and then");

bool TextIs(const Json& properties, const char* key, std::string_view text) {
  const auto found = properties.find(key);
  return found != properties.end() && found->is_string() && found->get_ref<const std::string&>() == text;
}

const RoomClient::CurrentRoom* RoomNow() {
  return QvPhotonManager::Instance ? QvPhotonManager::Instance->Rooms().Room() : nullptr;
}

}  // namespace

QvPhotonManager::QvPhotonManager()
    : session(std::make_unique<RoomSession>("-cards")),
      connection(std::make_unique<QvPhotonConnectionManager>(*session)) {}
QvPhotonManager::~QvPhotonManager() = default;

RoomClient& QvPhotonManager::Rooms() { return session->client; }

// --- The connection

void QvPhotonManager::OnCreate() {
  if (Instance && Instance != this) {
    LogWarning("There can be only one QvPhotonManager in the scene!");
    return Destroy(object);
  }
  Instance = this;
  Scene::loaded.Add(this, &QvPhotonManager::OnSceneLoaded);
}

void QvPhotonManager::OnEnable() {
  Subscribe(Rooms().connected, &QvPhotonManager::OnConnectedToMaster);
  Subscribe(Rooms().lobbyEntered, &QvPhotonManager::InvokeAllPhotonReadyCallbacks);
  Subscribe(Rooms().joined, &QvPhotonManager::OnJoinedRoom);
  Subscribe(Rooms().playerJoined, &QvPhotonManager::OnPlayerEnteredRoom);
  Subscribe(Rooms().answered, &QvPhotonManager::OnAnswer);
  Subscribe(Rooms().disconnected, &QvPhotonManager::OnDisconnected);
  Subscribe(UserData::OnNameChange, &QvPhotonManager::SetNickName);
}

void QvPhotonManager::ResetPhotonToJoinedStatus() {
  photonReadyCallbacks.Clear();
  LeaveRoom();
  Rooms().ClearPlayerProperties();
  connection->ConnectToPhotonServer();
  SocialService::Connect();
  initialized = true;
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus) menus->OnPageChanged.Add(this, &QvPhotonManager::OnPageChanged);
  ToastInMenu(std::exchange(menuMessage, {}));
  if (!friends) return;
  friends->ChatClient->UpdateOnlineFriends();
  // They may have sent an invite while the menu was closed.
  for (const PublicProfile& one : friends->LatestPolledFriendsPublicProfiles)
    QvPhotonFriends::OnPossibleInvite(one.PhotonUserId);
}

void QvPhotonManager::Disconnect() {
  initialized = false;
  match.reset();
  photonReadyCallbacks.Clear();
  Rooms().Disconnect();
  SocialService::Disconnect();
}

void QvPhotonManager::OnSceneLoaded(Scene* scene) {
  if (initialized && scene == Scene::Active() && !ProjectControl::IsOwnScene(scene)) Disconnect();
}

void QvPhotonManager::OnDestroy() { Rooms().Disconnect(); }

void QvPhotonManager::OnPause(bool paused) {
  // Leaves the search for a random match, so that nobody is matched with a player who isn't there.
  if (paused && !match && GetCustomMatchStatus() == CustomMatchStatus::NotCustomMatch) LeaveRoom();
  if (!paused && initialized && !Rooms().Ready()) connection->ConnectToPhotonServer();
}

void QvPhotonManager::OnUpdate() {
  if (!initialized) return;
  InvokeAllPhotonReadyCallbacks();
  KeepConnected();
  PhotonFriendsUpdateLoop();
}

// Not saved at once, since each new connection reports the region again.
void QvPhotonManager::RememberRegion() {
  if (!UserData::FinishedLoading()) return;
  std::string& known = UserData::Instance->userDataInfo.lastConnectedRegion;
  if (known == Rooms().Region()) return;
  known = Rooms().Region();
  Log("Set lastConnectedRegion to {}", known);
}

// Keeps trying, since the service may start later than the game. OnDisconnected() reconnects to a started match.
void QvPhotonManager::KeepConnected() {
  if (Time::RealNow() < nextConnect) return;
  nextConnect = Time::RealNow() + reconnectInterval;
  SocialService::Connect();
  if (Rooms().GetState() == RoomClient::State::Offline && !IsReturning()) connection->ConnectToPhotonServer();
}

// --- Friends

void QvPhotonManager::PhotonFriendsUpdateLoop() {
  if (!UserData::FinishedLoading() || !SocialService::IsAvailable()) return;
  if (!friends) friends = std::make_unique<QvPhotonFriends>();
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const bool onFriendsPage = menus && menus->CurrentPage() == StandardMenuPage::Social;
  if (Time::now - friends->LastFriendLoopTime > (onFriendsPage ? friendsPageInterval : friendsInterval)) {
    friends->LastFriendLoopTime = Time::now;
    friends->PublishProfile();
    friends->ResolveFriendRequestsAndUpdateDisplay();
  }
  if (Time::now - friends->LastOnlineFriendCheckTime > friendsInterval) {
    friends->ChatClient->UpdateOnlineFriends();
    friends->ChatClient->UpdateOnlineTime();
    friends->LastOnlineFriendCheckTime = Time::now;
  }
}

void QvPhotonManager::OnPageChanged(StandardMenuPage page) {
  if (page == StandardMenuPage::Social && friends) friends->ChatClient->UpdateOnlineFriends();
}

// --- Changes of the connection

void QvPhotonManager::OnConnectedToMaster() {
  Log("Connected to master server");
  RememberRegion();  // before the waiting callbacks run, which may need it
  if (IsReturning() && session->Rejoin()) return;
  connection->JoinLobby();
}

void QvPhotonManager::OnDisconnected(bool requested) {
  nextConnect = Time::RealNow() + reconnectInterval;
  if (requested || !match) return;
  const bool lostNow = !match->connectionLost;
  match->connectionLost = true;
  if (lostNow || session->MillisecondsAway() < maxTimeAway) return session->Reconnect(lostNow);
  match.reset();
}

void QvPhotonManager::SetNickName(const std::string&) {
  if (UserData::Instance) connection->SetPlayerNickName(UserData::Instance->Nickname());
}

// Connects to the new region in the next frame. If the game is offline, KeepConnected() does that. A connection that is
// just being established still leads to the old region.
void QvPhotonManager::ChangeRegion(const std::string& region) {
  UserData::Instance->userDataInfo.regionPref = region;
  UserData::Instance->SaveUserData(true);
  if (!Rooms().Ready()) return;
  Rooms().Disconnect();
  Run([this]() -> Routine {
    constexpr float timeout = 10;  // seconds
    co_await Until([this] { return Rooms().GetState() == RoomClient::State::Offline; }, timeout);
    connection->ConnectToPhotonServer();
  });
}

// --- Callbacks that wait for the connection

bool QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom() {
  if (!Instance) return true;
  const RoomClient::State now = Instance->Rooms().GetState();
  return now != RoomClient::State::Connected && now != RoomClient::State::Lobby;
}

// Callbacks that are added while these run are called the next time.
void QvPhotonManager::InvokeAllPhotonReadyCallbacks() {
  if (photonReadyCallbacks.Empty() || PhotonNetworkClientStateNotReadyToCreateRoom()) return;
  std::exchange(photonReadyCallbacks, {}).Raise();
}

// --- Random matches

// The other player's device reads these by name, in OpponentSetup.cpp, MenuMatchmaking.cpp and LineUps.cpp. It may run
// another version of the game.
void QvPhotonManager::SetPlayerCustomProperties() {
  Json table = LineUps::Instance ? LineUps::Instance->CreateUserPhotonLoadoutHash() : Json::object();
  if (const UserData* user = UserData::Instance.Get(); user && UserData::FinishedLoading()) {
    table["trophies"] = user->TotalTrophies();
    table["Avatar"] = user->CurrentAvatar();
    table["isVip"] = user->IsBattlePassUnlocked();
    if (ProjectControl::Photon_SendExpLevel()) table["ExpLevel"] = ProjectControl::GetPlayerDefenceLevel();
    if (ProjectControl::Photon_SendCritMul()) table["CritMul"] = ProjectControl::GetPlayerCritMultiplier();
    if (!table.contains("Arena")) table["Arena"] = user->Arena();
  }
  Rooms().SetPlayerProperties(table);
}

// The same request creates a room if it finds none, so that two players who search at the same time meet.
void QvPhotonManager::JoinRandomRoom(const std::string& filter) {
  const GameController* game = GameController::Instance.Get();
  Create room = QvPhotonConnectionManager::GetRoomOptions();
  room.lobby = CustomGameLobbyName;
  room.lobbyProperties = {TrophyKey, ArenaKey};
  room.properties = {{TrophyKey, UserData::Instance->TotalTrophies()},
                     {ArenaKey, std::to_string(game && game->currentArena ? game->currentArena->id : 0)}};
  Rooms().JoinAnyRoom({.lobby = CustomGameLobbyName, .filter = filter, .otherwise = room});
}

void QvPhotonManager::JoinRandomCoopRoom() {
  Create room = QvPhotonConnectionManager::GetRoomOptions();
  room.lobbyProperties = {CoopKey, ArenaKey};
  room.properties = {{CoopKey, "true"}, {ArenaKey, "random"}};
  Rooms().JoinAnyRoom({.properties = room.properties, .otherwise = room});
}

void QvPhotonManager::OnAnswer(const Answer& answer) {
  if (answer.refusal == Refusal::None || answer.operation == RoomRequest::SetProperties) return;
  Log("[QvPhotonManager] no room: {} for {}", NameOf(answer.refusal), NameOf(answer.operation));
  // Somebody else has taken the player's id in this region, so return to the usual one.
  const bool isTaken = answer.refusal == Refusal::AnotherKey && UserData::FinishedLoading();
  if (isTaken && !UserData::Instance->userDataInfo.regionPref.empty()) ChangeRegion({});
  if (IsReturning() && !session->RejoinAgain()) match.reset();  // that was the last attempt
}

// --- In a room

const RoomPlayer* QvPhotonManager::OtherPlayer() {
  const RoomClient::CurrentRoom* room = RoomNow();
  if (!room) return nullptr;
  for (const auto& [number, player] : room->players)
    if (number != Instance->Rooms().Number() && !player.inactive) return &player;
  return nullptr;
}

const RoomPlayer* QvPhotonManager::ThisPlayer() {
  const RoomClient::CurrentRoom* room = RoomNow();
  return room ? Lookup(room->players, Instance->Rooms().Number()) : nullptr;
}

void QvPhotonManager::LeaveRoom() {
  if (!Instance) return;
  Instance->match.reset();
  Instance->Rooms().LeaveRoom(/*forGood*/ true);
}

void QvPhotonManager::OnJoinedRoom() {
  Log("We've joined a room");
  session->RememberRoom();
  if (!IsReturning()) return CheckStartGame();
  match->connectionLost = false;  // the match continues
}

void QvPhotonManager::OnPlayerEnteredRoom(const RoomPlayer& player) {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->StopSearchClock();
  Log("A player entered the room: number {}", player.number);
  CheckStartGame();
}

void QvPhotonManager::CheckStartGame() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  const RoomClient::CurrentRoom* room = Rooms().Room();
  if (!menus || !OtherPlayer()) return;
  if (match && match->room == room->name) return;  // it has already been started
  match = StartedMatch{room->name};
  // Lets nobody else in. Otherwise players who search later would meet somebody who is still reading the result.
  if (Rooms().IsMaster()) Rooms().SetProperties({{onlyForKey, Json::array()}});
  const bool isCoop = TextIs(room->properties, CoopKey, "true");
  constexpr int noEvent = -1;
  menus->StartMatchmaking(isCoop ? MatchType::MultiplayerCoop : MatchType::Multiplayer, noEvent);
}

QvPhotonManager::CustomMatchStatus QvPhotonManager::GetCustomMatchStatus() {
  const RoomClient::CurrentRoom* room = RoomNow();
  if (!room || !room->properties.contains(CustomRoomNameKey)) return CustomMatchStatus::NotCustomMatch;
  const auto byFriend = room->properties.find(IsFriendMatchKey);
  const bool viaFriend = TextIs(room->properties, ArenaKey, CustomMatchArenaKey) &&
                         byFriend != room->properties.end() && *byFriend == true;
  return viaFriend ? CustomMatchStatus::CustomMatchViaFriend : CustomMatchStatus::CustomMatchViaCode;
}
