#pragma once
#include <unordered_map>

#include "services/rooms/SharedData.h"

namespace services::rooms {

// Lets players other than the master change certain properties of a room, by the beginning of the property's name.
struct PropertyRule {
  std::string prefix;
  enum class Right : uint8_t {
    OwnName,      // PREFIX-ID: the player with that id sets it
    ClaimOfView,  // PREFIX-VIEW: the view's owner may empty or delete it. Others may put their id into an empty one and
                  // take it out again, and delete one that names them or a player who has left
  } right;
};

// All rooms of one service and what is allowed in them. It knows players by connection numbers and sends through
// `send`; RoomServer brings both to the network. Nobody has to trust another player: one who breaks a limit is dropped.
// Since ids cost nothing, what outlives a connection is counted for each key and for each address as well. The attacks
// in tests/game/driving/liverace/Strangers.h stay just below these limits, and have to follow when one is changed.
class RoomHall {
 public:
  using Peer = uint32_t;
  using Address = uint32_t;             // 0: unknown, as in tests; has no limits of its own
  enum class Delivery { Safe, Quick };  // Quick: may be lost or overtaken

  std::function<void(Peer, std::string_view bytes, Delivery)> send;
  std::function<void(Peer)> drop;    // `Disconnected` follows, but never from within: the hall still uses the player
  std::unique_ptr<SharedData> data;  // none: this service keeps nothing for players

  explicit RoomHall(std::vector<PropertyRule> rules = {}, std::string region = "local");
  void Connected(Peer peer, Address address = 0);
  void Disconnected(Peer peer);
  void Received(Peer peer, std::string_view bytes);
  void Step(double now);  // seconds on the clock that all players share

  bool Empty() const { return clients.empty() && rooms.empty(); }
  int PlayersInRooms(const std::string& version) const;

  static constexpr int mostMessages = 100;        // a second, from one player
  static constexpr size_t sentForMessage = 8192;  // bytes sent to anybody because of him that count as one more
  static constexpr size_t leastSent = 500;        // bytes that the shortest of them counts as: each costs the service
  // Limits for all players of one address. RoomServer works them out anew from its setting `mostOfAddress`: these
  // numbers only count where there is no network, as in tests.
  int mostMessagesOfAddress = 2000;  // a second; beyond it, those who ask for more than their share are dropped
  size_t mostRoomsOfAddress = 400;
  int newIdsOfAddress = 100;                     // in ten minutes
  static constexpr double greetingPatience = 5;  // seconds
  static constexpr int costOfWrongName = 10;     // messages, so that private rooms can't be found by guessing
  static constexpr int mostViews = 8;            // of one player
  static constexpr size_t longestName = 128;
  static constexpr size_t mostHeard = 1000;            // nodes that one player listens to
  static constexpr size_t mostRoomsOfOne = 3;          // living rooms that one player has made
  static constexpr size_t mostPlacesKept = 3;          // for one player, in rooms that he has left
  size_t mostRooms = 5000;                             // fewer than `mostListed` in RoomClient.cpp
  static constexpr size_t largestOfAddress = 4 << 20;  // bytes that the properties of its rooms take
  static constexpr size_t largestNewRoom = 32 * 1024;  // bytes, likewise
  static constexpr size_t largestOfMember = 256;       // bytes that a member other than the master sets at once
  static constexpr size_t largestPlayer = 2048;        // bytes of a player's properties
  static constexpr size_t largestPlayerKept = 8192;    // and in memory
  size_t mostIds = 100'000;                            // that are remembered, with their keys
  static constexpr int longestLife = 600'000;          // milliseconds that a place or an empty room is kept

 private:
  struct Member : RoomPlayer {
    std::optional<Peer> peer;  // none while inactive
    double since = 0;          // inactive
  };
  struct Room {
    Create options;
    std::string version, maker;  // maker: key of the player who made it
    Address address = 0;         // of the maker
    Json properties;
    size_t size = 0;  // of the properties, in memory
    std::map<int, Member> members;
    std::map<int, RoomView> views;
    int master = 0, lastNumber = 0;
    double emptySince = 0;
    bool listed = false;  // lobbies know its present state
    int MostPlayers() const { return options.maxPlayers ? options.maxPlayers : mostPlayers; }
    // Bytes of the properties that the lobby shows: an id for each player, as live races list them, and some more.
    size_t MostShown() const { return 2048 + 48 * size_t(options.maxPlayers); }
  };
  struct Client {
    std::string challenge, user, key, nickname, version, lobby;
    Address address = 0;
    double since = 0;  // connected
    bool inLobby = false;
    Room* room = nullptr;
    int number = 0;                    // in the room
    Json properties = Json::object();  // that he brings into each room
    std::map<int, std::string> hears;  // paths, by the numbers of his questions
    std::vector<DataAnswer> answers;   // that wait until the data is stored
    int messages = 0;
    size_t sent = 0;    // bytes sent because of him, not yet counted as messages
    double second = 0;  // in which they were counted
  };
  using RoomKey = std::pair<std::string, std::string>;  // version and name
  struct Speaker {                                      // the player whose message is being read
    Peer peer;
    Client& client;
  };

