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

// How the card game meets other players: its connection to the rooms, the matches made there, and the friends. It is
// part of the object that is kept for matches; all static functions also answer when there is no instance.
//   QvPhotonManager.cpp: the connection, random matches, the room     friends/FriendMatches.cpp: matches with friends
class QvPhotonManager : public Component {
 public:
  // Reports hold them as numbers, see GameController::Event_Type_2(): a new one comes last.
  enum class CustomMatchStatus { NotCustomMatch, CustomMatchViaCode, CustomMatchViaFriend };

  // Properties of rooms. Devices with another version of the game read them by these names. That of CoopKey is "true"
  // in a match together.
  static constexpr const char *TrophyKey = "C0", *ArenaKey = "C1", *CoopKey = "coop",
                              *CustomRoomNameKey = "customRoomName", *IsFriendMatchKey = "isFriendMatch";
  // Of rooms for people who know each other
  static constexpr const char *CustomGameLobbyName = "customSqlLobby", *CustomMatchArenaKey = "custom";
  // Letters of such a room's code. The field in ui/cards/custom_match.json needs room for them, and a message is no
  // invite if its code has more or fewer.
  static constexpr int codeLength = 4;

  static inline Ref<QvPhotonManager> Instance;

  QvPhotonManager();
  ~QvPhotonManager() override;

  QvPhotonConnectionManager& PhotonConnectionManager() { return *connection; }
  services::rooms::RoomClient& Rooms();                             // for what happens within a match
  QvPhotonFriends* PhotonFriends() const { return friends.get(); }  // none before the player's record is there
  static QvPhotonFriends* Friends() { return Instance ? Instance->PhotonFriends() : nullptr; }

  // Starts from a clean state, each time the card menu opens.
  void ResetPhotonToJoinedStatus();
  // Called on the way back to the garage, since a player who drives can't answer an invite.
  void Disconnect();
  // Runs `action` once, as soon as a room can be made or joined. The same action waits only once.
  void WhenReady(const Action<>& action) { photonReadyCallbacks.Add(action); }
  void InvokeAllPhotonReadyCallbacks();
  static bool PhotonNetworkClientStateNotReadyToCreateRoom();

  // Random matches: the player joins somebody who waits for one, or opens a room and waits himself.
  void SetPlayerCustomProperties();  // what others must know about the player
  void JoinRandomRoom(const std::string& filter);
  void JoinRandomCoopRoom();

  // The room of the match
  static CustomMatchStatus GetCustomMatchStatus();
  static const services::rooms::RoomPlayer* OtherPlayer();  // the opponent or partner, while he is there
  static const services::rooms::RoomPlayer* ThisPlayer();   // as the other one sees him
  static void LeaveRoom();                                  // for good, when there is one
  void CheckStartGame();
  // After a lost connection the game brings the player back to a match that has begun. Whether it is trying to.
  bool ComesBack() const { return lineLost; }
  void TellInMenu(const std::string& message) { toldInMenu = message; }  // a toast, when the menu opens next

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
  void OnDisconnected(bool asked);
  void OnSceneLoaded(Scene* scene);
  void RememberRegion();
  void KeepConnected();
  void PhotonFriendsUpdateLoop();
  void OnPageChanged(StandardMenuPage page);

  std::unique_ptr<RoomSession> session;
  std::unique_ptr<QvPhotonConnectionManager> connection;
  std::unique_ptr<QvPhotonFriends> friends;
  Event<> photonReadyCallbacks;
  bool initialized = false;
  std::string startedRoom;  // whose match has begun: it never begins twice, and a lost connection does not end it
  bool lineLost = false;
  double nextConnect = 0;  // real time
  std::string toldInMenu;
};
