#include <gtest/gtest.h>
#include <sys/resource.h>

#include <array>
#include <csignal>

#include "engine/base/Crypto.h"
#include "engine/base/LogFilter.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"
#include "services/rooms/RoomHall.h"
#include "tests/services/RoomTests.h"

using namespace engine;
using namespace services::rooms;

// A room service without a network. Records what it sends to each player.
class TestSession {
 public:
  using Peer = RoomHall::Peer;
  RoomHall hall{roomRules};
  std::map<Peer, std::vector<std::string>> received;
  std::set<Peer> dropped;
  double now = 0;

  TestSession() {
    hall.send = [this](Peer to, std::string_view bytes, RoomHall::Delivery) { received[to].emplace_back(bytes); };
    hall.drop = [this](Peer peer) { dropped.insert(peer); };
    hall.processorTime = [] { return std::clock_t(0); };  // otherwise players would have to wait on a busy machine
  }
  // Returns whether the player is accepted.
  bool Connect(Peer peer, const std::string& id, const std::string& key = NewSigningKey(),
               RoomHall::Address address = 0) {
    hall.Connected(peer, address);
    const std::string challenge = Last<Challenge>(peer)->number;
    Send(peer, Hello{id, "P", "v1", ToBase64(PublicKeyOf(key)), ToBase64(SignatureOf(challenge, key))});
    return Last<Welcome>(peer).has_value();
  }
  void Go(Peer peer) {
    hall.Disconnected(peer);
    received.erase(peer);
  }
  template <class Message>
  void Send(Peer peer, const Message& message) {
    hall.Received(peer, Pack(message));
  }
  template <class Message>
  std::vector<Message> All(Peer peer) const {
    std::vector<Message> all;
    const auto messages = received.find(peer);
    if (messages == received.end()) return all;
    for (const std::string& bytes : messages->second)
      if (const auto packet = Unpack(bytes, depthFromService); packet && packet->kind == Message::kind)
        all.push_back(*packet->As<Message>());
    return all;
  }
  template <class Message>
  std::optional<Message> Last(Peer peer) const {
    const std::vector<Message> all = All<Message>(peer);
    return all.empty() ? std::nullopt : std::optional(all.back());
  }
  void Pass(double seconds) { hall.Step(now += seconds); }
};

const services::rooms::Create duel{
    .lobby = "duels", .maxPlayers = 2, .playerTtl = -1, .lobbyProperties = {"C0"}, .properties = {{"C0", 1000}}};

// A thousand players search for an opponent at the same time.
TEST(RoomHalls, EverybodyWhoSearchesAtOnceIsMatched) {
  TestSession session;
  std::vector<TestSession::Peer> all;
  session.Connect(2000, "stranger");  // waits in a room that never gets full
  services::rooms::Create large = duel;
  large.maxPlayers = 255;
  session.Send(2000, large);
  for (TestSession::Peer peer = 1; peer <= 1000; ++peer) {
    ASSERT_TRUE(session.Connect(peer, "p" + std::to_string(peer)));
    session.Send(peer, SetPlayer{"Player " + std::to_string(peer), {{"trophies", int(peer)}, {"Striker0", 8}}});
    all.push_back(peer);
  }
  std::shuffle(all.begin(), all.end(), std::mt19937(3));
  const JoinAny search{.lobby = "duels", .filter = "C0 >= 850 AND C0 <= 1150", .otherwise = duel};
  for (const TestSession::Peer peer : all) session.Send(peer, search);
  for (const TestSession::Peer peer : all) {
    const auto joined = session.Last<Joined>(peer);
    ASSERT_TRUE(joined);
    const auto came = session.Last<PlayerJoined>(peer);
    const RoomPlayer other = came ? came->player : joined->players[0];
    EXPECT_EQ(joined->players.size() + session.All<PlayerJoined>(peer).size(), 2u);
    EXPECT_EQ(other.nickname, fmt::format("Player {}", other.properties["trophies"].get<int>()));
    EXPECT_EQ(other.properties["Striker0"], 8) << "properties have to arrive together with the player";
  }

  // Connections are lost, which the service only notices seconds later. Until then it matches others with players who
  // are no longer there. A player who is left alone searches again, as the game does.
  std::mt19937 chance(4);
  std::vector<TestSession::Peer> online = all, searching;
  for (int round = 0; round == 0 || !searching.empty(); ++round) {
    ASSERT_LT(round, 20);
    std::vector<TestSession::Peer> lost;
    const std::vector<TestSession::Peer>& candidates = round == 0 ? all : searching;
    std::sample(candidates.begin(), candidates.end(), std::back_inserter(lost), candidates.size() / 5, chance);
    std::erase_if(online, [&](TestSession::Peer peer) { return std::ranges::count(lost, peer) > 0; });
    session.Pass(5);
    for (const TestSession::Peer peer : lost) session.Go(peer);
    searching.clear();
    for (const TestSession::Peer peer : online)
      if (session.Last<PlayerLeft>(peer)) searching.push_back(peer);
    for (const TestSession::Peer peer : searching) {
      session.Send(peer, Leave{});
      session.received[peer].clear();
      session.Send(peer, search);
    }
  }
  std::vector<TestSession::Peer> alone;
  for (const TestSession::Peer peer : online)
    if (session.Last<Joined>(peer)->players.size() == 1 && !session.Last<PlayerJoined>(peer)) alone.push_back(peer);
  EXPECT_EQ(alone.size(), online.size() % 2);
  session.Connect(1001, "late");
  session.Send(1001, search);
  EXPECT_EQ(session.Last<Joined>(1001)->players.size(), 1 + alone.size()) << "a waiting player has to be found";
}