  template <class Message>
  void Send(Peer peer, const Message& message) {
    Pass(peer, Pack(message), Delivery::Safe);
  }
  void Pass(Peer peer, std::string_view bytes, Delivery delivery);
  static void Charge(Client& client, size_t bytes);
  bool AsksForTooMuch(const Client& client, int messages);  // these have just been counted for him
  void SendToRoom(const Room& room, std::string_view bytes, int except = 0, Delivery delivery = Delivery::Safe);
  void Refuse(const Speaker& from, RoomRequest operation, Refusal why);
  void Expel(Peer peer, std::string_view why);

  void Read(const Speaker& from, const Packet& packet);
  void On(const Speaker& from, const Hello& hello);
  void On(const Speaker& from, const EnterLobby& enter);
  void On(const Speaker& from, const Search& search);
  void On(const Speaker& from, const Create& create);
  void On(const Speaker& from, const Join& join);
  void On(const Speaker& from, const JoinAny& join);
  void On(const Speaker& from, const Leave& leave);
  void On(const Speaker& from, const SetProperties& set);
  void On(const Speaker& from, const SetPlayer& set);
  void On(const Speaker& from, Tell tell);
  void On(const Speaker& from, const MakeView& make);
  void On(const Speaker& from, const RemoveView& remove);
  void On(const Speaker& from, Call call);
  void On(const Speaker& from, const Stream& stream);
  void On(const Speaker& from, const AskTime& ask);
  void On(const Speaker& from, const AskData& ask);

  void Enter(const Speaker& from, Room& room, Member& member);
  Member& AddMember(const Speaker& from, Room& room);
  void GoInactive(Room& room, int number);
  void Remove(Room& room, int number);  // for good, with his views
  void ChooseMaster(Room& room);
  void DropEmptyRooms();
  void Unlist(const Room& room);
  void ShowLobby(const Speaker& from);
  void TellLobbies();
  int SendList(Peer peer, RoomList list);  // returns how many messages it took
  DataAnswer Ask(const Speaker& from, const DataQuestion& question);
  void StopListening(Peer peer, Client& client, int number);
  std::optional<int> HeardAs(Peer peer, const std::string& path) const;
  void TellListeners();
  void AnswerAboutData();
  bool MakeRoomFor(const Client& maker);
  bool KeepFewer(size_t most, size_t largest, const std::function<bool(const Room&)>& counts);
  void KeepPlace(Room& room, const std::string& user);
  bool MayBeNew(Address address);
  void Remember(const Client& client);
  void ForgetOldIds();
  RoomInfo Describe(const Room& room) const;
  // For somebody who has no place in it yet. None: he may enter.
  static Refusal WhyClosedTo(const Room& room, const std::string& user);
  static bool IsExpected(const Room& room, const std::string& user);
  static bool IsOpenFor(const Room& room, const std::string& user);
  std::vector<Room*> RoomsOf(const Client& client, const std::string& lobby, const std::string& filter);
  bool MayChange(const Room& room, const Member& who, const std::string& key, const Json& value) const;
  bool MayClaim(const Room& room, const Member& who, const std::string& view, const Json& old, const Json& value) const;
  static bool Controls(const Room& room, int number, const RoomView& view);
  void Deliver(const Room& room, int sender, To to, int player, int owner, std::string_view bytes);

  const std::vector<PropertyRule> rules;
  const std::string region;
  std::map<Peer, Client> clients;
  std::map<RoomKey, Room> rooms;
  std::vector<std::pair<RoomKey, std::string>> gone;  // rooms to take off the lists, with their lobbies
  struct KnownId {
    std::string key;
    double seen = 0;              // when it was last used
    int messages = 0;             // of the connection before
    double second = 0;            // in which they were counted
    std::vector<RoomKey> places;  // that are kept for him, the latest last
  };
  struct Neighbours {  // all players of one address
    int connected = 0;
    int newIds = 0;  // that came after `since`
    double since = 0;
    int messages = 0;   // of all of them
    double second = 0;  // in which they were counted
  };
  std::unordered_map<std::string, KnownId> ids;                               // of everybody who has been here
  std::unordered_map<std::string, std::set<std::pair<Peer, int>>> listeners;  // by path; with their numbers
  std::map<Address, Neighbours> addresses;
  Client* speaker = nullptr;  // whose message is being read
  double now = 0, lobbiesTold = 0, changesTold = 0;
};

}  // namespace services::rooms
