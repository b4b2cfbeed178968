#pragma once
#include "services/rooms/SharedDataAccess.h"

namespace services::rooms {

// Lets players other than the master change the properties of a room whose names begin with `prefix`.
struct PropertyRule {
  std::string prefix;
  enum class Right : uint8_t {
    OwnName,  // PREFIX-ID: set by the player with that id; the master can delete it
    // PREFIX-VIEW: contains the id of the player who has claimed the view with that number, or is empty. The view's
    // owner may clear or delete the property. Others may enter their own id while it is empty, and remove that again.
    // Their next claim clears the earlier one. If the player who is named there has left, the master may delete it.
    ClaimOfView,
  } right;
};

// Contains all rooms of a service, and enforces what players may do in them. It identifies players by connection
// numbers, and sends messages through `send`. RoomServer connects it to the network.
//
// Players don't have to trust each other: whatever exceeds a limit has to wait or is refused, or the player is
// disconnected. Since new ids cost nothing, whatever outlives a connection is also counted per key and per address.
// This protects players from a few strangers, not from a flood out of hundreds of connections. The attacks in
// tests/game/driving/liverace/Strangers.h stay just below these limits.
class RoomHall : public RoomLimits {
 public:
  using Peer = SharedDataAccess::Peer;
  using Address = uint32_t;                 // 0: unknown, as in tests; has no limits
  enum class Delivery { Reliable, Quick };  // Quick: may get lost or arrive out of order

  std::function<void(Peer, std::string_view bytes, Delivery)> send;
  // Disconnects a player. Must not call Disconnected() itself, because the hall still uses the player.
  std::function<void(Peer)> drop;
  std::unique_ptr<SharedData> data;  // null: this service stores nothing for players

  explicit RoomHall(std::vector<PropertyRule> rules = {}, std::string region = "local");
  void Connected(Peer peer, Address address = 0);
  void Disconnected(Peer peer);
  void Received(Peer peer, std::string_view bytes);
  void SetTime(double seconds) { now = seconds; }  // on the clock that all players share
  void Step(double time);                          // also sets it
  void Warn(Peer peer, std::string_view what);

  bool Empty() const { return clients.empty() && rooms.empty(); }
  int PlayersInRooms(const std::string& version) const;

 private:
  struct Member : RoomPlayer {
    std::optional<Peer> peer;  // empty while inactive
    double since = 0;          // when the member became inactive
  };
  struct Room {
    Create options;
    std::string version, maker;  // maker: key of the player who created it
    Address address = 0;         // of the maker
    Json properties, shown;      // shown: those that lobbies show
    size_t size = 0;             // of the properties, in memory
    size_t shownSize = 0;        // of those that lobbies show, in a message
    std::map<int, Member> members;
    std::map<int, RoomView> views;
    int master = 0;      // number of the player who is the master; 0 while nobody is online
    int lastNumber = 0;  // number of the player who joined last
    double emptySince = 0;
    bool announced = false;          // lobbies have its current state
    double announcedAt = -INFINITY;  // when they last got it
    int MaxPlayers() const { return options.maxPlayers ? options.maxPlayers : maxPlayersInRoom; }
    // Limit for `shownSize`: an id for each player, as live races list them, and some more.
    size_t MaxShownSize() const { return 2048 + 48 * size_t(options.maxPlayers); }
  };
  struct Client {
    std::string challenge, user, key, nickname, version, lobby;
    Address address = 0;
    double since = 0;  // when it connected
    bool inLobby = false;
    Room* room = nullptr;
    int number = 0;                    // in the room
    Json properties = Json::object();  // for every room that the player enters
    MessageLimits::Usage usage;
    std::deque<std::string> waiting;  // messages for which the player has no share left in this second
    size_t waitingSize = 0;           // bytes, and minBytesSent for each
    bool expelled = false;            // is being disconnected, so nothing that they send counts any more
  };
  using RoomKey = std::pair<std::string, std::string>;  // version and name
  struct Sender {                                       // the player whose message is being read
    Peer peer;
    Client& client;
  };

  template <class Message>
  void Send(Peer peer, const Message& message) {
    SendPacked(peer, Pack(message), Delivery::Reliable);
  }
  void SendPacked(Peer peer, std::string_view bytes, Delivery delivery);
  void Handle(const Sender& from, std::string_view bytes);
  void HandleWaiting();
  void SendToRoom(const Room& room, std::string_view bytes, int except = 0, Delivery delivery = Delivery::Reliable);
  void Refuse(const Sender& from, RoomRequest operation, Refusal why);
  void Expel(Peer peer, std::string_view why);

