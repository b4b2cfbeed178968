#pragma once
#include "engine/base/Members.h"

// What players and the room service say to each other: a record for each kind of message, packed in binary form.
namespace services::rooms {

using engine::Json;

// Enumerators travel as numbers, also between programs of different ages: new ones go to the end, in Kind before Count.
// Messages name players and views by their numbers. Long texts may be refused; properties are any flat JSON.
inline constexpr size_t largestMessage = 32 * 1024;     // bytes
inline constexpr size_t largestProperties = 64 * 1024;  // bytes, of one room
inline constexpr size_t largestAnswer = 1024 * 1024;    // bytes: a full room with all that its players show
inline constexpr size_t longestList = 512;              // members of one list or record: longer ones are not read
inline constexpr int mostPlayers = 255;                 // in a room, those who may come back included
static_assert(mostPlayers <= longestList);              // Joined lists them
inline constexpr int viewNumbers = 1000;                // a player's views are number · viewNumbers + 1, + 2, …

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
  Tell,
  MakeView,
  RemoveView,
  Call,
  Stream,
  AskTime,
  AskData,
  // from the service: each is listed in RoomClient::Read, or nobody notices it
  Challenge,
  Welcome,
  Answer,
  RoomList,
  Joined,
  Left,
  PlayerCame,
  PlayerWent,
  PropertiesChanged,
  PlayerChanged,
  TimeIs,
  DataIs,
  Count
};

// What an answer is about. The numbers mean nothing, but all programs know them: they stay.
enum class RoomRequest : uint8_t { Connect = 1, Join = 2, Create = 3, JoinAny = 4, SetProperties = 252 };

enum class Refusal : uint8_t {
  None,
  NotAllowed,
  NoSuchRoom,
  Full,
  Closed,
  NameTaken,
  MustRejoin,  // the player still has a place in the room, or never had one
  NotAsExpected,
  AnotherKey,  // the id belongs to somebody else
  TooMany,     // the player, or the service, has as many rooms as may be
  Unreadable,  // said by the client itself: it could not read the room, or nothing came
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
  bool inactive = false;  // offline, but his place is kept
  Json properties = Json::object();
};
FIELDS(RoomPlayer, number, user, nickname, inactive, properties)

struct RoomView {         // an object that all players see
  int id = 0, owner = 0;  // owner 0: the room; its master controls it
  std::string from;       // names the template
  engine::vec3 position{0};
  engine::vec4 rotation{0, 0, 0, 1};
};
FIELDS(RoomView, id, owner, from, position, rotation)

// --- From a player

struct Hello {
  static constexpr Kind kind = Kind::Hello;
  std::string user, nickname, version;  // only players of one version meet
  std::string key, signature;           // of the challenge; base64
};
FIELDS(Hello, user, nickname, version, key, signature)

struct EnterLobby {
  static constexpr Kind kind = Kind::EnterLobby;
  std::string lobby;
};
FIELDS(EnterLobby, lobby)

// The property of a room that lists the ids of those who may enter. Without it everybody may.
inline constexpr const char* onlyForKey = "onlyFor";

// Followed by a room's name, it searches for that one room, also one that no list shows.
inline constexpr std::string_view searchByName = "name = ";

struct Search {  // once, by comparisons such as "C0 >= 850 AND C0 <= 1150", or by name
  static constexpr Kind kind = Kind::Search;
  std::string lobby, filter;
};
FIELDS(Search, lobby, filter)

struct Create {
  static constexpr Kind kind = Kind::Create;
  std::string name, lobby;           // without a name the service makes one up
  int maxPlayers = 0;                // 0: as many as a room can hold
  bool open = true, visible = true;  // to those who look for a room; an invisible one is found by its name
  // Milliseconds that a player's place and an empty room are kept. < 0 keeps a place as long as there is the room.
  int playerTtl = 0, emptyTtl = 0;
  std::vector<std::string> lobbyProperties;
  Json properties = Json::object();
};
FIELDS(Create, name, lobby, maxPlayers, open, visible, playerTtl, emptyTtl, lobbyProperties, properties)

struct Join {
  static constexpr Kind kind = Kind::Join;
  std::string name;
  bool again = false;  // take the place that is still kept
};
FIELDS(Join, name, again)

struct JoinAny {  // a room whose lobby properties equal these and fit the filter
  static constexpr Kind kind = Kind::JoinAny;
  std::string lobby, filter;
  Json properties = Json::object();
  std::optional<Create> otherwise;  // made if none fits, in the same step, or two players searching at once never meet
};
FIELDS(JoinAny, lobby, filter, properties, otherwise)

