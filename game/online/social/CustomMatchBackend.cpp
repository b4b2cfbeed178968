#include "game/online/social/CustomMatchBackend.h"

#include "game/cardgame/matches/GameController.h"
#include "game/cardgame/menus/StandardUIController.h"
#include "game/core/text/LocalizationManager.h"
#include "game/online/social/QvPhotonConnectionManager.h"
#include "game/online/social/QvPhotonManager.h"

using namespace services::rooms;

REGISTER(CustomMatchBackend)

namespace {

constexpr int codeLength = 4;
constexpr int mostCodes = 5;        // that may be taken already
constexpr float looksAgain = 0.5f;  // seconds: the room may have been made just now

bool IsOffline() {
  return !QvPhotonManager::Instance || QvPhotonManager::Instance->Rooms().Now() == RoomClient::State::Offline;
}
bool IsReady() { return !QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom(); }

std::string CoopText(MatchType type) { return type == MatchType::MultiplayerCoop ? "true" : "false"; }

}  // namespace

// It hears these also while its object is hidden.
void CustomMatchBackend::OnCreate() {
  if (!QvPhotonManager::Instance) return;
  RoomClient& rooms = QvPhotonManager::Instance->Rooms();
  rooms.lobbyEntered.Add(this, &CustomMatchBackend::RefreshCustomRoomList);
  rooms.roomsListed.Add(this, &CustomMatchBackend::OnRoomListUpdate);
  rooms.joined.Add(this, &CustomMatchBackend::OnJoined);
  rooms.answered.Add(this, &CustomMatchBackend::OnAnswer);
  rooms.playerCame.Add(this, &CustomMatchBackend::OnSomebodyCame);
  rooms.left.Add(this, &CustomMatchBackend::OnLeft);
  rooms.disconnected.Add(this, &CustomMatchBackend::OnDisconnected);
}

void CustomMatchBackend::Init(MatchType matchType) {
  _matchType = matchType;
  _cachedRoomList.clear();
}

// --- The lobby

void CustomMatchBackend::JoinLobby(const std::string& lobbyName) {
  if (!QvPhotonManager::Instance) return;
  QvPhotonConnectionManager& connection = QvPhotonManager::Instance->PhotonConnectionManager();
  lobby = lobbyName;
  if (IsOffline()) connection.ConnectToPhotonServer();
  if (!IsReady()) return QvPhotonManager::Instance->WhenReady({this, [this, lobbyName] { JoinLobby(lobbyName); }});
  lobbyName.empty() ? connection.JoinLobby() : connection.JoinLobby(lobbyName);
}

void CustomMatchBackend::RefreshCustomRoomList() {
  if (!IsReady()) return QvPhotonManager::Instance->WhenReady({this, &CustomMatchBackend::RefreshCustomRoomList});
  QvPhotonManager::Instance->Rooms().FindRooms(lobby, "1=1");
}

void CustomMatchBackend::OnRoomListUpdate(const RoomList& list) {
  if (!list.whole || list.lobby != lobby) return;
  _cachedRoomList = list.rooms;
  if (wish != Wish::Join || triesLeft != 0) return;
  const Action<> success = joined;
  JoinRoom(wishedRoom, success, failed, ofFriends, true);
}

const RoomInfo* CustomMatchBackend::Find(const std::string& roomName) const {
  const std::string coop = CoopText(_matchType);
  for (const RoomInfo& room : _cachedRoomList)
    if (room.properties.value(QvPhotonManager::CustomRoomNameKey, Json()) == roomName &&
        room.properties.value(QvPhotonManager::CoopKey, Json()) == coop)
      return &room;
  return nullptr;
}

// --- A room for a friend

Json CustomMatchBackend::CreateCustomRoomProperties(const std::string& roomName, bool isFriendMatch) const {
  return {{QvPhotonManager::CustomRoomNameKey, roomName},
          {QvPhotonManager::IsFriendMatchKey, isFriendMatch},
          {QvPhotonManager::ArenaKey, CustomMatchArenaKey},
          {QvPhotonManager::CoopKey, CoopText(_matchType)}};
}

std::vector<std::string> CustomMatchBackend::GetLobbyProperties() {
  return {QvPhotonManager::CustomRoomNameKey, QvPhotonManager::ArenaKey, QvPhotonManager::CoopKey};
}

std::string CustomMatchBackend::RandomString(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += char('A' + Random::Range(0, 26));
  return text;
}

// Such a match costs and pays nothing.
void CustomMatchBackend::PrepareMatch() const {
  GameController* game = GameController::Instance.Get();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus) ShowPart(menus->arenaSelect, false);
  if (!game) return;
  game->SetUserRoster();
  game->currentArena = ArenaInfo();
}

void CustomMatchBackend::SetupCustomMatch() {
  PrepareMatch();
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->StartFindingOpponent(_matchType, true, -1);
}

void CustomMatchBackend::CreatePhotonRoom(Action<CustomMatchError> failure, Action<const std::string&> success,
                                          bool isFriendMatch) {
  if (!QvPhotonManager::Instance) return failure(CustomMatchError::NotConnected);
  if (IsOffline()) {
    QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
    return failure(CustomMatchError::NotConnected);
  }
  wish = Wish::Create;
  failed = std::move(failure);
  created = std::move(success);
  ofFriends = isFriendMatch;
  triesLeft = mostCodes;
  wishedRoom = RandomString(codeLength);
  TryCreate();
}

