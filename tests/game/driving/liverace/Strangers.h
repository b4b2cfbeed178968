#pragma once
#include "engine/base/Crypto.h"
#include "game/cards/online/SocialService.h"
#include "services/rooms/RoomHall.h"

// Two friends who play together, and strangers who stay within every limit and try to spoil it. They talk to a service
// through a `Line`: to a hall in the same program, or over the network.
namespace strangers {

using namespace services::rooms;
using engine::Json;
using Act = DataQuestion::Act;

struct Line {
  virtual ~Line() = default;
  virtual void Send(const std::string& bytes) = 0;
  virtual std::vector<std::string> Fetch() = 0;  // waits a moment if there is nothing
  virtual bool IsOpen() const = 0;
  virtual double Now() const = 0;  // seconds
};
using Dial = std::function<std::unique_ptr<Line>()>;

constexpr double timeout = 10;  // seconds; far more than a friend may have to wait

class Player {
 public:
  Player(const Dial& dial, const std::string& id) : id(id), dial(dial) { Connect(); }
  const std::string id;
  bool isIn = false;
  double longest = 0;  // longest wait for an answer, in seconds

  void Connect() {
    unread.clear();
    line.reset();
    line = dial();
    isIn = false;
    const auto challenge = Await<Challenge>();
    if (!challenge) return;
    Say(Hello{id, id, "v1", engine::ToBase64(engine::PublicKeyOf(key)),
              engine::ToBase64(engine::SignatureOf(challenge->number, key))});
    isIn = Await<Welcome>().has_value();
  }
  template <class Message>
  void Say(const Message& message) {
    line->Send(Pack(message));
  }
  // Returns the next message of that kind, and skips others that arrive before it.
  template <class Message>
  std::optional<Message> Await() {
    const double began = line->Now();
    while (line->IsOpen() && line->Now() - began < timeout) {
      if (unread.empty())
        for (std::string& bytes : line->Fetch()) unread.push_back(std::move(bytes));
      while (!unread.empty()) {
        const auto packet = Unpack(unread.front(), depthFromService);
        unread.pop_front();
        if (!packet || packet->kind != Message::kind) continue;
        longest = std::max(longest, line->Now() - began);
        return packet->As<Message>();
      }
    }
    if (line->IsOpen())
      longest = std::max(longest, timeout);
    else
      isIn = false;
    return {};
  }
  DataAnswer Ask(Act act, const std::string& path, const Json& value = {}) {
    Say(DataRequest{{{act, 1, "socials/" + path, value}}});
    const auto data = Await<DataReply>();
    return data && !data->answers.empty() ? data->answers.back() : DataAnswer{};
  }
  void Listen() {  // discards what has arrived
    unread.clear();
    line->Fetch();
    isIn = isIn && line->IsOpen();
  }