struct Leave {
  static constexpr Kind kind = Kind::Leave;
  bool forGood = true;
};
FIELDS(Leave, forGood)

struct SetProperties {  // a null deletes; nothing changes unless all are as expected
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

struct Tell {  // the service passes it on with the sender's number
  static constexpr Kind kind = Kind::Tell;
  int code = 0;
  Json content;
  To to = To::Others;  // To::Owner reaches nobody: an event has no view
  int player = 0;      // for To::Player; on arrival, the sender
};
FIELDS(Tell, code, content, to, player)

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
  double time = 0;  // when, on the service's clock
};
FIELDS(Call, view, function, arguments, to, player, time)

struct Stream {  // may get lost or overtaken: the highest number counts
  static constexpr Kind kind = Kind::Stream;
  int view = 0;
  uint32_t number = 0;
  double time = 0;
  Json values = Json::array();
};
FIELDS(Stream, view, number, time, values)

struct AskTime {
  static constexpr Kind kind = Kind::AskTime;
  double asked = 0;  // on the player's clock
};
FIELDS(AskTime, asked)

// Questions to what players leave for each other, see SharedData. Several go in one message.
struct DataQuestion {
  enum class Act : uint8_t { Read, Write, Delete, Listen, StopListening } act = Act::Read;
  int number = 0;  // comes back with the answer; of a listener also with each change
  std::string path;
  Json value;
};
FIELDS(DataQuestion, act, number, path, value)

struct AskData {
  static constexpr Kind kind = Kind::AskData;
  std::vector<DataQuestion> questions;
};
FIELDS(AskData, questions)

// --- From the service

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
  bool whole = false;  // the first one after entering; later ones hold changes
  bool more = false;   // the rest follows in the next message; the client hands it out as one
  std::vector<RoomInfo> rooms;
};
FIELDS(RoomList, lobby, whole, more, rooms)

struct Joined {
  static constexpr Kind kind = Kind::Joined;
  std::string name;
  int maxPlayers = 0, playerTtl = 0, number = 0, master = 0;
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

struct PlayerCame {
  static constexpr Kind kind = Kind::PlayerCame;
  RoomPlayer player;
};
FIELDS(PlayerCame, player)

struct PlayerWent {
  static constexpr Kind kind = Kind::PlayerWent;
  int number = 0, master = 0;
  bool inactive = false;
};
FIELDS(PlayerWent, number, master, inactive)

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

struct TimeIs {
  static constexpr Kind kind = Kind::TimeIs;
  double asked = 0, time = 0;
  int playersInRooms = 0;
};
FIELDS(TimeIs, asked, time, playersInRooms)

struct DataAnswer {
  int number = 0;
  bool done = false;     // false: it is not allowed, or does not fit
  Json value;            // null: there is no such node
  bool changes = false;  // only for the service: it has to be stored before it counts as done
};
FIELDS(DataAnswer, number, done, value)

struct DataIs {
  static constexpr Kind kind = Kind::DataIs;
  std::vector<DataAnswer> answers;
};
FIELDS(DataIs, answers)

// --- Packed

std::string Pack(Kind kind, const Json& record);
template <class Message>
std::string Pack(const Message& message) {
  return Pack(Message::kind, engine::ToJson(message));
}

struct Packet {
  Kind kind;
  Json record;

  // None when a member does not fit.
  template <class Message>
  std::optional<Message> As() const {
    Message message;
    if (!engine::FromJson(record, message).empty()) return {};
    return message;
  }
  // Hands it to `take` as the one of these messages that it is, or none when a member does not fit. False: it is
  // another.
  template <class... Messages, class F>
  bool Read(F&& take) const {
    return ((kind == Messages::kind && (take(As<Messages>()), true)) || ...);
  }
};

// None for anything but a packed message. Deep or long lists, with which a stranger could end the program, are refused
// while they are read. The deepest records reach these numbers: whoever adds one that nests deeper raises them.
inline constexpr int depthFromPlayers = 5, depthFromService = 6;
std::optional<Packet> Unpack(std::string_view bytes, int mostDepth);

void Merge(Json& properties, const Json& changes);  // a null deletes
size_t PackedSize(const Json& json);                // bytes
size_t KeptSize(const Json& json);                  // bytes of memory, roughly: small values take far more than packed

// Whether the whole numbers in `properties` fit "NAME >= 5 AND NAME < 9 AND …". False for any other text.
bool Fits(const Json& properties, std::string_view filter);

}  // namespace services::rooms