  void Read(const Sender& from, const Packet& packet);
  void On(const Sender& from, const Hello& hello);
  void On(const Sender& from, const EnterLobby& enter);
  void On(const Sender& from, const Search& search);
  void On(const Sender& from, const Create& create);
  void On(const Sender& from, const Join& join);
  void On(const Sender& from, const JoinAny& join);
  void On(const Sender& from, const Leave& leave);
  void On(const Sender& from, const SetProperties& set);
  void On(const Sender& from, const SetPlayer& set);
  void On(const Sender& from, RoomEvent event);
  void On(const Sender& from, const MakeView& make);
  void On(const Sender& from, const RemoveView& remove);
  void On(const Sender& from, Call call);
  void On(const Sender& from, const Stream& stream);
  void On(const Sender& from, const TimeRequest& ask);
  void On(const Sender& from, const DataRequest& ask);

  void Enter(const Sender& from, Room& room, Member& member);
  Member& AddMember(const Sender& from, Room& room);
  void GoInactive(Room& room, int number);
  void Remove(Room& room, int number);  // for good, together with the player's views
  void DropLeftovers(Room& room);
  static void Measure(Room& room);  // updates `shown` and the sizes after the properties have changed
  void ChooseMaster(Room& room);
  void DropEmptyRooms();
  void Unlist(const Room& room);
  void ShowLobby(const Sender& from);
  bool IsDue(const Room& room) const;
  void TellLobbies();
  int SendList(Peer peer, RoomList list);  // returns how many messages it took
  void SendDataAnswers();
  bool CountGuess(const Sender& from, RoomRequest operation);
  bool MakeSpaceForRoom(const Client& maker, size_t size);  // size: of its properties, in memory
  // Whether all rooms of an address could have this size. Such rooms are always allowed, or a few large ones would keep
  // others at the address from playing.
  bool IsSmall(size_t size) const { return size * maxRoomsPerAddress <= maxPropertiesPerAddress; }
  bool LimitRooms(size_t maxCount, size_t maxSize, const std::function<bool(const Room&)>& counts);
  void KeepSlot(Room& room, const std::string& user);
  Refusal ClaimId(const std::string& id, const std::string& key, Address address);
  void ExpelPredecessors(Peer newPeer, const Hello& hello);
  bool CountNewId(Address address);
  void Remember(const Client& client);
  void ForgetOldIds();
  static RoomInfo Describe(const Room& room);
  static Json ShownOf(const Create& options, const Json& properties);
  // For players who have no slot in the room yet. None: they may enter.
  static Refusal WhyClosedTo(const Room& room, const std::string& user);
  static bool IsExpected(const Room& room, const std::string& user);
  static bool IsOpenFor(const Room& room, const std::string& user);
  static bool AreProperties(const Json& json);
  Json PropertiesOfMaster(const Json& all) const;  // those that only the master may set
  bool LeavesSpace(const Json& properties) const;
  std::vector<Room*> RoomsFor(const Client& client, const std::string& lobby, const std::string& filter);
  const PropertyRule* RuleOf(const std::string& key) const;  // null: only the master may set the property
  bool MayChange(const Room& room, const Member& who, const std::string& key, const Json& value) const;
  bool MayClaim(const Room& room, const Member& who, const std::string& view, const Json& old, const Json& value) const;
  void AdjustClaims(const Room& room, const std::string& user, Json& changes) const;
  static bool Controls(const Room& room, int number, const RoomView& view);
  void Deliver(const Room& room, int sender, To to, int player, int owner, std::string_view bytes);

  const std::vector<PropertyRule> rules;
  const std::string region;
  std::map<Peer, Client> clients;
  std::map<RoomKey, Room> rooms;
  std::vector<std::pair<RoomKey, std::string>> removedRooms;  // rooms to remove from the lists, with their lobbies
  struct KnownId {
    std::string key;
    double seen = 0;             // when it was last used
    MessageLimits::Count count;  // of the previous connection
    int guesses = 0;             // names of rooms that they have tried since `guessesSince`
    double guessesSince = 0;
    std::vector<RoomKey> reservedSlots;  // rooms that keep a slot for the player, the latest last
  };
  struct AddressStats {  // all players of one address
    MessageLimits::AddressUsage usage;
    int newIds = 0, guesses = 0;  // that came after `since`
    double since = 0;
  };
  std::unordered_map<std::string, KnownId> ids;  // players who have connected before
  std::map<Address, AddressStats> addresses;
  MessageLimits messageLimits{*this};
  SharedDataAccess dataAccess{messageLimits};
  double now = 0;            // seconds, see SetTime()
  double lobbiesToldAt = 0;  // when players in lobbies last got changes
  int warnings = 0;          // since then
  Peer lastHandled = 0;      // the player whose waiting messages were read last
};

}  // namespace services::rooms
