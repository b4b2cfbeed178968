#pragma once
#include <memory>

#include "game/Game.h"

class CustomMatchBackend;
class QvPhotonFriends;
enum class MatchType : int;
struct PublicProfile;
namespace services::rooms {
class RoomClient;
struct RoomPlayer;
}  // namespace services::rooms

// How the card game meets other players: its connection to the rooms, the matches made there, and the friends. It
// stands on the object that is kept for matches; all static functions also answer when there is none.
class QvPhotonManager : public Component {
 public:
  enum class CustomMatchStatus { NotCustomMatch, CustomMatchViaCode, CustomMatchViaFriend };

  // Properties of rooms.
  static constexpr const char *TrophyKey = "C0", *ArenaKey = "C1", *CoopKey = "coop",
                              *CustomRoomNameKey = "customRoomName", *IsFriendMatchKey = "isFriendMatch";
  static constexpr const char* CustomGameLobbyName = "customSqlLobby";

  static inline Ref<QvPhotonManager> Instance;

  QvPhotonManager();
  ~QvPhotonManager() override;

  services::rooms::RoomClient& Rooms() { return *rooms; }     // for what happens within a match
  QvPhotonFriends* PhotonFriends() const { return friends; }  // none before the player's record is there

  // Begins anew: once, when the card menu opens.
  void ResetPhotonToJoinedStatus();
  // Whoever drives can't answer an invite: on the way back to the garage.
  void Disconnect();
  // Runs `action` once, as soon as a room can be made or joined. The same action waits only once.
  void WhenReady(const Action<>& action);
  void InvokeAllPhotonReadyCallbacks();
  static bool PhotonNetworkClientStateNotReadyToCreateRoom();

  // Random matches: somebody who looks for one, or a room that waits for him.
  void SetPlayerCustomProperties();  // what others must know about the player
  void JoinRandomRoom(const std::string& filter);
  void JoinRandomCoopRoom();

  // The room of the match
  static CustomMatchStatus GetCustomMatchStatus();
  static const services::rooms::RoomPlayer* OtherPlayer();  // the opponent or partner; none outside a full room
  static void LeaveRoom();                                  // when there is one
  void CheckStartGame();

  static void JoinModeFromFriendInvite(MatchType type, const PublicProfile& friendPp);
  static void JoinFriendGameFromBackend(CustomMatchBackend* customMatchBackend, const PublicProfile& friendPp,
                                        MatchType type, const std::string& roomName, const std::string& punRegionName);
  void SetNickName(const std::string& name);

  void OnCreate() override;
  MEMBERS(QvPhotonManager, Component)

 private:
  std::unique_ptr<services::rooms::RoomClient> rooms;
  QvPhotonFriends* friends = nullptr;
};
