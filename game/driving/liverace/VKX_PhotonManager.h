#pragma once
#include <set>

#include "game/Game.h"
#include "game/shared/online/RoomSession.h"

class VKX_CarControllerV3;
class VKX_PhotonNetwork;
namespace services::rooms {
class NetView;
}

namespace liverace {

// The state of the player's connection, which persists across scenes.
struct ConnectionState {
  bool ConnectAttempted = false;   // since the game was started
  bool RoomListReceived = false;   // since the lobby was entered
  bool JoinRoomRequested = false;  // enter a room as soon as the list arrives
  bool RejoiningSession = false;   // the room still lists this player
  bool ReconnectingFromDisconnect = false;
  bool CarLoaded = false;           // the player's own car exists in the room
  bool AttemptingRoomJoin = false;  // a request has been sent
  std::string RequestedRoomCode;    // empty: any room; OWN_ROOM: a new one
  std::string BestRoomCode;         // the fullest of AvailableRooms that isn't private
  std::vector<std::string> AvailableRooms;
  std::vector<bool> RoomContainsPlayer;  // by index in AvailableRooms
  bool AlreadyInRoom() const;
  bool PlayerCachedInRoom(const std::string& roomName) const;
};

}  // namespace liverace

// Manages the connection to the online rooms and the live races in them. A room is a city that several players share:
// they see each other's cars, and two of them can race each other. The host offers a live race, and the first player to
// claim it becomes the opponent.
//
//   VKX_PhotonManager.cpp  connecting, choosing a room, reconnecting
//   RoomRegistry.cpp       which car belongs to which player
//   RaceOffers.cpp         offering, claiming and cancelling races
class VKX_PhotonManager : public Component {
 public:
  // Requests a new room, in place of a room's code. Real codes only have capitals.
  static constexpr const char* OWN_ROOM = "own";
  static constexpr int roomNameLength = 4;  // letters; the input field in ui/city_room_form.json has to allow as many
  using ConnectionState = liverace::ConnectionState;
  using Json = engine::Json;
  static inline ConnectionState CurrentState;
  static inline std::string MyID;  // identifies the player permanently
  // Seconds. If you change this, raise LIVE_RACE_PROTOCOL_VERSION.
  static constexpr float LiveRaceVersusScreenDuration = 3;
  static constexpr const char *ASSET_BUNDLE_VERSION_KEY = "AssetBundleVersion", *USER_ID_LIST_KEY = "UserIdList",
                              *USER_VIEW_LIST_KEY = "UserViewList", *UNCLAIMED_RACE = "";
  static constexpr const char* BY_CODE_KEY = "ByCode";  // true: a private city, which players only enter by its code
  // Clients with different versions never meet. Raise this whenever the data that they exchange changes: the fields of
  // CarUpdate with their enums, the parameters of remote calls, or the properties of a room. Also raise it when the
  // time until the start of a race changes, because each client waits by itself, and one player would start first.
  static constexpr int LIVE_RACE_PROTOCOL_VERSION = 3;
  static constexpr double RACE_JOIN_TIMEOUT_SECONDS = 10;
  static RoomSession& Session();
  static services::rooms::RoomClient& Rooms() { return Session().client; }
  static bool MissionIsShared();  // whether the current mission takes place in the shared city
  static const std::string& CloudRegion() { return Session().Region(); }
  // Leaves the previous region. If it returns false, nothing has changed: see RoomSession::Connect().
  static bool ConnectToRegion(const std::string& region);

  // Connection and room. These events remove their listeners when they are raised. A listener of onConnectedToMaster
  // has to call JoinLobby() itself. onConnectedToLobby is never raised.
  Event<> onDisconnectFromRoom, onConnectedToMaster, onConnectedToLobby;
  void ConnectToServer(bool joinRoom, const std::string& roomId = {});  // `roomId`: empty = any room
  void JoinLobby();
  void LeaveRoom();
  void JoinRandomRoom();  // or creates one
  static bool ConnectedToRoom() { return InRoom() && CurrentState.CarLoaded; }
  static bool InRoom() { return CurrentState.AlreadyInRoom(); }
  static bool ConnectedAndReady();  // can request a room, or is in one
  static int RoomSizeLimit();
  std::string GetRoomInfo() const;
  std::string GetRoomName() const;
  int GetOnlinePlayersCount() const;
  static std::string GetProtocolGameVersion(const std::string& configuredVersion);
  static bool IsCompatibleGameVersion(const std::string& gameVersion, const std::string& configuredVersion);
  static bool SupportsLiveRaceProtocol();
  static void UpdateAvailableRooms(const std::vector<services::rooms::RoomInfo>& rooms, ConnectionState& state,
                                   const std::string& bundleVersion);
  static void FailedToConnect();