// Four players who search, cancel, invite, join, lose their connection and quit in random order. As in the game, a
// player who is left alone leaves the room.
class FourPlayers : public TestSession {
 public:
  struct Player {
    Peer peer;
    std::string key = NewSigningKey(), room, code;  // `code`: of the private match that the player offers
    bool connected = false;
    bool met = false;  // the player's match has begun
  };
  std::array<Player, 4> players;
  std::mt19937 chance;

  explicit FourPlayers(int seed) : chance(seed) {
    for (size_t i = 0; i < players.size(); ++i) players[i].peer = Peer(i + 1);
  }
  int Any(int count) { return int(chance() % unsigned(count)); }

  // The other players in the room that this player knows of, and whether a slot is kept for somebody.
  std::pair<std::set<std::string>, bool> KnownPlayers(const Player& player) const {
    std::map<int, RoomPlayer> known;
    int own = 0;
    for (const std::string& bytes : received.at(player.peer)) {
      const auto packet = Unpack(bytes, depthFromService);
      if (packet->kind == Joined::kind) {
        known.clear();
        const Joined joined = *packet->As<Joined>();
        own = joined.number;
        for (const RoomPlayer& one : joined.players) known[one.number] = one;
      } else if (packet->kind == PlayerJoined::kind) {
        const RoomPlayer one = packet->As<PlayerJoined>()->player;
        known[one.number] = one;
      } else if (packet->kind == PlayerLeft::kind) {
        const PlayerLeft went = *packet->As<PlayerLeft>();
        if (went.inactive)
          known[went.number].inactive = true;
        else
          known.erase(went.number);
      }
    }
    std::set<std::string> others;
    bool kept = false;
    for (const auto& [number, one] : known) {
      if (number != own && !one.inactive) others.insert(one.user);
      kept = kept || one.inactive;
    }
    return {others, kept};
  }

  template <class Message>
  bool Enter(Player& player, const Message& message) {
    received[player.peer].clear();
    Send(player.peer, message);
    const auto joined = Last<Joined>(player.peer);
    player.room = joined ? joined->name : "";
    player.met = false;
    return joined.has_value();
  }
  void Quit(Player& player) {
    Send(player.peer, Leave{});
    player.room.clear();
    player.code.clear();
  }
  void ActAtRandom() {
    Player& player = players[Any(4)];
    if (!player.connected) {
      player.connected = Connect(player.peer, "p" + std::to_string(player.peer), player.key);
      ASSERT_TRUE(player.connected);
      const std::string before = player.room;
      if (!before.empty() && player.met) player.met = Enter(player, Join{before, true});
      if (!player.met) player.room.clear();
    } else if (Any(5) == 0) {
      Go(player.peer);
      player.connected = false;
      player.code.clear();
    } else if (!player.room.empty()) {
      if (Any(2)) Quit(player);
    } else if (Any(3)) {
      Enter(player, JoinAny{.lobby = "duels", .filter = "C0 >= 850 AND C0 <= 1150", .otherwise = duel});
    } else if (Any(2)) {
      player.code = fmt::format("CODE{}", ++codes);
      services::rooms::Create offer = duel;
      offer.name = player.code;
      offer.lobbyProperties = {"C1"};
      offer.properties = {{"C1", "custom"}};
      ASSERT_TRUE(Enter(player, offer));
    } else {
      const std::string code = fmt::format("CODE{}", std::max(codes - Any(3), 0));
      const bool open = std::any_of(players.begin(), players.end(), [&](const Player& other) {
        return other.connected && !other.met && other.code == code;
      });
      EXPECT_EQ(Enter(player, Join{code}), open) << "an invite is valid as long as its room exists";
    }
  }
  void LetPlayersReact() {
    for (int round = 0; round < 3; ++round)
      for (Player& player : players) {
        if (!player.connected || player.room.empty()) continue;
        const auto [others, kept] = KnownPlayers(player);
        if (others.empty() && player.met && !kept) Quit(player);
        player.met = player.met || !others.empty();
      }
  }
  void Check() {
    int waiting = 0;
    for (const Player& player : players) {
      if (!player.connected || player.room.empty()) continue;
      const auto [others, kept] = KnownPlayers(player);
      std::set<std::string> expected;
      for (const Player& other : players)
        if (&other != &player && other.connected && other.room == player.room)
          expected.insert("p" + std::to_string(other.peer));
      EXPECT_EQ(others, expected);
      EXPECT_LE(others.size(), 1u);
      waiting += others.empty() && !kept && player.code.empty();
    }
    EXPECT_LE(waiting, 1) << "two players are waiting, but aren't matched";
    EXPECT_TRUE(dropped.empty());
  }

 private:
  int codes = 0;
};

TEST(RoomHalls, NobodyIsLeftAloneInAnyOrderOfEvents) {
  for (int session = 0; session < 500 && !testing::Test::HasFailure(); ++session) {
    SCOPED_TRACE(session);
    FourPlayers four(session);
    for (int i = 0; i < 25; ++i) {
      four.ActAtRandom();
      four.LetPlayersReact();
      four.Check();
      four.Pass(0.5);
    }
  }
}

