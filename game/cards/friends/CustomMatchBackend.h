#pragma once
#include "game/Game.h"

enum class MatchType : int;
namespace services::rooms {
struct Answer;
struct RoomList;
}  // namespace services::rooms

enum class CustomMatchError : int { NotConnected, RoomNotFound, RoomFull, NotInStandardMenu, NoPlaysLeft };

// Arranges matches between two players who know each other. The room's name is a code of four letters, which one player
// tells the other. Keeps working while its object is hidden behind the search screen.
class CustomMatchBackend : public Component {
 public:
  using CustomMatchError = ::CustomMatchError;

  // Call both first, on both devices: a room can only be found in the lobby where it was created.
  void Init(MatchType matchType) { _matchType = matchType; }
  void UseLobby(const std::string& lobbyName);

  // Opens the search screen, where the player waits for the room and for the other player.
  void SetupCustomMatch();
  // Creates a room and passes its name to `success`. Does so again if the connection was lost in the meantime. If
  // `friendId` isn't empty, only that friend can join.
  void CreatePhotonRoom(Action<CustomMatchError> failure, Action<const std::string&> success,
                        const std::string& friendId = {});
  void JoinRoom(const std::string& roomName, Action<> success, Action<CustomMatchError> failure);

  static std::string GetToastMessage(CustomMatchError error, bool isFriendInvite);
  static std::string RandomString(int length);
  Json CreateCustomRoomProperties(const std::string& roomName) const;
  static std::vector<std::string> GetLobbyProperties();

  void OnCreate() override;
  MEMBERS(CustomMatchBackend, Component)

 private:
  void PrepareMatch(MatchType type) const;
  void TryCreate();
  void FindRoomByCode();
  void OnRoomListUpdate(const services::rooms::RoomList& list);
  void OnJoined();
  void OnAnswer(const services::rooms::Answer& answer);
  void StopWaitingForFriend();
  void OnDisconnected(bool requestedByPlayer);
  void WaitForService();
  Routine ContinueWhenReady();

  MatchType _matchType{};
  std::string lobby;

  // For a new room: Idle → Creating → WaitingForFriend → Idle. For a friend's room: Idle → Joining → Idle. After a lost
  // connection, ContinueWhenReady() starts again with Creating or Joining. Fail() leads back to Idle.
  enum class State { Idle, Creating, WaitingForFriend, Joining } state = State::Idle;
  std::string roomCode;
  std::string invitedFriendId;  // empty: anybody who knows the code can join
  int attemptsLeft = 0;         // attempts to find a free code
  bool isLastSearch = false;    // if the room isn't listed now, it doesn't exist
  RoutineHandle continuation;   // runs ContinueWhenReady()
  // The callbacks that CreatePhotonRoom() and JoinRoom() were given.
  Action<> joined;
  Action<const std::string&> created;
  Action<CustomMatchError> failed;
  void Fail(CustomMatchError error);
};
