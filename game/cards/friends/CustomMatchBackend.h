#pragma once
#include "game/Game.h"

enum class MatchType : int;
namespace services::rooms {
struct Answer;
struct RoomList;
}  // namespace services::rooms

enum class CustomMatchError : int { NotConnected, RoomNotFound, RoomFull, NotInStandardMenu, NoPlaysLeft };

// Matches for two players who know each other: a room is named by four letters, which one tells the other. This keeps
// working while its object is hidden behind the search screen.
class CustomMatchBackend : public Component {
 public:
  using CustomMatchError = ::CustomMatchError;

  // Both come first, on both sides: a room is only found in the lobby in which it was made.
  void Init(MatchType matchType) { _matchType = matchType; }
  void JoinLobby(const std::string& lobbyName);

  // The player waits in the search screen while the room is made and the other one comes.
  void SetupCustomMatch();
  // Calls `failure`, or `success` with the room's name once the room exists, and again if it has to be made a second
  // time. Only that friend gets in; without one, anybody who knows the name.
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
  void LookForRoom();
  void OnRoomListUpdate(const services::rooms::RoomList& list);
  void OnJoined();
  void OnAnswer(const services::rooms::Answer& answer);
  void StopKeeping();
  void OnDisconnected(bool asked);
  void WaitForService();
  Routine GoOnOnceReady();

  MatchType _matchType{};
  std::string lobby;

  // One wish at a time. Keep: the room is there, and nobody has come yet.
  enum class Wish { None, Create, Keep, Join } wish = Wish::None;
  std::string wishedRoom;
  std::string expected;   // the id of the friend who was invited
  int triesLeft = 0;      // to draw a code that is free
  bool lastLook = false;  // a friend's room that is not listed now does not exist
  RoutineHandle waiting;  // for the service
  Action<> joined;
  Action<const std::string&> created;
  Action<CustomMatchError> failed;
  void Fail(CustomMatchError error);
};
