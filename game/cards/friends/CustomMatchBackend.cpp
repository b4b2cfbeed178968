#include "game/cards/friends/CustomMatchBackend.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonConnectionManager.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/shared/core/text/Say.h"

using namespace services::rooms;

REGISTER(CustomMatchBackend)

namespace {

constexpr int maxAttempts = 5;      // to find a code that isn't taken yet
constexpr float retryDelay = 0.5f;  // seconds

bool IsOffline() {
  return !QvPhotonManager::Instance || QvPhotonManager::Instance->Rooms().GetState() == RoomClient::State::Offline;
}
bool IsReady() { return !QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom(); }

std::string CoopText(MatchType type) { return type == MatchType::MultiplayerCoop ? "true" : "false"; }

}  // namespace

// Added without Subscribe(), because these events also matter while the object is hidden.
void CustomMatchBackend::OnCreate() {
  if (!QvPhotonManager::Instance) return;
  RoomClient& rooms = QvPhotonManager::Instance->Rooms();
  rooms.roomsListed.Add(this, &CustomMatchBackend::OnRoomListUpdate);
  rooms.joined.Add(this, &CustomMatchBackend::OnJoined);
  rooms.answered.Add(this, &CustomMatchBackend::OnAnswer);
  rooms.playerJoined.Add(this, &CustomMatchBackend::StopWaitingForFriend);
  rooms.left.Add(this, &CustomMatchBackend::StopWaitingForFriend);
  rooms.disconnected.Add(this, &CustomMatchBackend::OnDisconnected);
}

// --- The lobby

// Connects, but doesn't enter the lobby: its list of rooms lacks private ones, and could be mistaken for the result of
// a search.
void CustomMatchBackend::UseLobby(const std::string& lobbyName) {
  lobby = lobbyName;
  if (QvPhotonManager::Instance && IsOffline())
    QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
}

// --- A room for a friend

Json CustomMatchBackend::CreateCustomRoomProperties(const std::string& roomName) const {
  Json properties{{QvPhotonManager::CustomRoomNameKey, roomName},
                  {QvPhotonManager::IsFriendMatchKey, !invitedFriendId.empty()},
                  {QvPhotonManager::ArenaKey, QvPhotonManager::CustomMatchArenaKey},
                  {QvPhotonManager::CoopKey, CoopText(_matchType)}};
  if (!invitedFriendId.empty()) properties[onlyForKey] = Json::array({invitedFriendId});
  return properties;
}

// The properties that others can see before they join. OnRoomListUpdate() ignores rooms without the CoopKey.
std::vector<std::string> CustomMatchBackend::GetLobbyProperties() {
  return {QvPhotonManager::CustomRoomNameKey, QvPhotonManager::ArenaKey, QvPhotonManager::CoopKey};
}

std::string CustomMatchBackend::RandomString(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += char('A' + Random::Range(0, 26));
  return text;
}

void CustomMatchBackend::PrepareMatch(MatchType type) const {
  GameController* game = GameController::Instance.Get();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus) ShowPart(menus->arenaSelect, false);
  if (!game) return;
  game->SetMatchType(type, /*eventID*/ -1);
  game->SetUserRoster();
  game->currentArena = ArenaInfo();  // no stake and no prize, since the players know each other
}

void CustomMatchBackend::SetupCustomMatch() {
  PrepareMatch(_matchType);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->StartFindingOpponent(_matchType, /*custom*/ true, /*eventID*/ -1);
}

void CustomMatchBackend::CreatePhotonRoom(Action<CustomMatchError> failure, Action<const std::string&> success,
                                          const std::string& friendId) {
  if (!QvPhotonManager::Instance) return failure(CustomMatchError::NotConnected);
  if (IsOffline()) {
    QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
    return failure(CustomMatchError::NotConnected);
  }
  state = State::Creating;
  failed = std::move(failure);
  created = std::move(success);
  invitedFriendId = friendId;
  attemptsLeft = maxAttempts;
  roomCode = RandomString(QvPhotonManager::codeLength);
  TryCreate();
}

void CustomMatchBackend::TryCreate() {
  if (!IsReady()) return WaitForService();
  if (attemptsLeft <= 0) return Fail(CustomMatchError::NotConnected);
  --attemptsLeft;
  QvPhotonManager::Instance->SetPlayerCustomProperties();
  QvPhotonManager::Instance->PhotonConnectionManager().CreatePrivateRoom(
      roomCode, lobby, CreateCustomRoomProperties(roomCode), GetLobbyProperties());
}

// --- A friend's room

void CustomMatchBackend::JoinRoom(const std::string& roomName, Action<> success, Action<CustomMatchError> failure) {
  if (!StandardUIController::IfAvailable() || !QvPhotonManager::Instance) {
    Log("[CustomMatchBackend] matches are joined in the card menu only");
    return failure(CustomMatchError::NotInStandardMenu);
  }
  state = State::Joining;
  roomCode = roomName;
  joined = std::move(success);
  failed = std::move(failure);
  FindRoomByCode();
}

// Searches twice, since the room may have been created just now.
void CustomMatchBackend::FindRoomByCode() {
  isLastSearch = false;
  if (!IsReady()) return WaitForService();
  QvPhotonManager::Instance->Rooms().FindRoom(lobby, roomCode);
  Routines::Run(this, [this]() -> Routine {
    co_await RealSeconds(retryDelay);
    if (state != State::Joining || !IsReady()) co_return;
    isLastSearch = true;
    QvPhotonManager::Instance->Rooms().FindRoom(lobby, roomCode);
  });
}