TEST(RoomHalls, EmptyRoomsAdmitOnlyReturningPlayers) {
  TestSession session;
  const std::string key = NewSigningKey();
  session.Connect(1, "ann", key);
  session.Connect(2, "bob");
  session.Send(1, Create{.name = "QRST", .maxPlayers = 16, .playerTtl = 60'000, .emptyTtl = 60'000});
  session.Send(2, EnterLobby{});
  EXPECT_EQ(session.Last<RoomList>(2)->rooms.size(), 1u);
  session.Go(1);
  session.Pass(1);
  EXPECT_TRUE(session.Last<RoomList>(2)->rooms.at(0).removed);
  session.Send(2, Join{"QRST"});
  EXPECT_EQ(session.Last<Answer>(2)->refusal, Refusal::NoSuchRoom);
  session.Send(2, JoinAny{.otherwise = Create{}});
  EXPECT_NE(session.Last<Joined>(2)->name, "QRST");
  session.Connect(3, "ann", key);
  session.Send(3, EnterLobby{});
  EXPECT_EQ(session.Last<RoomList>(3)->rooms.size(), 2u) << "a returning player still sees the room";
  session.Send(3, Join{"QRST", true});
  EXPECT_EQ(session.Last<Joined>(3)->name, "QRST");
}

// A lost connection only ends seconds later, so several of one player may be open at the same time.
TEST(RoomHalls, PlayersKeepTheirSlotAfterReconnectingTwice) {
  TestSession session;
  const std::string key = NewSigningKey();
  session.Connect(1, "ann", key);
  session.Connect(2, "bob");
  session.Send(1, Create{.name = "QRST", .playerTtl = 60'000});
  session.Send(2, Join{"QRST"});
  for (const TestSession::Peer peer : {3, 4}) {
    session.Connect(peer, "ann", key);
    session.Send(peer, Join{"QRST", true});
  }
  session.Go(1);
  session.Go(3);
  session.Send(2, RoomEvent{.code = 5});
  EXPECT_TRUE(session.Last<RoomEvent>(4)) << "the end of an old connection must not affect the new one";

  session.Connect(5, "stranger");
  session.Connect(6, "cid");
  services::rooms::Create trap = duel;
  trap.name = "TRAP";
  trap.playerTtl = 0;
  session.Send(5, trap);
  session.Send(6, JoinAny{.lobby = duel.lobby, .properties = duel.properties, .otherwise = duel});
  ASSERT_TRUE(session.Last<Joined>(6));
  EXPECT_NE(session.Last<Joined>(6)->name, "TRAP") << "it keeps no slots";

  services::rooms::Create patient{.lobby = "patient", .playerTtl = 2 * RoomHall::maxKeepTime};
  for (const TestSession::Peer peer : {7, 8}) {
    session.Connect(peer, "p" + std::to_string(peer));
    session.Send(peer, JoinAny{.lobby = patient.lobby, .otherwise = patient});
  }
  EXPECT_EQ(session.Last<Joined>(8)->players.size(), 2u) << "slots are kept for less time than both have asked for";
}

// Friends behind one router may lose their connections together, so their room is kept for a while. Once it is gone,
// the same room can be created again.
TEST(RoomHalls, KeepARoomForPlayersWhoMayReturn) {
  const struct {
    const char* what;
    bool two;
    double away;  // seconds
    bool waits;
    bool otherLeaves = false;
  } cases[] = {{"both for a moment", true, 15, true},
               {"both for good", true, 25, false},
               {"one alone", false, 0.5, false},
               {"one, and the other leaves meanwhile", true, 3, true, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    TestSession session;
    const std::string ann = NewSigningKey(), bob = NewSigningKey();
    session.Connect(1, "ann", ann);
    session.Connect(2, "bob", bob);
    session.Send(1, Create{.name = "QRST", .maxPlayers = 2, .playerTtl = -1});
    if (c.two) session.Send(2, Join{"QRST"});
    session.Go(1);
    session.Pass(5);
    if (c.otherLeaves) session.Send(2, Leave{});
    session.Go(2);
    session.Pass(c.away);
    session.Connect(3, "ann", ann);
    session.Send(3, Join{"QRST", true});
    EXPECT_EQ(session.Last<Joined>(3).has_value(), c.waits);
    if (c.waits) continue;
    session.Send(3, Create{.name = "QRST"});
    EXPECT_TRUE(session.Last<Joined>(3));
  }
}

// Private rooms are not listed, and nobody can enter one that is reserved for somebody else.
TEST(RoomHalls, PrivateRoomsAreHiddenAndInvitesArePersonal) {
  const Json forBen = {{onlyForKey, {"ben"}}};
  const struct {
    const char *what, *who;
    Json properties;
    bool finds;
    Refusal refusal;
  } cases[] = {
      {"a room by code", "stranger", Json::object(), true, Refusal::None},
      {"an invite", "ben", forBen, true, Refusal::None},
      {"another's invite", "stranger", forBen, false, Refusal::NotAllowed},
      {"an invite for nobody", "ben", {{onlyForKey, "ben"}}, false, Refusal::NotAllowed},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    TestSession session;
    session.Connect(1, "ann");
    session.Connect(2, c.who);
    session.Send(2, EnterLobby{});
    session.Send(1, Create{.name = "QRST", .maxPlayers = 2, .visible = false, .properties = c.properties});
    session.Pass(1);
    session.Send(2, Search{.filter = "1=1"});
    for (const RoomList& list : session.All<RoomList>(2)) EXPECT_TRUE(list.rooms.empty());
    session.Send(2, Search{.filter = std::string(searchByName) + "QRST"});
    EXPECT_EQ(session.Last<RoomList>(2)->rooms.size(), size_t(c.finds));
    session.Send(2, JoinAny{});
    EXPECT_EQ(session.Last<Answer>(2)->refusal, Refusal::NoSuchRoom);
    session.Send(2, Join{"QRST"});
    EXPECT_EQ(session.Last<Joined>(2).has_value(), c.refusal == Refusal::None);
    if (c.refusal != Refusal::None) EXPECT_EQ(session.Last<Answer>(2)->refusal, c.refusal);
    session.Go(1);
    session.Go(2);
    session.Connect(3, "cid");
    session.Send(3, EnterLobby{});
    session.Pass(1);
    EXPECT_TRUE(session.Last<RoomList>(3)->rooms.empty()) << "the removal of a private room must not be announced";
  }
}

TEST(RoomHalls, NobodyFindsPrivateRoomsByGuessing) {
  const std::string guesses[] = {Pack(Join{"QRST"}), Pack(Join{"QRST", true}), Pack(Create{.name = "QRST"}),
                                 Pack(Search{.filter = std::string(searchByName) + "QRST"})};
  for (const std::string& guess : guesses) {
    TestSession session;
    session.Connect(1, "stranger");
    for (int i = 0; i < 10; ++i) {
      session.hall.Received(1, guess);
      session.Send(1, Leave{});
    }
    session.Send(1, TimeRequest{});
    EXPECT_FALSE(session.Last<TimeReply>(1)) << "more than ten guesses a second: " << guess;
  }
  TestSession session;
  session.hall.maxMessagesPerAddress = 100;
  const auto guess = [&](TestSession::Peer peer, int times) {
    for (int i = 0; i < times; ++i) {
      session.hall.Received(peer, guesses[0]);
      session.Pass(1);
    }
  };
  session.Connect(1, "patient", NewSigningKey(), 7);
  guess(1, 130);
  EXPECT_EQ(session.Last<Answer>(1)->refusal, Refusal::TooMany);
  EXPECT_TRUE(session.dropped.empty()) << "others at the address would reconnect again and again";
  session.Connect(2, "ann");
  session.Send(2, Create{.name = "QRST", .visible = false});
  session.Connect(3, "other", NewSigningKey(), 7);
  session.Send(3, Create{.name = "CITY"});
  EXPECT_TRUE(session.Last<Joined>(3)) << "players have some guesses of their own";
  session.Send(3, Leave{});
  session.hall.Received(2, Pack(SetProperties{{{onlyForKey, {"ann"}}}}));
  guess(3, 19);
  session.hall.Received(2, Pack(SetProperties{{{onlyForKey, nullptr}}}));
  guess(3, 1);
  EXPECT_EQ(session.Last<Answer>(3)->refusal, Refusal::TooMany) << "the last guess counts, too";
}

// A busy evening: 300 rooms of sixteen players, who are all listed in the lobby.
TEST(RoomHalls, LongRoomListsAreSentInPieces) {
  TestSession session;
  const std::vector<std::string> players(16, std::string(36, 'a'));
  for (TestSession::Peer peer = 1; peer <= 300; ++peer) {
    session.Connect(peer, "p" + std::to_string(peer));
    session.Send(peer, Create{.maxPlayers = 16, .lobbyProperties = {"players"}, .properties = {{"players", players}}});
  }
  session.Connect(1000, "late");
  session.Send(1000, Search{.filter = "1=1"});
  size_t rooms = 0;
  for (const RoomList& list : session.All<RoomList>(1000)) rooms += list.rooms.size();
  EXPECT_EQ(rooms, 300u);
  EXPECT_FALSE(session.Last<RoomList>(1000)->more);
  for (const std::string& bytes : session.received[1000])
    EXPECT_LT(bytes.size(), 2 * maxMessageSize) << "long lists are split into several messages";
}

struct AnyView {  // with numbers that no real client would send
  static constexpr Kind kind = Kind::MakeView;
  Json view;
};
FIELDS(AnyView, view)

// A single client must not make the rooms unusable for everybody else.
TEST(RoomHalls, MisbehavingClientsAreRefusedOrDisconnected) {
  const auto view = [](const char* member, Json value) {
    Json made = ToJson(RoomView{1001, 1, "x"});
    made[member] = std::move(value);
    return Pack(AnyView{made});
  };
  const std::string tooLong(30'000, 'x');
  std::string manyTerms = "1=1";
  for (int i = 0; i < 100; ++i) manyTerms += " AND 1=1";
  const struct {
    const char* what;
    std::string message;
    bool dropped;
    Refusal refusal;
  } cases[] = {
      {"too large lobby properties", Pack(Create{.lobbyProperties = {"x"}, .properties = {{"x", tooLong}}}), false,
       Refusal::NotAllowed},
      {"too many lobby properties", Pack(Create{.lobbyProperties = std::vector<std::string>(100, "x")}), false,
       Refusal::NotAllowed},
      {"a filter with too many terms", Pack(JoinAny{.filter = manyTerms}), false, Refusal::NoSuchRoom},
      {"too many rooms", Pack(Create{}), false, Refusal::TooMany},
      {"a value that isn't JSON", Pack(SetPlayer{"Bad", {{"x", Json::binary({1})}}}), true, Refusal::None},
      {"too large player properties", Pack(SetPlayer{"Bad", {{"x", tooLong}}}), true, Refusal::None},
      {"a position that doesn't fit a float", view("position", {1e300, 0, 0}), true, Refusal::None},
      {"a position far outside the city", view("position", {0, 3e38, 0}), true, Refusal::None},
      {"an invalid rotation", view("rotation", {0, 0, 0, 0}), true, Refusal::None},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    TestSession session;
    session.Connect(1, "bad");
    session.Connect(2, "friend");
    session.Send(1, Create{});
    session.Send(2, Join{session.Last<Joined>(1)->name});
    if (c.refusal != Refusal::None) session.Send(1, Leave{});
    if (c.refusal == Refusal::TooMany) session.hall.maxRooms = 1;
    session.hall.Received(1, c.message);
    EXPECT_EQ(session.dropped.contains(1), c.dropped);
    if (c.refusal != Refusal::None) EXPECT_EQ(session.Last<Answer>(1)->refusal, c.refusal);
  }
}

TEST(RoomHalls, AFullRoomDisconnectsNoLaterMaster) {
  TestSession session;
  constexpr RoomHall::Address strangers = 7;
  session.Connect(1, "stranger", NewSigningKey(), strangers);
  session.Connect(2, "ann");
  session.Send(1, Create{.name = "QRST",
                         .maxPlayers = 16,
                         .lobbyProperties = {"x", "players"},
                         .properties = {{"x", std::string(2780, 'x')}}});
  for (int i = 1; i <= RoomHall::maxViews; ++i) session.Send(1, MakeView{{i, 0, "ghost"}});
  session.Send(2, Join{"QRST"});
  for (const char* prefix : {"", "newUser-"})
    for (int i = 0; i < int(maxListLength); ++i) {
      session.Send(1, SetProperties{{{prefix + std::to_string(i), 1}}});
      if (i % 10 == 0) session.Pass(1);
    }
  for (TestSession::Peer peer = 3; peer < 14; ++peer) {  // in other rooms, they store as much as their address may
    constexpr size_t longest = 480;
    session.Connect(peer, fmt::format("stranger {}", peer), NewSigningKey(), strangers);
    session.Send(peer, Create{});
    for (size_t numbers = 60 * longest; numbers > 0; numbers /= 2) {
      Json lists;
      for (size_t left = numbers; left > 0; left -= std::min(left, longest))
        lists[fmt::format("{} {}", numbers, left)] = std::vector<int>(std::min(left, longest));
      session.Send(peer, SetProperties{lists});
      session.Pass(1);
    }
  }
  session.Send(2, MakeView{{2 * viewNumbers + 1, 2, "car"}});
  session.Send(2, SetProperties{{{fmt::format("race_{}", 2 * viewNumbers + 1), ""}}});
  EXPECT_EQ(session.Last<Answer>(2)->refusal, Refusal::None) << "everybody can still offer a race";
  session.Send(1, Leave{});
  session.Send(2, MakeView{{RoomHall::maxViews + 1, 0, "ball"}});
  session.Send(2, SetProperties{{{"players", std::vector<std::string>(16, "ann")}}});
  EXPECT_EQ(session.Last<Answer>(2)->refusal, Refusal::NotAllowed);
  EXPECT_TRUE(session.dropped.empty());
}

// Lists of rooms and players nest properties more deeply than the messages that set them.
TEST(RoomHalls, NestedPropertiesCannotMakeListsUnreadable) {
  const Json nested = ParseJson(R"({"x": {"a": {}}})");
  TestSession session;
  session.Connect(1, "bad");
  session.Connect(2, "ann");
  session.Send(1, SetPlayer{"Bad", nested});
  session.Send(1, Create{.lobbyProperties = {"x"}, .properties = nested});
  session.Send(1, Create{.name = "QRST", .lobbyProperties = {"x"}});
  session.Send(1, SetProperties{nested});
  session.Send(2, EnterLobby{});
  EXPECT_TRUE(session.Last<RoomList>(2));
  session.Send(2, Join{"QRST"});
  EXPECT_TRUE(session.Last<Joined>(2));
}

TEST(RoomHalls, PlayersKeepOnlyAFewEmptyRooms) {
  TestSession session;
  session.Connect(1, "ann");
  for (int i = 0; i < 10; ++i) {
    session.Send(1, Create{.name = "R" + std::to_string(i), .playerTtl = 60'000, .emptyTtl = 2'000'000'000});
    session.Send(1, Leave{false});
    session.Pass(1);
  }
  session.Send(1, Search{.filter = "1=1"});
  EXPECT_EQ(session.Last<RoomList>(1)->rooms.size(), size_t(RoomHall::maxRoomsPerPlayer));
  session.Pass(700);
  EXPECT_TRUE(session.hall.PlayersInRooms("v1") == 0);
  session.Send(1, Search{.filter = "1=1"});
  EXPECT_TRUE(session.Last<RoomList>(1)->rooms.empty()) << "empty rooms have a maximum lifetime";

  for (TestSession::Peer peer = 2; peer < 10; ++peer) {  // strangers who stay in the player's rooms
    session.Connect(peer, "p" + std::to_string(peer));
    session.Send(1, Create{.name = "S" + std::to_string(peer)});
    EXPECT_EQ(session.Last<Joined>(1)->name, "S" + std::to_string(peer));
    session.Send(peer, Join{"S" + std::to_string(peer)});
    session.Send(1, Leave{});
  }
}

TEST(RoomHalls, TheOldestEmptyRoomIsRemovedFirst) {
  TestSession session;
  session.hall.maxRooms = 5;
  for (TestSession::Peer peer = 1; peer <= 20; ++peer) {
    session.Connect(peer, "x" + std::to_string(peer));
    session.Send(peer, Create{.name = "R" + std::to_string(peer), .playerTtl = 60'000, .emptyTtl = 600'000});
    ASSERT_TRUE(session.Last<Joined>(peer)) << peer;
    if (peer > 1) session.Send(peer, Leave{false});
    session.Pass(1);
  }
  session.Send(20, Join{"R20", true});
  EXPECT_EQ(session.All<Joined>(20).size(), 2u);
  session.Send(2, Join{"R1"});
  EXPECT_TRUE(session.Last<Joined>(2)) << "a room with a player in it must stay";
}

TEST(RoomHalls, PropertiesRoomsAndSubscriptionsHaveLimits) {
  TestSession session;
  session.hall.data = std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, "");
  session.Connect(1, "ann");
  session.Send(1, Create{.name = "QRST", .maxPlayers = 0, .playerTtl = -1});
  session.Connect(2, "bob");
  for (int i = 0; i < 3; ++i) {
    session.Send(2, SetPlayer{"Bob", {{"k" + std::to_string(i), 1}, {"k" + std::to_string(i - 1), nullptr}}});
    session.Send(2, Join{"QRST", i > 0});
    session.Send(2, Leave{false});
  }
  EXPECT_EQ(session.Last<PlayerJoined>(1)->player.properties, Json({{"k2", 1}}))
      << "only the current properties are sent";

  for (TestSession::Peer peer = 3; peer <= 300; ++peer) {
    session.Connect(peer, "p" + std::to_string(peer));
    session.Send(peer, Join{"QRST"});
  }
  EXPECT_FALSE(session.Last<Joined>(300)) << "a room without a maximum of players is limited, too";
  EXPECT_EQ(session.Last<Joined>(3)->maxPlayers, 0);

  for (const int number : {7, 8}) session.Send(2, DataRequest{{{DataQuestion::Act::Listen, number, "notes/ann"}}});
  session.Pass(1);
  session.received[2].clear();
  session.Send(1, DataRequest{{{DataQuestion::Act::Write, 1, "notes/ann", "hi"}}});
  session.Pass(1);
  ASSERT_EQ(session.All<DataReply>(2).size(), 1u);
  EXPECT_EQ(session.Last<DataReply>(2)->answers.size(), 1u) << "two subscriptions to one path get one answer";
  // By another path, the listeners would cost nothing. Behind a zero byte, no limits would apply.
  const std::string withZero("a\0b", 3);
  session.Connect(999, withZero);
  for (const auto& [peer, path] : {std::pair(1, std::string("notes/ann/")), {999, "notes/" + withZero}}) {
    session.Send(TestSession::Peer(peer), DataRequest{{{DataQuestion::Act::Write, 1, path, "hi"}}});
    session.Pass(1);
    EXPECT_FALSE(session.Last<DataReply>(TestSession::Peer(peer))->answers[0].done) << path;
  }

  session.hall.Connected(1000);
  session.Pass(4);
  EXPECT_TRUE(session.dropped.empty());
  session.Pass(2);
  EXPECT_EQ(session.dropped, std::set<TestSession::Peer>{1000})
      << "a client that doesn't identify itself is disconnected";
}

TEST(RoomHalls, OffersOfCarsThatAreGoneDoNotFillTheRoom) {
  TestSession session;
  session.Connect(1, "ann");
  session.Connect(2, "stranger");
  session.Send(1, Create{.name = "QRST"});
  session.Send(2, Join{"QRST"});
  for (int i = 0; i < int(maxListLength); ++i) {
    const int car = 2 * viewNumbers + 1 + i;
    session.Send(2, MakeView{{car, 2, "ghost"}});
    session.Send(2, SetProperties{{{fmt::format("race_{}", car), ""}, {"newUser-stranger", "x"}}});
    if (i > 0) session.Send(2, RemoveView{car});
    if (i % 10 == 0) session.Pass(1);
  }
  session.Send(2, Leave{});
  session.Send(1, SetProperties{{{"newUser-ann", 1001}}});
  EXPECT_TRUE(session.dropped.empty());
  session.Connect(3, "bob");
  session.Send(3, Join{"QRST"});
  EXPECT_EQ(session.Last<Joined>(3)->properties, Json({{"newUser-ann", 1001}}));
}

// One message may ask for a long folder many times.
TEST(RoomHalls, NoMessageKeepsTheServiceBusy) {
  constexpr int notes = 50;
  TestSession session;
  session.hall.processorTime = std::clock;
  session.hall.data = std::make_unique<SharedData>(
      std::vector<DataRule>{{.path = "notes/*/box/*/*", .writes = DataRule::Who::Sender, .maxCount = notes}}, "");
  session.Connect(1, "ann");
  for (TestSession::Peer peer = 2; peer < 20; ++peer) {
    session.Connect(peer, fmt::format("p{}", peer));
    DataRequest write;
    for (int i = 0; i < notes; ++i)
      write.questions.push_back({DataQuestion::Act::Write, i, fmt::format("notes/ann/box/p{}/{}", peer, i), ""});
    session.Send(peer, write);
  }
  const std::clock_t began = std::clock();
  session.Send(1, DataRequest{std::vector<DataQuestion>(500, {DataQuestion::Act::Read, 1, "notes/ann/box"})});
  EXPECT_LT(double(std::clock() - began) / CLOCKS_PER_SEC, 0.3);

  // Messages that wait are read bit by bit.
  for (TestSession::Peer peer = 2; peer < 20; ++peer)
    for (int i = 0; i < 20; ++i) {
      const DataQuestion read{DataQuestion::Act::Read, 1, "notes/ann/box"};
      if (i < 10)
        session.Send(peer, Join{"none"});  // uses up the player's share for this second
      else
        session.Send(peer, DataRequest{std::vector<DataQuestion>(100, read)});
    }
  const std::clock_t waited = std::clock();
  session.Pass(1);
  EXPECT_LT(double(std::clock() - waited) / CLOCKS_PER_SEC, 0.3);
}

// Many short answers are due at the same time. In a single list they would be more than the client accepts.
TEST(RoomHalls, ManyQuestionsAtOnceAreAllAnswered) {
  TestSession session;
  session.hall.data = std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, "");
  session.Connect(1, "ann");
  const std::vector<DataQuestion> questions(maxListLength / 2, {DataQuestion::Act::Read, 1, "notes/ann"});
  for (int i = 0; i < 3; ++i) session.Send(1, DataRequest{questions});
  session.Pass(1);
  size_t answers = 0;
  for (const DataReply& reply : session.All<DataReply>(1)) answers += reply.answers.size();
  EXPECT_EQ(answers, 3 * questions.size());
}

// Strangers who ask somebody to be friends choose what their profiles contain, and the player's game reads all of them.
TEST(RoomHalls, ProfilesOfStrangersDisconnectNobody) {
  TestSession session;
  session.hall.data = std::make_unique<SharedData>(
      std::vector<DataRule>{{.path = "notes/*", .kind = Json::value_t::object, .maxSize = 1500}}, "");
  session.Connect(1, "stranger");
  session.Connect(2, "ann");
  Json profile;
  for (int i = 0; i < 200; ++i) profile[fmt::format("{:02x}", i)] = 1;
  session.Send(1, DataRequest{{{DataQuestion::Act::Write, 1, "notes/stranger", profile}}});
  session.Send(2, DataRequest{std::vector<DataQuestion>(100, {DataQuestion::Act::Read, 1, "notes/stranger"})});
  session.Pass(1);
  EXPECT_EQ(session.Last<DataReply>(2)->answers.back().value, profile);
  EXPECT_TRUE(session.dropped.empty());
}

// Others in a room can make a player's program answer a lot.
TEST(RoomHalls, PlayersWithTooManyMessagesAreSlowedDown) {
  TestSession session;
  for (TestSession::Peer peer : {1, 2, 3}) {
    session.Connect(peer, "p" + std::to_string(peer));
    session.Send(peer, JoinAny{.otherwise = Create{}});
  }
  const std::string longText(30'000, 'x');
  for (int i = 0; i < 6; ++i) session.Send(1, RoomEvent{.code = i, .content = longText});
  EXPECT_LT(session.All<RoomEvent>(2).size(), 6u) << "players with slow connections couldn't receive it all";
  constexpr int others = 10;
  for (int i = 0; i < others; ++i)
    session.Send(3, RoomEvent{.content = longText.substr(0, 1000), .to = To::Player, .player = 2});
  session.Send(3, TimeRequest{});
  EXPECT_TRUE(session.Last<TimeReply>(3)) << "others don't pay for what the stranger has sent";
  for (int second = 0; second < 60; ++second) session.Pass(1);
  EXPECT_EQ(session.All<RoomEvent>(2).size(), size_t(6 + others));
  session.received.clear();
  session.Send(1, MakeView{{.id = 1001, .owner = 1}});
  for (uint32_t i = 0; i < 6; ++i) session.Send(1, Stream{1001, i, 0, {longText}});
  EXPECT_LT(session.All<Stream>(2).size(), 6u) << "long streams count, too";
  for (int second = 0; second < 60; ++second) session.Pass(1);
  session.received.clear();

  constexpr int all = 250;
  for (int i = 0; i < all; ++i) session.Send(1, RoomEvent{i});
  EXPECT_LE(session.All<RoomEvent>(2).size(), size_t(RoomHall::maxMessages));
  for (int second = 0; second < 3; ++second) session.Pass(1);
  ASSERT_EQ(session.All<RoomEvent>(2).size(), size_t(all));
  EXPECT_EQ(session.Last<RoomEvent>(2)->code, all - 1);
  for (int i = 0; i < 1000; ++i) session.Send(1, RoomEvent{i});
  EXPECT_TRUE(session.dropped.contains(1)) << "what waits has a limit, too";
}

// At a school, many players share one address. If together they exceed its limit, only those who send the most have to
// wait.
TEST(RoomHalls, OnlyTheBusiestClientsOfAnAddressAreSlowedDown) {
  TestSession session;
  session.hall.maxMessagesPerAddress = 200;
  constexpr TestSession::Peer pupil = 1, stranger = 2, last = 10;
  for (TestSession::Peer peer = pupil; peer <= last; ++peer) {
    session.Connect(peer, "p" + std::to_string(peer), NewSigningKey(), 7);
    session.Send(peer, JoinAny{.otherwise = Create{}});
  }
  session.Pass(1);
  for (int i = 0; i < 40; ++i)
    for (TestSession::Peer peer = pupil; peer <= last; ++peer)
      if (peer != pupil || i < 10) session.Send(peer, RoomEvent{1});
  for (const TestSession::Peer peer : {pupil, stranger}) session.Send(peer, TimeRequest{});
  EXPECT_TRUE(session.Last<TimeReply>(pupil));
  EXPECT_FALSE(session.Last<TimeReply>(stranger));
}

TEST(RoomHalls, AnIdInUseIsNeverForgotten) {
  TestSession session;
  session.hall.maxIds = 50;
  const std::string ann = NewSigningKey(), bob = NewSigningKey(), thief = NewSigningKey();
  session.Connect(1, "ann", ann);
  session.Connect(2, "bob", bob);
  session.Send(2, Create{.name = "QRST", .playerTtl = 600'000, .emptyTtl = 600'000});
  session.Go(2);
  for (int i = 0; i < 200; ++i) {
    EXPECT_TRUE(session.Connect(3, "x" + std::to_string(i), thief));
    session.Go(3);
    session.Pass(0.1);
  }
  for (const char* id : {"ann", "bob"}) {
    EXPECT_FALSE(session.Connect(3, id, thief)) << id;
    session.Go(3);
  }
}

TEST(RoomHalls, IdsSurviveAKilledService) {
  TestApp app;
  const std::string ann = NewSigningKey();
  const auto open = [](TestSession& session) {
    session.hall.data =
        std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, Files::DataFolder() / "rooms.db");
  };
  auto* killed = new TestSession;  // it never gets to clean up
  open(*killed);
  EXPECT_TRUE(killed->Connect(1, "ann", ann));
  killed->Pass(1);
  TestSession next;
  open(next);
  EXPECT_FALSE(next.Connect(1, "ann", NewSigningKey()));
  EXPECT_TRUE(next.Connect(2, "ann", ann));
}

// While the service's disk is full, it doesn't confirm that anything is stored, but everybody can play.
TEST(RoomHalls, ConfirmOnlyWhatIsStored) {
  TestApp app;
  ::signal(SIGXFSZ, SIG_IGN);
  TestSession session;
  session.hall.data =
      std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, Files::DataFolder() / "rooms.db");
  session.Connect(1, "ann");
  const auto writes = [&](const std::string& note) {
    session.received[1].clear();
    session.Send(1, DataRequest{{{DataQuestion::Act::Write, 1, "notes/ann", note}}});
    session.Pass(1);
    const auto reply = session.Last<DataReply>(1);
    EXPECT_TRUE(reply) << "the player has to get an answer";
    return reply && reply->answers.front().done;
  };
  EXPECT_TRUE(writes("before"));
  rlimit before{};
  ::getrlimit(RLIMIT_FSIZE, &before);
  const rlimit full{1, before.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &full);
  EXPECT_FALSE(writes("lost"));
  EXPECT_FALSE(writes("lost, too"));
  EXPECT_TRUE(session.Connect(2, "bob"));
  ::setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_TRUE(writes("after"));
}

// Whatever one client sends, the others can play on.
TEST(RoomHalls, SurviveAnyMessage) {
  SetMinLogLevel(LogLevel::Error);  // the hall logs why it disconnects each stranger
  TestSession session;
  session.hall.data = std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*/x"}}, "");
  session.Connect(1, "player1");
  session.Connect(2, "player2");
  session.Send(1, Create{.name = "QRST", .maxPlayers = 16, .playerTtl = 1000, .emptyTtl = 1000});
  session.Send(2, Join{"QRST"});

  Babble babble({Pack(Hello{.user = "player3"}), Pack(Search{.filter = "1=1"}), Pack(Create{.name = "ABCD"}),
                 Pack(Join{"QRST"}), Pack(JoinAny{}), Pack(SetPlayer{"Bad", {{"a", 1}}}), Pack(Leave{}),
                 Pack(EnterLobby{}), Pack(RemoveView{1001}), Pack(MakeView{{3001, 3, "ghost"}}),
                 Pack(Stream{1001, 1, 0, {1}}), Pack(TimeRequest{1}), Pack(RoomEvent{1, {}, To::All}),
                 Pack(SetProperties{{{"race_1001", "x"}}, Json::object()}), Pack(Call{1001, "Honk", {1}}),
                 Pack(DataRequest{{{DataQuestion::Act::Write, 1, "notes/player3/x", "hi"},
                                   {DataQuestion::Act::Listen, 2, "notes/player1/x"},
                                   {DataQuestion::Act::Delete, 3, "notes/player3/x"}}})});
  TestSession::Peer stranger = 3;
  session.Connect(stranger, "player3");
  for (int i = 0; i < 100'000; ++i) {
    session.hall.Received(stranger, babble.Next());
    if (session.dropped.erase(stranger)) {
      session.Go(stranger++);
      session.Connect(stranger, "player" + std::to_string(stranger));
    }
    if (i % 50 == 0) session.Pass(1);
  }
  session.received.clear();
  session.Send(1, SetProperties{{{"fine", 1}}, Json::object()});
  EXPECT_EQ(session.received[1].size(), 2u) << "answer and change";
  EXPECT_EQ(session.received[2].size(), 1u);
}