void CustomMatchBackend::TryCreate() {
  if (!IsReady()) return WaitForService();
  if (triesLeft-- <= 0) return Fail(CustomMatchError::NotConnected);
  QvPhotonManager::Instance->SetPlayerCustomProperties();
  QvPhotonManager::Instance->PhotonConnectionManager().CreateRoom(
      wishedRoom, CreateCustomRoomProperties(wishedRoom, ofFriends), GetLobbyProperties());
}

// --- A friend's room

void CustomMatchBackend::JoinRoom(const std::string& roomName, Action<> success, Action<CustomMatchError> failure,
                                  bool isFriendMatch, bool retry) {
  if (!StandardUIController::IfAvailable() || !QvPhotonManager::Instance) {
    Log("[CustomMatchBackend] matches are joined in the card menu only");
    return failure(CustomMatchError::NotInStandardMenu);
  }
  wish = Wish::Join;
  wishedRoom = roomName;
  joined = success;
  failed = failure;
  ofFriends = isFriendMatch;
  triesLeft = retry ? -1 : 1;
  if (!IsReady()) return WaitForService();

  const RoomInfo* room = Find(roomName);
  if (room && room->players >= room->maxPlayers) {
    RefreshCustomRoomList();
    return Fail(CustomMatchError::RoomFull);
  }
  if (room) {
    PrepareMatch();
    if (GameController::Instance) GameController::Instance->SetMatchType(_matchType, -1);
    QvPhotonManager::Instance->SetPlayerCustomProperties();
    QvPhotonManager::Instance->Rooms().JoinRoom(roomName);
    return;
  }
  if (retry) return Fail(CustomMatchError::RoomNotFound);
  triesLeft = 0;  // the next list decides
  Routines::Run(this, [this]() -> Routine {
    co_await RealSeconds(looksAgain);
    RefreshCustomRoomList();
  });
}

// --- What came of it

void CustomMatchBackend::OnJoined() {
  const Wish was = wish;
  if (was == Wish::None || QvPhotonManager::Instance->Rooms().Room()->name != wishedRoom) return;
  // Whoever had made it may have left in this very moment.
  if (was == Wish::Join && !QvPhotonManager::OtherPlayer()) {
    QvPhotonManager::LeaveRoom();
    return Fail(CustomMatchError::RoomNotFound);
  }
  wish = was == Wish::Create ? Wish::Keep : Wish::None;
  if (was == Wish::Create) return created(wishedRoom);
  joined();
}

void CustomMatchBackend::OnSomebodyCame() {
  if (wish == Wish::Keep) wish = Wish::None;
}

void CustomMatchBackend::OnLeft() {
  if (wish == Wish::Keep) wish = Wish::None;
}

void CustomMatchBackend::OnAnswer(const Answer& answer) {
  if (wish == Wish::None || answer.refusal == Refusal::None) return;
  if (wish == Wish::Create && answer.operation == RoomRequest::Create) {
    if (answer.refusal == Refusal::NameTaken) {  // somebody else has drawn this code
      wishedRoom = RandomString(codeLength);
      return TryCreate();
    }
    Fail(CustomMatchError::NotConnected);
  }
  if (wish == Wish::Join && answer.operation == RoomRequest::Join)
    Fail(answer.refusal == Refusal::Full ? CustomMatchError::RoomFull : CustomMatchError::RoomNotFound);
}

// --- The service has ended, or the line is lost

void CustomMatchBackend::OnDisconnected(bool asked) {
  if (asked) wish = Wish::None;
  if (wish != Wish::None) WaitForService();
}

void CustomMatchBackend::WaitForService() {
  if (!waiting) waiting = Routines::Run(this, GoOnOnceReady());
}

// He goes on with what he wanted. A room that waits for a friend is made again, under the same code if it is free.
Routine CustomMatchBackend::GoOnOnceReady() {
  constexpr double patience = 8;  // seconds
  const double end = Time::RealNow() + patience;
  while (!IsReady()) {
    if (Time::RealNow() > end) co_return Fail(CustomMatchError::NotConnected);
    if (IsOffline()) QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
    co_await RealSeconds(0.1f);
    if (wish == Wish::None) co_return;
  }
  waiting = {};
  if (wish == Wish::Join) co_return JoinRoom(wishedRoom, joined, failed, ofFriends, triesLeft < 0);
  if (wish == Wish::Keep) triesLeft = mostCodes;
  wish = Wish::Create;
  TryCreate();
}

void CustomMatchBackend::Fail(CustomMatchError error) {
  wish = Wish::None;
  failed(error);
}

std::string CustomMatchBackend::GetToastMessage(CustomMatchError error, bool isFriendInvite) {
  const auto say = [](const char* tag, const std::string& english) {
    return LocalizationManager::Translate(tag, "Cannot join match - " + english);
  };
  switch (error) {
    case CustomMatchError::RoomFull:
      return say("JoinFailRoomFull", "Another player already joined it!");
    case CustomMatchError::RoomNotFound:
      return isFriendInvite ? say("JoinFailRoomNotFound", "The other player cancelled the game!")
                            : say("JoinFailRoomNotFound2", "Room code not found!");
    case CustomMatchError::NotConnected:
      return say("JoinFailNotConnected", "Check your internet, or restart the app to try again!");
    case CustomMatchError::NotInStandardMenu:
      break;
  }
  return LocalizationManager::Translate(
      "JoinFailDefault", "Cannot join match for an unknown error - Please restart the app to try again!");
}
