#pragma once
#include "engine/base/Event.h"
#include "engine/base/Time.h"
#include "services/rooms/RoomLink.h"

namespace engine {
class SceneObject;
}

namespace services::rooms {

class NetView;

// Creates and destroys views, the objects that everybody in a room sees. Identifies them by their template's id.
class ViewPool {
 public:
  virtual ~ViewPool() = default;
  virtual engine::SceneObject* Instantiate(const std::string& id, engine::vec3 position, engine::quat rotation) = 0;
  virtual void Destroy(engine::SceneObject* object) = 0;
};

// Connects a player to the room service, where players meet for online matches and races. Requests return whether they
// could be sent. Their results are raised as events, on the main thread at the beginning of a frame.
class RoomClient {
 public:
  struct Connection {
    std::string host;
    uint16_t port = 0;
    std::string version;  // only players with the same version meet
    std::string user, nickname;
    std::string key;     // private key, which proves that the id belongs to the user; see engine::NewSigningKey
    std::string region;  // the service's name, as players see it; empty: the one that the service reports
  };
  enum class State { Offline, Connecting, Connected, Lobby, Joining, Room, Leaving };
  struct CurrentRoom {
    std::string name;
    int maxPlayers = 0, playerTtl = 0, master = 0;  // playerTtl in milliseconds, as in Create
    Json properties = Json::object();
    std::map<int, RoomPlayer> players;
    const RoomPlayer* Player(const std::string& user) const;
  };

  RoomClient();
  ~RoomClient();
  static bool Exists(const RoomClient* client);
  static bool AnyInRoom();  // whether the player is in a room, where the game can't be paused
  RoomClient(const RoomClient&) = delete;

  // The service
  void Connect(Connection to);
  bool Reconnect();  // after the connection was lost
  void Disconnect();
  State GetState() const { return state; }
  bool Ready() const { return state == State::Connected || state == State::Lobby || state == State::Room; }
  const Connection& Service() const { return connection; }
  const std::string& Region() const { return connection.region.empty() ? region : connection.region; }
  double Time() const;                                                   // seconds on the clock that all players share
  int Ping() const { return int(std::lround(latestRoundTrip * 1000)); }  // the latest round-trip time in milliseconds
  int PlayersInRooms() const { return playersInRooms; }
  void SetNickname(const std::string& nickname);
  // Properties of this player that others in the room can read. They are kept for all later rooms.
  void SetPlayerProperties(const Json& changes);
  void ClearPlayerProperties();

  // Looking for a room
  bool EnterLobby(const std::string& lobby = {});
  const std::string& Lobby() const { return lobby; }                    // the last one that was entered
  bool FindRooms(const std::string& lobby, const std::string& filter);  // raises `roomsListed`
  // Finds a single room by name, even if it isn't listed. Also raises `roomsListed`.
  bool FindRoom(const std::string& lobby, const std::string& name);
  bool CreateRoom(const Create& room) { return Enter(room); }
  bool JoinRoom(const std::string& name) { return Enter(Join{name, false}); }
  bool RejoinRoom(const std::string& name) { return Enter(Join{name, true}); }
  bool JoinAnyRoom(const JoinAny& wish) { return Enter(wish); }

  // In a room
  const CurrentRoom* Room() const { return state == State::Room ? &room : nullptr; }
  int Number() const { return number; }
  bool IsMaster() const { return Room() && room.master == number; }
  bool LeaveRoom(bool forGood = true);  // also while still joining; `forGood`: the player's slot isn't kept
  bool SetProperties(const Json& properties, const Json& expected = Json::object());
  bool SendEvent(const RoomEvent& event);

  // Objects that everybody sees
  std::unique_ptr<ViewPool> pool;
  float streamRate = 10;  // how often the player's views send their state, per second
  engine::SceneObject* Instantiate(const std::string& id, engine::vec3 position, engine::quat rotation,
                                   bool ownedByRoom = false);
  void Destroy(engine::SceneObject* object);
  NetView* View(int id) const;
  std::vector<NetView*> Views() const;

  engine::Event<> connected, lobbyEntered, joined, left, masterChanged;
  engine::Event<bool> disconnected;  // whether the player asked for it
  engine::Event<const RoomList&> roomsListed;
  engine::Event<const Answer&> answered;
  engine::Event<const RoomPlayer&> playerJoined, playerLeft, playerChanged;
  engine::Event<const Json&> propertiesChanged;
  engine::Event<const RoomEvent&> eventReceived;
  engine::Event<const DataReply&> dataReceived;
  engine::Event<> stepped;  // once a frame while connected

  bool Ask(const DataRequest& questions) { return Ready() && Send(questions); }  // see RoomDatabase

  void Step();  // each frame

 protected:
  template <class Message>
  bool Send(const Message& message, bool reliable = true) {
    if (!link) return false;
    link->Send(Pack(message), reliable);
    return true;
  }

 private:
  friend class NetView;
  template <class Message>
  bool Enter(const Message& request) {
    if (state != State::Connected && state != State::Lobby) return false;
    if constexpr (std::is_same_v<Message, Join>)
      isReturning = request.again;
    else
      isReturning = false;
    stateBeforeJoin = std::exchange(state, State::Joining);
    joinStarted = engine::Time::RealNow();
    return Send(request);
  }

  void Read(const Packet& packet);
  void On(const Challenge& challenge);
  void On(const Welcome& welcome);
  void On(const Answer& answer);
  void On(const RoomList& list);
  void On(const Joined& entered);
  void On(const Left&);
  void On(const PlayerJoined& came);
  void On(const PlayerLeft& went);
  void On(const PropertiesChanged& changed);
  void On(const PlayerChanged& changed);
  void On(const TimeReply& time);
  void On(const RoomEvent& event) { eventReceived(event); }
  void On(const MakeView& make) { MakeCopy(make.view); }
  void On(const RemoveView& remove);
  void On(const Call& call);
  void On(const Stream& stream);
  void On(const DataReply& data) { dataReceived(data); }

  void GoOffline(bool byPlayer);
  void GiveUpJoining();
  void DestroyOthersViews();
  void MakeCopy(const RoomView& view);
  void SyncClock();
  void SendStreams();

  State state = State::Offline, stateBeforeJoin = State::Connected;
  Connection connection;
  std::unique_ptr<RoomLink> link;
  std::string region, lobby;
  CurrentRoom room;
  Json playerProperties = Json::object();
  RoomList partialList;  // the part of a list that has arrived so far
  int number = 0;        // of the player in the room
  int lastView = 0;      // number of the view that this player created last, below `viewNumbers`
  int playersInRooms = 0;
  std::map<int, engine::Ref<NetView>> views;
  double clockOffset = 0;      // seconds from the device's clock to the shared one
  double syncRoundTrip = 0;    // seconds; of the measurement that `clockOffset` comes from
  double latestRoundTrip = 0;  // seconds; of the latest measurement
  double nextTimeRequest = 0, nextStream = 0, joinStarted = INFINITY;  // real time
  bool isReturning = false;  // the latest request for a room is for a slot that was kept for the player
  int givenUpRequests = 0;   // for a room, which the service hasn't finished yet; see GiveUpJoining()
  bool hasLeft = false;      // the service has confirmed the latest LeaveRoom()
  double messageTime = 0;    // real time at which the current message arrived
  int timeRequests = 0;      // sent since it connected
};

}  // namespace services::rooms