 private:
  const Dial dial;
  const std::string key = engine::NewSigningKey();
  std::unique_ptr<Line> line;
  std::deque<std::string> unread;
};

// Plays one round of what friends do together. Returns what went wrong, or an empty text.
inline std::string MeetAndPlay(Player& ann, Player& ben, int round) {
  const std::string asksAnn = "ann/friendRequests/ben", asksBen = "ben/friendRequests/ann";
  const std::string invite = fmt::format("ann/incomingMessages/ben/{}", round), room = fmt::format("R{}", round);
  ben.Connect();
  if (!ben.isIn) return "ben can't come back";
  ben.Say(EnterLobby{"city"});
  if (!ben.Await<RoomList>()) return "ben doesn't see who is in the city";
  if (!ben.Ask(Act::Write, asksAnn, round).done) return "ben can't ask";
  if (!ann.Ask(Act::Read, "ann/friendRequests").value.contains("ben")) return "ann doesn't see that ben asks";
  if (!ann.Ask(Act::Write, asksBen, round).done) return "ann can't answer";
  if (ben.Ask(Act::Read, asksBen).value != round) return "ben doesn't see her answer";
  ann.Ask(Act::Delete, asksAnn);
  ben.Ask(Act::Delete, asksBen);

  ben.Say(
      Create{.name = room, .maxPlayers = 2, .visible = false, .playerTtl = -1, .properties = {{onlyForKey, {"ann"}}}});
  if (!ben.Await<Joined>()) return "ben gets no room";
  if (!ben.Ask(Act::Write, invite, room).done) return "ben can't invite";
  if (!ann.Ask(Act::Read, "ann/incomingMessages/ben").value.contains(std::to_string(round)))
    return "ann gets no invite";
  ann.Ask(Act::Delete, invite);
  ann.Say(Join{room});
  const auto joined = ann.Await<Joined>();
  if (!joined || joined->players.size() != 2) return "ann doesn't meet ben alone";
  for (int i = 0; i < 5; ++i) {
    ann.Say(RoomEvent{i});
    if (!ben.Await<RoomEvent>()) return "ben doesn't hear ann";
    ben.Say(RoomEvent{i});
    if (!ann.Await<RoomEvent>()) return "ann doesn't hear ben";
  }
  for (Player* player : {&ann, &ben}) {
    player->Say(Leave{});
    if (!player->Await<Left>()) return "they can't leave";
  }
  ann.Say(JoinAny{.lobby = "city", .otherwise = Create{.lobby = "city", .maxPlayers = 16, .emptyTtl = 600'000}});
  if (!ann.Await<Joined>()) return "ann can't drive among others";
  ann.Say(Leave{});
  return ann.Await<Left>() ? "" : "ann can't leave";
}

// An attacker. Each turn takes a tenth of a second. Attackers may come back under other names as often as they like.
struct Stranger {
  Dial dial;
  int number = 0, turn = 0;
  std::unique_ptr<Player> self;
  std::vector<std::unique_ptr<Line>> silent;
  std::vector<std::unique_ptr<Player>> crowd;

  std::string Name(int which) const { return fmt::format("{}-{}", number, which); }
  Player& ComeAs(int which) {
    self.reset();
    return *(self = std::make_unique<Player>(dial, Name(which)));
  }
  Player& Self() { return self && self->isIn ? *self : ComeAs(turn); }
  // As many players as one address may have, all in one room. Dropped players reconnect.
  std::vector<std::unique_ptr<Player>>& Crowd() {
    constexpr size_t most = 95, atOnce = 10;  // most: a little below RoomHall::newIdsPerAddress
    const JoinAny room{.lobby = "crowd", .otherwise = Create{.lobby = "crowd"}};
    for (const auto& one : crowd) {
      one->Listen();
      if (one->isIn) continue;
      one->Connect();
      one->Say(room);
    }
    for (size_t i = 0; i < atOnce && crowd.size() < most; ++i) {
      crowd.push_back(std::make_unique<Player>(dial, Name(int(crowd.size()))));
      crowd.back()->Say(room);
    }
    return crowd;
  }
};

struct Attack {
  const char* name;
  void (*act)(Stranger&);
};

inline const std::string fat(1900, 'x');  // nearly RoomHall::maxPlayerSize
inline const std::string longMessage(SocialService::longestMessage - 50, 'x');

// The sizes and numbers below are just under the limits in RoomLimits.h, RoomHall.h, RoomMessages.h, RoomRights.cpp,
// SharedDataAccess.cpp and SocialService::Rules, and have to be changed with them. Anything above a limit is refused,
// and anything far below does no harm, so no test would notice that other players are no longer protected.
static_assert(maxMessageSize == 32 * 1024 && RoomHall::maxPlayerSize == 2048 && RoomHall::maxNewRoomSize == 32 * 1024 &&
                  RoomHall::maxMessages == 100 && RoomHall::maxSubscriptions == 1000 &&
                  RoomHall::maxKeepTime == 600'000 && RoomHall::maxFilterLength == 128 &&
                  RoomHall::maxLobbyProperties == 16 && RoomHall::maxRoomsPerPlayer == 3 &&
                  RoomHall::questionsPerMessage == 20,
              "adjust the attacks below, too");
inline const Attack attacks[] = {
    {"empty rooms of ever new players",
     [](Stranger& me) {
       Player& self = me.ComeAs(me.turn);
       for (int i = 0; i < 3; ++i) {
         self.Say(Create{.lobby = "city", .maxPlayers = 16, .emptyTtl = 600'000, .properties = {{"x", fat}}});
         self.Say(SetProperties{{{"y", std::string(28'000, 'y')}}});
         self.Say(Leave{});
       }
     }},
    {"connections that say nothing",
     [](Stranger& me) {
       for (int i = 0; i < 10 && me.silent.size() < 500; ++i) me.silent.push_back(me.dial());
       me.silent.back()->Fetch();
     }},
    {"properties that grow with each return",
     [](Stranger& me) {
       Player& self = me.Self();
       if (me.turn == 0) self.Say(Create{.name = me.Name(0), .maxPlayers = 2, .playerTtl = -1, .emptyTtl = 600'000});
       self.Say(Leave{false});
       self.Say(SetPlayer{"x", {{"k" + std::to_string(me.turn - 1), nullptr}}});
       self.Say(SetPlayer{"x", {{"k" + std::to_string(me.turn), fat}}});
       self.Say(Join{me.Name(0), true});
       self.Listen();
     }},
    {"reserved slots in a room without a limit",
     [](Stranger& me) {
       if (me.turn == 0) me.ComeAs(0).Say(Create{.name = "CROWD", .maxPlayers = 0, .playerTtl = -1});
       if (me.turn == 0 && me.number == 0) return;
       Player& self = me.ComeAs(me.turn);
       self.Say(SetPlayer{"x", {{"x", fat}}});
       self.Say(Join{"CROWD"});
     }},
    {"short news for a crowd of listeners",
     [](Stranger& me) {
       if (me.number != 0) return;
       for (const auto& one : me.Crowd())
         one->Say(DataRequest{{{Act::Listen, me.turn, fmt::format("socials/{}/profile", me.Name(me.turn % 95))},
                               {Act::Write, 0, "socials/" + one->id + "/profile", Json::object()}}});
     }},
    {"messages that fill an inbox",
     [](Stranger& me) {
       Player& self = me.turn % 10 == 0 ? me.ComeAs(me.turn) : me.Self();
       DataRequest write;
       for (int i = 0; i < 40; ++i)
         write.questions.push_back(
             {Act::Write, i,
              fmt::format("socials/{}/incomingMessages/{}/{}", i % 2 ? "ann" : "ben", self.id, me.turn * 40 + i),
              longMessage});
       self.Say(write);
       self.Listen();
     }},
    {"messages to nobody and to each other",
     [](Stranger& me) {
       Player& self = me.Self();
       DataRequest write;
       for (int i = 0; i < 40; ++i)
         write.questions.push_back({Act::Write, i,
                                    fmt::format("socials/{}-{}/incomingMessages/{}/{}", i % 8, me.turn, self.id, i),
                                    longMessage});
       self.Say(write);
       self.Listen();
     }},
    {"friend requests from ever new players",
     [](Stranger& me) {
       Player& self = me.ComeAs(me.turn);
       for (const char* friendOfBoth : {"ann", "ben"})
         self.Say(
             DataRequest{{{Act::Write, 1, fmt::format("socials/{}/friendRequests/{}", friendOfBoth, self.id), 1}}});
       self.Listen();
     }},
    {"joining all room names in turn",
     [](Stranger& me) {
       Player& self = me.Self();
       self.Say(Search{.filter = "1=1"});
       self.Say(Join{"R" + std::to_string(me.turn)});
       self.Say(Leave{});
       self.Listen();
     }},
    {"reconnecting for a hundred more messages",
     [](Stranger& me) {
       Player& self = me.Self();
       DataRequest read;
       for (int i = 0; i < 19; ++i) read.questions.push_back({Act::Read, i, "socials/ann/profile"});
       for (int i = 0; i < 3; ++i) {
         self.Connect();
         for (int k = 0; k < 30; ++k) self.Say(read);
       }
     }},
    {"short events in a full room, one address",
     [](Stranger& me) {
       constexpr int words = 5;
       if (me.number != 0) return;
       for (const auto& one : me.Crowd())
         for (int i = 0; i < words; ++i) one->Say(RoomEvent{1});
     }},
    {"requests from a crowd at one address",
     [](Stranger& me) {
       constexpr int messages = 5;
       DataRequest read;
       for (int i = 0; i < 19; ++i) read.questions.push_back({Act::Read, i, "socials/ann/profile"});
       if (me.number != 0) return;
       for (const auto& one : me.Crowd())
         for (int i = 0; i < messages; ++i) one->Say(read);
     }},
    {"searches that take long",
     [](Stranger& me) {
       if (me.turn < 10) {  // rooms that contain somebody, with as many properties or expected players as possible
         Create room{.lobby = "slow"};
         if (me.turn % 2)
           room.properties[onlyForKey] = std::vector<int>(500);
         else
           for (int i = 0; i < 250; ++i) room.properties[fmt::format("{:03}", i)] = i;
         for (int i = 234; i < 250; ++i) room.lobbyProperties.push_back(fmt::format("{:03}", i));
         me.crowd.push_back(std::make_unique<Player>(me.dial, fmt::format("{}-maker{}", me.number, me.turn)));
         me.crowd.back()->Say(room);
       }
       JoinAny search{.lobby = "slow", .filter = "0=1"};
       while (search.filter.size() < 120) search.filter.insert(0, "1=1 AND ");
       Player& self = me.Self();
       for (int i = 0; i < 9; ++i) self.Say(search);
       self.Listen();
     }},
    {"rooms that fill the list of a lobby",
     [](Stranger& me) {
       if (me.turn < 30) {
         me.crowd.push_back(std::make_unique<Player>(me.dial, me.Name(me.turn)));
         me.crowd.back()->Say(Create{.lobby = "city",
                                     .maxPlayers = 255,
                                     .lobbyProperties = {"x"},
                                     .properties = {{"x", std::string(14'000, 'x')}}});
       }
       for (const auto& one : me.crowd) {
         one->Say(SetProperties{{{"n", me.turn}}});
         one->Listen();
       }
     }},
    {"reading without a break",
     [](Stranger& me) {
       Player& self = me.Self();
       DataRequest read;
       for (int i = 0; i < 100; ++i) read.questions.push_back({Act::Read, i, "socials/ann/profile"});
       self.Say(read);
       self.Say(EnterLobby{"city"});
       self.Listen();
     }},
};

}  // namespace strangers
