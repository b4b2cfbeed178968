#include "game/cards/friends/CustomMatchBackend.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonConnectionManager.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/shared/core/text/LocalizationManager.h"

using namespace services::rooms;

REGISTER(CustomMatchBackend)

namespace {

constexpr int mostCodes = 5;        // tries, since a code may be taken already
constexpr float looksAgain = 0.5f;  // seconds: the room may have been made just now

bool IsOffline() {
  return !QvPhotonManager::Instance || QvPhotonManager::Instance->Rooms().Now() == RoomClient::State::Offline;
}
bool IsReady() { return !QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom(); }

std::string CoopText(MatchType type) { return type == MatchType::MultiplayerCoop ? "true" : "false"; }

}  // namespace

// These events are also heard while the object is hidden.
void CustomMatchBackend::OnCreate() {
  if (!QvPhotonManager::Instance) return;
  RoomClient& rooms = QvPhotonManager::Instance->Rooms();
  rooms.roomsListed.Add(this, &CustomMatchBackend::OnRoomListUpdate);
  rooms.joined.Add(this, &CustomMatchBackend::OnJoined);
  rooms.answered.Add(this, &CustomMatchBackend::OnAnswer);
  rooms.playerCame.Add(this, &CustomMatchBackend::StopKeeping);
  rooms.left.Add(this, &CustomMatchBackend::StopKeeping);
  rooms.disconnected.Add(this, &CustomMatchBackend::OnDisconnected);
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

// --- A room for a friend

Json CustomMatchBackend::CreateCustomRoomProperties(const std::string& roomName) const {
  Json properties{{QvPhotonManager::CustomRoomNameKey, roomName},
                  {QvPhotonManager::IsFriendMatchKey, !expected.empty()},
                  {QvPhotonManager::ArenaKey, QvPhotonManager::CustomMatchArenaKey},
                  {QvPhotonManager::CoopKey, CoopText(_matchType)}};
  if (!expected.empty()) properties[onlyForKey] = Json::array({expected});
  return properties;
}

// All that others learn of the room before they join it: OnRoomListUpdate() passes over one without the CoopKey.
std::vector<std::string> CustomMatchBackend::GetLobbyProperties() {
  return {QvPhotonManager::CustomRoomNameKey, QvPhotonManager::ArenaKey, QvPhotonManager::CoopKey};
}

std::string CustomMatchBackend::RandomString(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += char('A' + Random::Range(0, 26));
  return text;
}

// A match between people who know each other costs and pays nothing.
void CustomMatchBackend::PrepareMatch(MatchType type) const {
  GameController* game = GameController::Instance.Get();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus) ShowPart(menus->arenaSelect, false);
  if (!game) return;
  game->SetMatchType(type, -1);
  game->SetUserRoster();
  game->currentArena = ArenaInfo();
}

void CustomMatchBackend::SetupCustomMatch() {
  PrepareMatch(_matchType);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->StartFindingOpponent(_matchType, true, -1);
}

void CustomMatchBackend::CreatePhotonRoom(Action<CustomMatchError> failure, Action<const std::string&> success,
                                          const std::string& friendId) {
  if (!QvPhotonManager::Instance) return failure(CustomMatchError::NotConnected);
  if (IsOffline()) {
    QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
    return failure(CustomMatchError::NotConnected);
  }
  wish = Wish::Create;
  failed = std::move(failure);
  created = std::move(success);
  expected = friendId;
  triesLeft = mostCodes;
  wishedRoom = RandomString(QvPhotonManager::codeLength);
  TryCreate();
}

void CustomMatchBackend::TryCreate() {
  if (!IsReady()) return WaitForService();
  if (triesLeft-- <= 0) return Fail(CustomMatchError::NotConnected);
  QvPhotonManager::Instance->SetPlayerCustomProperties();
  QvPhotonManager::Instance->PhotonConnectionManager().CreatePrivateRoom(
      wishedRoom, lobby, CreateCustomRoomProperties(wishedRoom), GetLobbyProperties());
}

// --- A friend's room

void CustomMatchBackend::JoinRoom(const std::string& roomName, Action<> success, Action<CustomMatchError> failure) {
  if (!StandardUIController::IfAvailable() || !QvPhotonManager::Instance) {
    Log("[CustomMatchBackend] matches are joined in the card menu only");
    return failure(CustomMatchError::NotInStandardMenu);
  }
  wish = Wish::Join;
  wishedRoom = roomName;
  joined = std::move(success);
  failed = std::move(failure);
  LookForRoom();
}

