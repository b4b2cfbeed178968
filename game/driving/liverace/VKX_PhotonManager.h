#pragma once
#include "game/Game.h"
#include "game/shared/online/RoomSession.h"

class VKX_CarControllerV3;
class VKX_PhotonNetwork;
namespace services::rooms {
class NetView;
}

namespace liverace {

// The player's connection; it outlives scenes, as the connection does.
struct ConnectionState {
  bool ConnectAttempted = false;   // the first connection of this run was begun
  bool RoomListReceived = false;   // since the lobby was entered
  bool JoinRoomRequested = false;  // a room is to be entered as soon as the list is known
  bool RejoiningSession = false;   // the room still lists this player
  bool ReconnectingFromDisconnect = false;
  bool CarLoaded = false;           // the player's own car stands in the room
  bool AttemptingRoomJoin = false;  // a request is on its way
  std::string RequestedRoomCode;    // empty: any room; OWN_ROOM: a new one
  std::string BestRoomCode;         // the fullest
  std::vector<std::string> AvailableRooms;
  std::vector<bool> RoomContainsPlayer;  // for each of them
  bool AlreadyInRoom() const;
  bool PlayerCachedInRoom(const std::string& roomName) const;
};

}  // namespace liverace

// Live races happen in a shared room: all see each other's cars, and one may challenge another.
//   VKX_PhotonManager.cpp connection, rooms, reconnecting   RoomRegistry.cpp whose car is whose
//   RaceOffers.cpp offering, claiming and giving up a race
class VKX_PhotonManager : public Component {
 public:
  static constexpr const char* OWN_ROOM = "own";  // never a room code: those have capitals only
  static constexpr int roomNameLength = 4;  // letters of a code; the field in ui/city_room_form.json has to take them
  using ConnectionState = liverace::ConnectionState;
  using Json = engine::Json;
  static inline ConnectionState CurrentState;
  static inline std::string MyID;  // the player's lasting id among the others
  // Seconds. Part of the wait for the start, see LIVE_RACE_PROTOCOL_VERSION.
  static constexpr float LiveRaceVersusScreenDuration = 3;
  static constexpr const char *ASSET_BUNDLE_VERSION_KEY = "AssetBundleVersion", *USER_ID_LIST_KEY = "UserIdList",
                              *USER_VIEW_LIST_KEY = "UserViewList", *UNCLAIMED_RACE = "";
  // Programs of different versions never meet. Raise it with every change of what they tell each other: the fields of
  // CarUpdate, the enums among them, the parameters of remote calls, the properties of a room. Raise it, too, when
  // the wait for the start of a race changes: each program waits by itself, and one player would start first.
  static constexpr int LIVE_RACE_PROTOCOL_VERSION = 2;
  static constexpr double RACE_JOIN_TIMEOUT_SECONDS = 10;
  static RoomSession& Session();
  static services::rooms::RoomClient& Rooms() { return Session().client; }
  static bool MissionIsShared();  // whether the current one is played with others in the city
  static const std::string& CloudRegion() { return Session().Region(); }  // where the rooms are
  // Leaves the one before, unless it returns false, as RoomSession::Connect does.
  static bool ConnectToRegion(const std::string& region);

  // Connection and room. Each of these events forgets its listeners once it has been raised. Who listens to
  // onConnectedToMaster has to call JoinLobby() himself. Nothing raises onConnectedToLobby.
  Event<> onDisconnectFromRoom, onConnectedToMaster, onConnectedToLobby;
  void ConnectToServer(bool joinRoom, const std::string& roomId = {});  // empty: any room
  void JoinLobby();
  void LeaveRoom();
  void JoinRandomRoom();
  static bool ConnectedToRoom() { return InRoom() && CurrentState.CarLoaded; }
  static bool InRoom() { return CurrentState.AlreadyInRoom(); }
  static bool ConnectedAndReady();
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

  // Whose car is whose
  static void RegisterPlayerToRoom(const std::string& playerID, const services::rooms::NetView& photonView);
  static void FinalizePlayersInRoom(const Json& addedPlayers);
  static void UnregisterPlayerFromRoom(const std::string& PlayerID);
  static int MyPhotonViewID();  // −1: none
  static bool CheckPlayerInRoom(const std::string& userId, const Json& roomProperties);

  // Races
  enum class RaceJoinState { None, ClaimPending, WaitingForHost };
  bool IsJoiningFromLobby = true;  // the last offer or claim came from there
  Event<VKX_CarControllerV3*> OnNewRaceAvailable;
  bool TryCreateLiveEvent(bool joiningFromLobby);
  std::optional<int> FindRaceTrack(bool allowOccupiedTracks) const;
  void CanceCreateLiveEvent();
  void CancelSearch() { CanceCreateLiveEvent(); }
  void WithdrawOffer();
  void JoinRace(VKX_PhotonNetwork* opponent, SceneObject* notificationToHide, bool joiningFromLobby);
  static bool IsOffered(int hostViewId);                  // and nobody has claimed it
  static bool IsRaceOpen(const VKX_PhotonNetwork& host);  // for this player to join
  bool TryJoinFirstAvailableRace(bool joiningFromLobby);
  bool TryJoinRaceBackupCreate(bool joiningFromLobby);
  void CancelPendingRaceJoin(bool showError);
  void OnRaceClaimUpdated(const Json& changed);
  void OnRaceClaimResponse(const services::rooms::Answer& answer);
  bool ConfirmPendingRace(const VKX_PhotonNetwork* host, int trackId);
  static bool IsRaceClaimedBy(int hostViewId, const std::string& userId);
  static bool HasRaceClaim(const Json& properties, int hostViewId, const std::string& userId);
  void ClearPendingRaceJoin();
  void CleanupRace(int viewId);
  void ForceCleanupRace(int viewId);
  static void CleanupRaceProperties(VKX_CarControllerV3* car, bool resetStatus);
  void CleanupPotentialCurrentRace();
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
  bool TryJoinOrCreateRoom(bool force);
  void CreateRoom();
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
  void OnDisconnected(bool asked);
  void PurgeRegistry();
  void TakeEarlierOffer();
  void OfferAgain(const services::rooms::RoomPlayer& gone);

  std::vector<services::rooms::RoomInfo> localRoomCache;
  RaceJoinState _raceJoinState = RaceJoinState::None;
  Ref<VKX_PhotonNetwork> _pendingRaceOpponent;
  Ref<SceneObject> _pendingRaceNotification;
  std::string _pendingRaceKey;
  int _pendingRaceTrackId = -1;
  double _raceJoinDeadline = 0;  // real time
};