  // Which car belongs to which player
  static void RegisterPlayerToRoom(const std::string& playerID, const services::rooms::NetView& photonView);
  static void FinalizePlayersInRoom(const Json& addedPlayers);
  static void UnregisterPlayerFromRoom(const std::string& PlayerID);
  static int MyPhotonViewID();  // −1: none
  static bool CheckPlayerInRoom(const std::string& userId, const Json& roomProperties);

  // Live races
  enum class RaceJoinState { None, ClaimPending, WaitingForHost };
  bool IsJoiningFromLobby = true;  // false: after the race, the player returns to the city
  Event<VKX_CarControllerV3*> OnNewRaceAvailable;
  bool TryCreateLiveEvent(bool joiningFromLobby);  // offers a race
  std::optional<int> FindRaceTrack(bool allowOccupiedTracks) const;
  void CanceCreateLiveEvent();  // withdraws the player's offer or claim
  void CancelSearch() { CanceCreateLiveEvent(); }
  void WithdrawOffer();  // the same, unless the player already has an opponent
  void JoinRace(VKX_PhotonNetwork* opponent, SceneObject* notificationToHide, bool joiningFromLobby);
  static bool IsOffered(int hostViewId);                  // a race is offered, and nobody has claimed it
  static bool IsRaceOpen(const VKX_PhotonNetwork& host);  // this player can claim the race
  bool TryJoinFirstAvailableRace(bool joiningFromLobby);
  bool TryJoinRaceBackupCreate(bool joiningFromLobby);  // joins a race or, if there is none, offers one
  void CancelPendingRaceJoin(bool showError);
  void OnRaceClaimUpdated(const Json& changed);
  void OnRaceClaimResponse(const services::rooms::Answer& answer);
  bool ConfirmPendingRace(const VKX_PhotonNetwork* host, int trackId);
  static bool IsRaceClaimedBy(int hostViewId, const std::string& userId);
  static bool HasRaceClaim(const Json& properties, int hostViewId, const std::string& userId);  // in these properties
  void ClearPendingRaceJoin();  // keeps the claim, which CancelPendingRaceJoin() withdraws
  // Removes a race. Another player's race stays if somebody else in the room has claimed it.
  void CleanupRace(int viewId);
  void ForceCleanupRace(int viewId);  // removes a race in any case; never called so far
  static void CleanupRaceProperties(VKX_CarControllerV3* car, bool resetStatus);  // removes the race of this car
  void CleanupPotentialCurrentRace();                                             // never called so far
  void CleanupOrphanedRaces();
  std::optional<int> GetOpponentsCarId() const;
  void NotifyNewRaceAvailable(VKX_CarControllerV3* car) { OnNewRaceAvailable(car); }
  RaceJoinState JoinState() const { return _raceJoinState; }

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnQuit() override;
  MEMBERS(VKX_PhotonManager, Component)

 private:
  void AttemptConnectToServer();
  bool TryJoinOrCreateRoom(bool force);  // `force`: even if no room was requested
  void CreateRoom(bool byCode = false);
  void JoinSpecificRoom(const std::string& code);
  void RejectIncompatibleConnection();
  void OnConnectedToMaster();
  void OnJoinedLobby();
  void OnRoomListUpdate(const services::rooms::RoomList& list);
  void OnAnswer(const services::rooms::Answer& answer);
  void OnJoinRoomFailed(services::rooms::Refusal why);
  void OnJoinedRoom();
  void OnLeftRoom();
  void OnPlayerLeftRoom(const services::rooms::RoomPlayer& player);
  void OnRoomPropertiesUpdate(const Json& changed);
  void OnDisconnected(bool byPlayer);
  void PurgeRegistry();
  void TakeEarlierOffer();
  void CheckOwnOffer();
  void ReopenOffer(const std::string& claimant);

  std::vector<services::rooms::RoomInfo> localRoomCache;
  std::string attemptedRoom;  // the last room that the player tried to join
  RaceJoinState _raceJoinState = RaceJoinState::None;
  Ref<VKX_PhotonNetwork> _pendingRaceOpponent;
  Ref<SceneObject> _pendingRaceNotification;
  std::string _pendingRaceKey;
  int _pendingRaceTrackId = -1;
  double _raceJoinDeadline = 0;           // by Time::RealNow()
  bool replacesOffer = false;             // the player offers a race if the pending join fails
  std::set<std::string> failedRaces;      // properties of races that the player couldn't join during this search
  bool mayHaveRequests = false;           // somebody may have asked to be listed, or has left
  double requestsAnsweredAt = -INFINITY;  // as the room's master; by Time::RealNow()
  double cleanupDue = INFINITY;           // when to remove the races of players who have left; by Time::RealNow()
  double claimExpires = INFINITY;         // when to reopen the player's race if nobody has come; by Time::RealNow()
};