// Looks twice, since the room may have been made just now.
void CustomMatchBackend::LookForRoom() {
  lastLook = false;
  if (!IsReady()) return WaitForService();
  QvPhotonManager::Instance->Rooms().FindRoom(lobby, wishedRoom);
  Routines::Run(this, [this]() -> Routine {
    co_await RealSeconds(looksAgain);
    if (wish != Wish::Join || !IsReady()) co_return;
    lastLook = true;
    QvPhotonManager::Instance->Rooms().FindRoom(lobby, wishedRoom);
  });
}

void CustomMatchBackend::OnRoomListUpdate(const RoomList& list) {
  if (wish != Wish::Join || !IsReady() || !list.whole || list.lobby != lobby) return;
  const auto room = std::find_if(list.rooms.begin(), list.rooms.end(), [this](const RoomInfo& one) {
    return one.name == wishedRoom && one.properties.contains(QvPhotonManager::CoopKey);
  });
  if (room == list.rooms.end()) return lastLook ? Fail(CustomMatchError::RoomNotFound) : void();
  if (room->players >= room->maxPlayers) return Fail(CustomMatchError::RoomFull);
  // A code is typed in two places, for duels and to play together. The one who opened the match has chosen.
  const bool together = room->properties.at(QvPhotonManager::CoopKey) == CoopText(MatchType::MultiplayerCoop);
  if (together && PlayerPrefsHandler::Instance()->CoopModeCount() < 1) return Fail(CustomMatchError::NoPlaysLeft);
  PrepareMatch(together ? MatchType::MultiplayerCoop : MatchType::Multiplayer);
  QvPhotonManager::Instance->SetPlayerCustomProperties();
  QvPhotonManager::Instance->Rooms().JoinRoom(wishedRoom);
}

// --- What came of it

void CustomMatchBackend::OnJoined() {
  const Wish was = wish;
  if (was == Wish::None || QvPhotonManager::Instance->Rooms().Room()->name != wishedRoom) return;
  // The player who made the room may have left at this very moment.
  if (was == Wish::Join && !QvPhotonManager::OtherPlayer()) {
    QvPhotonManager::LeaveRoom();
    return Fail(CustomMatchError::RoomNotFound);
  }
  wish = was == Wish::Create ? Wish::Keep : Wish::None;
  if (was == Wish::Create) return created(wishedRoom);
  joined();
}

// The friend is there, or the player has left.
void CustomMatchBackend::StopKeeping() {
  if (wish == Wish::Keep) wish = Wish::None;
}

void CustomMatchBackend::OnAnswer(const Answer& answer) {
  if (wish == Wish::None || answer.refusal == Refusal::None) return;
  if (wish != Wish::Keep && answer.refusal == Refusal::Unreadable) return Fail(CustomMatchError::NotConnected);
  if (wish == Wish::Create && answer.operation == RoomRequest::Create) {
    if (answer.refusal == Refusal::NameTaken) {  // somebody else has drawn this code
      wishedRoom = RandomString(QvPhotonManager::codeLength);
      return TryCreate();
    }
    Fail(CustomMatchError::NotConnected);
  }
  if (wish == Wish::Join && answer.operation == RoomRequest::Join)
    Fail(answer.refusal == Refusal::Full ? CustomMatchError::RoomFull : CustomMatchError::RoomNotFound);
}

// --- The service has ended, or the connection is lost

void CustomMatchBackend::OnDisconnected(bool asked) {
  if (asked) wish = Wish::None;
  if (wish != Wish::None) WaitForService();
}

void CustomMatchBackend::WaitForService() {
  if (!waiting) waiting = Routines::Run(this, GoOnOnceReady());
}

// Goes on with what the player had asked for. A room that waits for a friend is made again, under the same code if it
// is free.
Routine CustomMatchBackend::GoOnOnceReady() {
  constexpr double patience = 8;  // seconds
  const double end = Time::RealNow() + patience;
  while (!IsReady()) {
    if (Time::RealNow() > end) co_return Fail(CustomMatchError::NotConnected);
    if (IsOffline()) QvPhotonManager::Instance->PhotonConnectionManager().ConnectToPhotonServer();
    co_await RealSeconds(0.1f);
    if (wish == Wish::None) co_return;
  }
  waiting = {};  // what follows may have to wait again
  if (wish == Wish::Join) co_return LookForRoom();
  if (wish == Wish::Keep) triesLeft = mostCodes;
  wish = Wish::Create;
  TryCreate();
}

void CustomMatchBackend::Fail(CustomMatchError error) {
  Log("[CustomMatchBackend] no match: {}", NameOf(error));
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
    case CustomMatchError::NoPlaysLeft:
      return LocalizationManager::Translate("txtNoCoopGamesLeft", "You don't have any coop games left!");
    case CustomMatchError::NotInStandardMenu:
      break;
  }
  return LocalizationManager::Translate(
      "JoinFailDefault", "Cannot join match for an unknown error - Please restart the app to try again!");
}
