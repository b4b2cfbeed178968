#pragma once
#include <ctime>
#include <unordered_map>

#include "services/rooms/SharedData.h"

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
class RoomHall {
 public:
  using Peer = uint32_t;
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

  static constexpr int maxMessages = 100;               // per second from one player; others wait
  static constexpr size_t maxWaitingSize = 256 * 1024;  // bytes of one player's waiting messages
  // Processor time in seconds that counts as another message. Nearly all messages take far less, but whatever players
  // send, each of them can only take a twentieth of the service's time.
  static constexpr double timePerMessage = 0.0005;
  std::clock_t (*processorTime)() = std::clock;  // tests that don't measure it replace it
  // When a player causes this many bytes to be sent, that counts as another message.
  static constexpr size_t bytesPerMessage = 8192;
  static constexpr size_t questionsPerMessage = 20;  // this many questions for data count as another message
  // Smallest number of bytes to count for a sent message, since each has a cost.
  static constexpr size_t minBytesSent = 500;
  // Limits for all players of one address together. RoomServer calculates them from its setting `mostOfAddress`, so
  // these values are only used where there is no network, as in tests.
  int maxMessagesPerAddress = 2000;  // per second; beyond it, those of players who send more than their share wait
  size_t maxRoomsPerAddress = 400;
  int newIdsPerAddress = 100;                   // per ten minutes
  static constexpr double greetingTimeout = 5;  // seconds within which a player has to send Hello
  static constexpr int guessCost = 10;          // messages; see CountGuess()
  static constexpr int maxViews = 8;            // of one player, or of the room itself
  static constexpr size_t maxNameLength = 128;
  static constexpr size_t maxSubscriptions = 1000;            // nodes that one player listens to
  static constexpr size_t maxRoomsPerPlayer = 3;              // empty rooms that one player has created
  static constexpr size_t maxReservedSlots = 3;               // per player, in rooms that they have left
  size_t maxRooms = 5000;                                     // fewer than `maxListed` in RoomClient.cpp
  static constexpr size_t maxPropertiesPerAddress = 4 << 20;  // bytes for the properties of all its rooms
  static constexpr size_t maxNewRoomSize = 32 * 1024;         // bytes for the properties of a new room
  static constexpr size_t maxLobbyProperties = 16;            // of one room
  static constexpr size_t maxShownPerAddress = 48 * 1024;  // bytes that its rooms show in a list; others are left out
  static constexpr size_t maxFilterLength = 128;           // of a search, which applies it to all rooms of a lobby
  static constexpr size_t maxMemberValueSize = 256;  // bytes of the value of a property to which a PropertyRule applies
  static constexpr size_t maxPlayerSize = 2048;      // bytes of a player's properties
  static constexpr size_t maxPlayerMemory = 8192;    // the same, in memory
  size_t maxIds = 100'000;                           // ids that are remembered, with their keys
  static constexpr int maxKeepTime = 600'000;        // milliseconds that a slot or an empty room is kept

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
    int number = 0;                              // in the room
    Json properties = Json::object();            // for every room that the player enters
    std::map<int, std::string> subscriptions;    // paths that the player listens to, by the request's number
    std::vector<DataAnswer> answers;             // are sent once the data is stored
    int messages = 0;                            // in this second, with everything else that counts as messages
    size_t sent = 0;                             // bytes sent because of the player, not yet counted as messages
    double second = 0;                           // beginning of the second in which messages are counted
    std::map<const Client*, size_t> fromOthers;  // bytes that each has sent to the player since `fromOthersSince`
    double fromOthersSince = 0;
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
  static void Charge(Client& client, size_t bytes);
  void CountFromOthers(Client& receiver, size_t bytes);
  int TimeCost() const;  // messages that the processor time since `began` counts as
  bool HasShareLeft(Client& client);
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
  DataAnswer AnswerTo(const Sender& from, const DataQuestion& question);
  void StopListening(Peer peer, Client& client, int number);
  std::optional<int> SubscriptionOf(Peer peer, const std::string& path) const;
  void TellListeners();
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
    double seen = 0;    // when it was last used
    int messages = 0;   // of the previous connection
    double second = 0;  // beginning of the second in which they were counted
    int guesses = 0;    // names of rooms that they have tried since `guessesSince`
    double guessesSince = 0;
    std::vector<RoomKey> reservedSlots;  // rooms that keep a slot for the player, the latest last
  };
  struct AddressStats {  // all players of one address
    int connected = 0;
    int newIds = 0, guesses = 0;  // that came after `since`
    double since = 0;
    int messages = 0;   // of all of them
    double second = 0;  // beginning of the second in which they are counted
  };
  std::unordered_map<std::string, KnownId> ids;  // players who have connected before
  // By path: the listening players, and the numbers of their requests.
  std::unordered_map<std::string, std::set<std::pair<Peer, int>>> listeners;
  std::map<Address, AddressStats> addresses;
  // The sender of the message being read. Whatever is sent because of it counts towards the sender's limit.
  Client* chargedClient = nullptr;
  std::clock_t began = 0;    // processor time before that message was read
  double now = 0;            // seconds, see SetTime()
  double lobbiesToldAt = 0;  // when players in lobbies last got changes
  int warnings = 0;          // since then
  double changesToldAt = 0;  // when listeners last got changed data
  Peer lastHandled = 0;      // the player whose waiting messages were read last
};

}  // namespace services::rooms
