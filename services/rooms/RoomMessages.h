#pragma once
#include "engine/base/Members.h"

// The protocol between players and the room service: a record for each kind of message, in binary form. A room connects
// the players of an online match or race. One of them is its master, who controls what belongs to no single player. A
// view is an object that everybody in the room sees. Messages identify players and views by number. Properties can be
// any flat JSON. Long texts may be rejected.
namespace services::rooms {

using engine::Json;

inline constexpr size_t maxMessageSize = 32 * 1024;     // bytes
inline constexpr size_t maxPropertiesSize = 64 * 1024;  // bytes, of one room
// bytes that the service may send at once: enough for a full room with all its views
inline constexpr size_t maxAnswerSize = 1024 * 1024;
inline constexpr size_t maxListLength = 512;       // elements of a list or a record; longer ones are rejected
inline constexpr int maxPlayersInRoom = 255;       // including offline players whose slots are kept
static_assert(maxPlayersInRoom <= maxListLength);  // Joined lists them
inline constexpr int viewNumbers = 1000;           // player N has the views N · viewNumbers + 1, + 2, …

// Sent as a number, even between programs of different versions, so add new kinds at the end, before Count. The same
// goes for the other enumerations.
enum class Kind : uint8_t {
  // from a player: each is listed in RoomHall::Read
  Hello,
  EnterLobby,
  Search,
  Create,
  Join,
  JoinAny,
  Leave,
  SetProperties,
  SetPlayer,
  RoomEvent,
  MakeView,
  RemoveView,
  Call,
  Stream,
  TimeRequest,
  DataRequest,
  // from the service: each has to be listed in RoomClient::Read, otherwise it is ignored
  Challenge,
  Welcome,
  Answer,
  RoomList,
  Joined,
  Left,
  PlayerJoined,
  PlayerLeft,
  PropertiesChanged,
  PlayerChanged,
  TimeReply,
  DataReply,
  Count
};

// The request that an answer refers to. The numbers have no meaning, but all versions of the program use them, so they
// must stay.
enum class RoomRequest : uint8_t { Connect = 1, Join = 2, Create = 3, JoinAny = 4, SetProperties = 252 };

enum class Refusal : uint8_t {
  None,
  NotAllowed,
  NoSuchRoom,
  Full,
  Closed,
  NameTaken,
  MustRejoin,  // a player with a slot in the room has to rejoin, and only they can
  NotAsExpected,
  AnotherKey,  // the id belongs to somebody else
  TooMany,     // there are too many rooms, new players, or names that were tried
  Unreadable,  // from the client itself: the answer couldn't be read, or didn't arrive
};

struct RoomInfo {  // as the lobby shows it
  std::string name;
  int players = 0, maxPlayers = 0;
  bool open = true, visible = true;
  bool removed = false;  // from the list
  Json properties = Json::object();
};
FIELDS(RoomInfo, name, players, maxPlayers, open, visible, removed, properties)

struct RoomPlayer {
  int number = 0;
  std::string user, nickname;
  bool inactive = false;  // offline, but their slot is kept
  Json properties = Json::object();
};
FIELDS(RoomPlayer, number, user, nickname, inactive, properties)

struct RoomView {  // an object that all players see
  int id = 0;
  int owner = 0;     // number of the player who controls it; 0: the master
  std::string from;  // id of the template
  engine::vec3 position{0};
  engine::vec4 rotation{0, 0, 0, 1};
};
FIELDS(RoomView, id, owner, from, position, rotation)

// --- From a player

struct Hello {
  static constexpr Kind kind = Kind::Hello;
  std::string user, nickname, version;  // only players with the same version meet
  std::string key;                      // public key, in base64
  std::string signature;                // of the challenge, in base64
};
FIELDS(Hello, user, nickname, version, key, signature)

struct EnterLobby {
  static constexpr Kind kind = Kind::EnterLobby;
  std::string lobby;
};
FIELDS(EnterLobby, lobby)

// The property of a room that lists the ids of players who may enter. If it is missing, everybody may.
inline constexpr const char* onlyForKey = "onlyFor";

// As a filter, followed by the name of a room, this finds the room even if it isn't listed.
inline constexpr std::string_view searchByName = "name = ";

struct Search {  // a single search, by comparisons such as "C0 >= 850 AND C0 <= 1150", or by name
  static constexpr Kind kind = Kind::Search;
  std::string lobby, filter;
};
FIELDS(Search, lobby, filter)

struct Create {
  static constexpr Kind kind = Kind::Create;
  std::string name, lobby;  // if the name is empty, the service chooses one
  int maxPlayers = 0;       // 0: as many as a room can hold
  bool open = true;         // whether more players may enter
  bool visible = true;      // whether lobbies list the room; otherwise it can only be found by name
  int playerTtl = 0;        // milliseconds that an offline player's slot is kept; negative: as long as the room exists
  int emptyTtl = 0;         // milliseconds that an empty room is kept
  // Names of the properties that lobbies show.
  std::vector<std::string> lobbyProperties;
  Json properties = Json::object();
};
FIELDS(Create, name, lobby, maxPlayers, open, visible, playerTtl, emptyTtl, lobbyProperties, properties)

struct Join {
  static constexpr Kind kind = Kind::Join;
  std::string name;
  bool again = false;  // return to the slot that was kept for the player
};
FIELDS(Join, name, again)

struct JoinAny {  // joins a room whose lobby properties equal these and match the filter
  static constexpr Kind kind = Kind::JoinAny;
  std::string lobby, filter;
  Json properties = Json::object();
  // Created if no room fits. The service does both in one step, so that two players who search at the same time meet.
  std::optional<Create> otherwise;
};
FIELDS(JoinAny, lobby, filter, properties, otherwise)

struct Leave {
  static constexpr Kind kind = Kind::Leave;
  bool forGood = true;
};
FIELDS(Leave, forGood)

struct SetProperties {  // null deletes a property; nothing changes unless all have their expected values
  static constexpr Kind kind = Kind::SetProperties;
  Json properties = Json::object(), expected = Json::object();
};
FIELDS(SetProperties, properties, expected)

struct SetPlayer {
  static constexpr Kind kind = Kind::SetPlayer;
  std::string nickname;
  Json properties = Json::object();
};
FIELDS(SetPlayer, nickname, properties)

enum class To : uint8_t { Others, All, Master, Owner, Player };

struct RoomEvent {  // the service passes it on with the sender's number
  static constexpr Kind kind = Kind::RoomEvent;
  int code = 0;
  Json content;
  To to = To::Others;  // To::Owner reaches nobody: an event has no view
  int player = 0;      // for To::Player; on arrival, the sender
};
FIELDS(RoomEvent, code, content, to, player)

struct MakeView {
  static constexpr Kind kind = Kind::MakeView;
  RoomView view;
};
FIELDS(MakeView, view)

struct RemoveView {
  static constexpr Kind kind = Kind::RemoveView;
  int id = 0;
};
FIELDS(RemoveView, id)

struct Call {
  static constexpr Kind kind = Kind::Call;
  int view = 0;
  std::string function;
  Json arguments = Json::array();
  To to = To::Others;
  int player = 0;   // for To::Player; on arrival, the caller
  double time = 0;  // time of the call, on the service's clock
};
FIELDS(Call, view, function, arguments, to, player, time)

struct Stream {  // may get lost or arrive out of order, so each has a number
  static constexpr Kind kind = Kind::Stream;
  int view = 0;
  uint32_t number = 0;
  double time = 0;
  Json values = Json::array();
};
FIELDS(Stream, view, number, time, values)

struct TimeRequest {
  static constexpr Kind kind = Kind::TimeRequest;
  double asked = 0;  // on the player's clock
};
FIELDS(TimeRequest, asked)

// Requests for data that players leave for each other, see SharedData. A message can contain several.
struct DataQuestion {
  enum class Act : uint8_t { Read, Write, Delete, Listen, StopListening } act = Act::Read;
  int number = 0;  // returned with the answer; for listeners, also with each change
  std::string path;
  Json value;
};
FIELDS(DataQuestion, act, number, path, value)

struct DataRequest {
  static constexpr Kind kind = Kind::DataRequest;
  std::vector<DataQuestion> questions;
};
FIELDS(DataRequest, questions)

// --- From the service

// Random text that the player has to sign, to prove that their id belongs to them.
struct Challenge {
  static constexpr Kind kind = Kind::Challenge;
  std::string number;
};
FIELDS(Challenge, number)

struct Welcome {
  static constexpr Kind kind = Kind::Welcome;
  std::string region;
};
FIELDS(Welcome, region)

struct Answer {
  static constexpr Kind kind = Kind::Answer;
  RoomRequest operation = RoomRequest::Connect;
  Refusal refusal = Refusal::None;
};
FIELDS(Answer, operation, refusal)

struct RoomList {
  static constexpr Kind kind = Kind::RoomList;
  std::string lobby;
  // Whether the list is complete, like the first one and the results of a search. Others contain changes.
  bool whole = false;
  bool more = false;  // the rest follows in the next message; the client joins them
  std::vector<RoomInfo> rooms;
};
FIELDS(RoomList, lobby, whole, more, rooms)

struct Joined {
  static constexpr Kind kind = Kind::Joined;
  std::string name;
  int maxPlayers = 0;
  int playerTtl = 0;  // milliseconds, as in Create
  int number = 0;     // of the player who has joined
  int master = 0;     // number of the master
  Json properties = Json::object();
  std::vector<RoomPlayer> players;
  std::vector<RoomView> views;
};
FIELDS(Joined, name, maxPlayers, playerTtl, number, master, properties, players, views)

struct Left {
  static constexpr Kind kind = Kind::Left;
  std::string room;
};
FIELDS(Left, room)

struct PlayerJoined {
  static constexpr Kind kind = Kind::PlayerJoined;
  RoomPlayer player;
};
FIELDS(PlayerJoined, player)

struct PlayerLeft {
  static constexpr Kind kind = Kind::PlayerLeft;
  int number = 0;
  int master = 0;  // number of the master from now on
  bool inactive = false;
};
FIELDS(PlayerLeft, number, master, inactive)

struct PropertiesChanged {
  static constexpr Kind kind = Kind::PropertiesChanged;
  Json properties = Json::object();
};
FIELDS(PropertiesChanged, properties)

struct PlayerChanged {
  static constexpr Kind kind = Kind::PlayerChanged;
  int number = 0;
  std::string nickname;
  Json properties = Json::object();
};
FIELDS(PlayerChanged, number, nickname, properties)

struct TimeReply {
  static constexpr Kind kind = Kind::TimeReply;
  double asked = 0;  // copied from the request
  double time = 0;   // on the service's clock
  int playersInRooms = 0;
};
FIELDS(TimeReply, asked, time, playersInRooms)

struct DataAnswer {
  int number = 0;
  bool done = false;     // false: not allowed, invalid or not stored
  Json value;            // null: there is no such node
  bool changes = false;  // only for the service: the answer confirms a change, which also has to be stored
};
FIELDS(DataAnswer, number, done, value)

struct DataReply {
  static constexpr Kind kind = Kind::DataReply;
  std::vector<DataAnswer> answers;
};
FIELDS(DataReply, answers)

// --- Binary form

std::string Pack(Kind kind, const Json& record);
template <class Message>
std::string Pack(const Message& message) {
  return Pack(Message::kind, engine::ToJson(message));
}

struct Packet {
  Kind kind;
  Json record;