void CustomMatchBackend::OnRoomListUpdate(const RoomList& list) {
  if (state != State::Joining || !IsReady() || !list.whole || list.lobby != lobby) return;
  const auto room = std::find_if(list.rooms.begin(), list.rooms.end(), [this](const RoomInfo& one) {
    return one.name == roomCode && one.properties.contains(QvPhotonManager::CoopKey);
  });
  if (room == list.rooms.end()) {
    if (isLastSearch) Fail(CustomMatchError::RoomNotFound);
    return;
  }
  if (room->players >= room->maxPlayers) return Fail(CustomMatchError::RoomFull);
  // The player who created the room has chosen duel or co-op, no matter where this player entered the code.
  const bool coop = room->properties.at(QvPhotonManager::CoopKey) == CoopText(MatchType::MultiplayerCoop);
  if (coop && PlayerPrefsHandler::Instance()->CoopModeCount() < 1) return Fail(CustomMatchError::NoPlaysLeft);
  PrepareMatch(coop ? MatchType::MultiplayerCoop : MatchType::Multiplayer);
  QvPhotonManager::Instance->SetPlayerCustomProperties();
  QvPhotonManager::Instance->Rooms().JoinRoom(roomCode);
}

// --- Results

void CustomMatchBackend::OnJoined() {
  if (state == State::Idle || QvPhotonManager::Instance->Rooms().Room()->name != roomCode) return;
  if (state == State::Creating) {
    state = State::WaitingForFriend;
    return created(roomCode);
  }
  // The player who created the room may have left at the same moment.
  if (state == State::Joining && !QvPhotonManager::OtherPlayer()) {
    QvPhotonManager::LeaveRoom();
    return Fail(CustomMatchError::RoomNotFound);
  }
  state = State::Idle;
  joined();
}

// The friend has joined, or the player has left.
void CustomMatchBackend::StopWaitingForFriend() {
  if (state == State::WaitingForFriend) state = State::Idle;
}

void CustomMatchBackend::OnAnswer(const Answer& answer) {
  if (answer.refusal == Refusal::None) return;
  const bool unreadable = answer.refusal == Refusal::Unreadable;  // `operation` may be wrong then
  if (state == State::Creating && (unreadable || answer.operation == RoomRequest::Create)) {
    if (answer.refusal != Refusal::NameTaken) return Fail(CustomMatchError::NotConnected);
    roomCode = RandomString(QvPhotonManager::codeLength);
    TryCreate();
  } else if (state == State::Joining && (unreadable || answer.refusal == Refusal::TooMany)) {
    Fail(CustomMatchError::NotConnected);
  } else if (state == State::Joining && answer.operation == RoomRequest::Join) {
    Fail(answer.refusal == Refusal::Full ? CustomMatchError::RoomFull : CustomMatchError::RoomNotFound);
  }
}

// --- Reconnecting

void CustomMatchBackend::OnDisconnected(bool requestedByPlayer) {
  if (requestedByPlayer) state = State::Idle;
  if (state != State::Idle) WaitForService();
}

void CustomMatchBackend::WaitForService() {
  if (!continuation) continuation = Routines::Run(this, ContinueWhenReady());
}

// Continues with what the player wanted as soon as the service is ready. A room that was waiting for a friend is
// created again, with the same code if it is free.
Routine CustomMatchBackend::ContinueWhenReady() {
  constexpr double timeout = 8;  // seconds
  const double end = Time::RealNow() + timeout;
  while (!IsReady()) {
    if (Time::RealNow() > end) co_return Fail(CustomMatchError::NotConnected);
    if (IsOffline()) QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
    co_await RealSeconds(0.1f);
    if (state == State::Idle) co_return;
  }
  continuation = {};  // so that WaitForService() can start this again
  if (state == State::Joining) co_return FindRoomByCode();
  if (state == State::WaitingForFriend) attemptsLeft = maxAttempts;
  state = State::Creating;
  TryCreate();
}

void CustomMatchBackend::Fail(CustomMatchError error) {
  Log("[CustomMatchBackend] no match: {}", NameOf(error));
  state = State::Idle;
  failed(error);
}

std::string CustomMatchBackend::GetToastMessage(CustomMatchError error, bool isFriendInvite) {
  const auto say = [](const char* tag, const std::string& english) {
    return SayTagged(tag, "Cannot join match - " + english);
  };
  switch (error) {
    case CustomMatchError::RoomFull:
      return say("JoinFailRoomFull", "Another player already joined it!");
    case CustomMatchError::RoomNotFound:
      return isFriendInvite ? say("JoinFailRoomNotFound", "The other player cancelled the game!")
                            : say("JoinFailRoomNotFound2", "Room code not found!");
    case CustomMatchError::NotConnected:
      return say("JoinFailNotConnected", "Check your internet, or restart the app to try again!");
    case CustomMatchError::NoPlaysLeft:
      return SayTagged("txtNoCoopGamesLeft", "You don't have any coop games left!");
    case CustomMatchError::NotInStandardMenu:
      break;
  }
  return SayTagged("JoinFailDefault", "Cannot join match for an unknown error - Please restart the app to try again!");
}
