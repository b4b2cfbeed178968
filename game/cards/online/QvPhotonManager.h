#pragma once
#include <memory>

#include "game/Game.h"

class CustomMatchBackend;
class QvPhotonConnectionManager;
class QvPhotonFriends;
class RoomSession;
enum class MatchType : int;
enum class StandardMenuPage : int;
struct PublicProfile;
namespace services::rooms {
class RoomClient;
struct Answer;
struct RoomPlayer;
}  // namespace services::rooms

// The card game's link to other players: its connection to the rooms, the matches arranged there, and the friends.
// Lives on the object that persists across all scenes of the card game. All static functions also work without an
// instance.
//   QvPhotonManager.cpp: the connection, random matches, the room     friends/FriendMatches.cpp: matches with friends
class QvPhotonManager : public Component {
 public:
  // How the players in the current room have met. A custom match is arranged between two players, with a code or
  // through the list of friends. Reports contain these values as numbers (see GameController::Event_Type_2()), so add
  // new ones at the end.
  enum class CustomMatchStatus { NotCustomMatch, CustomMatchViaCode, CustomMatchViaFriend };

  // Names of room properties. Devices with other versions of the game use the same names. CoopKey is "true" in co-op
  // matches.
  static constexpr const char *TrophyKey = "C0", *ArenaKey = "C1", *CoopKey = "coop",
                              *CustomRoomNameKey = "customRoomName", *IsFriendMatchKey = "isFriendMatch";
  // The lobby of all matches except random co-op matches, and the value of ArenaKey in a custom match
  static constexpr const char *CustomGameLobbyName = "customSqlLobby", *CustomMatchArenaKey = "custom";
  // Number of letters in the code of a custom match. The text field in ui/cards/custom_match.json needs space for them,
  // and a message with a longer or shorter code doesn't count as an invite.
  static constexpr int codeLength = 4;

  static inline Ref<QvPhotonManager> Instance;

  QvPhotonManager();
  ~QvPhotonManager() override;

  QvPhotonConnectionManager& PhotonConnectionManager() { return *connection; }
  services::rooms::RoomClient& Rooms();                             // also sends and receives the moves of a match
  QvPhotonFriends* PhotonFriends() const { return friends.get(); }  // null until the service can first be used
  static QvPhotonFriends* Friends() { return Instance ? Instance->PhotonFriends() : nullptr; }

  // Call each time the card menu opens: starts from a clean state.
  void ResetPhotonToJoinedStatus();
  // Call on the way back to the garage, since players can't answer an invite while they are driving.
  void Disconnect();
  // Runs `action` once, as soon as a room can be created or joined. Adding the same action again has no effect.
  void WhenReady(const Action<>& action) { photonReadyCallbacks.Add(action); }
  void InvokeAllPhotonReadyCallbacks();
  static bool PhotonNetworkClientStateNotReadyToCreateRoom();

  // Random matches: the player joins somebody who is waiting, or opens a room and waits.
  void SetPlayerCustomProperties();  // what others must know about the player
  void JoinRandomRoom(const std::string& filter);
  void JoinRandomCoopRoom();

  // The room of the match
  static CustomMatchStatus GetCustomMatchStatus();
  static const services::rooms::RoomPlayer* OtherPlayer();  // the opponent or co-op partner; null while there is none
  static const services::rooms::RoomPlayer* ThisPlayer();   // as seen by the other player
  static void LeaveRoom();  // for good; also gives up joining one, or returning to a match
  void CheckStartGame();    // starts the match once there are two players
  // Whether the game is trying to return to a running match after losing the connection.
  bool IsReturning() const { return match && match->connectionLost; }
  // Shows a toast as soon as the menu opens.
  void ToastInNextMenu(const std::string& message) { menuMessage = message; }

  static void JoinModeFromFriendInvite(MatchType type, const PublicProfile& friendPp);
  static void JoinFriendGameFromBackend(CustomMatchBackend* customMatchBackend, const PublicProfile& friendPp,
                                        MatchType type, const std::string& roomName, const std::string& punRegionName);
  void SetNickName(const std::string& name);
  void ChangeRegion(const std::string& region);  // and connects there

  void OnCreate() override;
  void OnEnable() override;
  void OnUpdate() override;
  void OnPause(bool paused) override;
  void OnDestroy() override;
  MEMBERS(QvPhotonManager, Component)

 private:
  void OnConnectedToMaster();
  void OnJoinedRoom();
  void OnPlayerEnteredRoom(const services::rooms::RoomPlayer& player);
  void OnAnswer(const services::rooms::Answer& answer);
  void OnDisconnected(bool requested);
  void OnSceneLoaded(Scene* scene);
  void RememberRegion();
  void KeepConnected();
  void PhotonFriendsUpdateLoop();
  void OnPageChanged(StandardMenuPage page);

  std::unique_ptr<RoomSession> session;
  std::unique_ptr<QvPhotonConnectionManager> connection;
  std::unique_ptr<QvPhotonFriends> friends;
  Event<> photonReadyCallbacks;
  bool initialized = false;  // from ResetPhotonToJoinedStatus() until Disconnect()
  // The match that was started in the current room. Remembered so that it isn't started twice, and can go on after a
  // lost connection.
  struct StartedMatch {
    std::string room;
    bool connectionLost = false;
  };
  std::optional<StartedMatch> match;
  double nextConnect = 0;  // when to try again to connect, in real time
  std::string menuMessage;
};