  // Returns nothing if a member has the wrong type.
  template <class Message>
  std::optional<Message> As() const {
    Message message;
    if (!engine::FromJson(record, message).empty()) return {};
    return message;
  }
  // If this is one of the given messages, passes it to `take` and returns true. `take` gets an empty optional if a
  // member has the wrong type.
  template <class... Messages, class F>
  bool Read(F&& take) const {
    return ((kind == Messages::kind && (take(As<Messages>()), true)) || ...);
  }
};

// Maximum nesting of messages. The deepest ones reach these limits: if you add a deeper one, raise them.
inline constexpr int depthFromPlayers = 5;
inline constexpr int depthFromService = 6;
// Returns nothing if this isn't a packed message. Rejects deeply nested and long lists while reading them, because a
// stranger could crash the program with them.
std::optional<Packet> Unpack(std::string_view bytes, int maxDepth);

bool IsStream(std::string_view bytes);  // without reading the whole message

void Merge(Json& properties, const Json& changes);  // null deletes a property
size_t PackedSize(const Json& json);                // bytes
size_t MemorySize(const Json& json);  // approximate bytes in memory, where small values take far more than when packed

// Divides a list into parts that fit into a message. There is at least one, even if the list is empty.
template <class T>
std::vector<std::vector<T>> Divide(std::vector<T> list, size_t maxCount = maxListLength) {
  std::vector<std::vector<T>> parts(1);
  size_t size = 0;
  for (T& one : list) {
    const size_t more = PackedSize(engine::ToJson(one));
    if (!parts.back().empty() && (size + more > maxMessageSize || parts.back().size() == maxCount)) {
      parts.emplace_back();
      size = 0;
    }
    size += more;
    parts.back().push_back(std::move(one));
  }
  return parts;
}

// Whether the whole numbers in `properties` match "NAME >= 5 AND NAME < 9 AND …". Returns false for any other text.
bool Fits(const Json& properties, std::string_view filter);

}  // namespace services::rooms
