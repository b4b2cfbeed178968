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

// A service without a network, and what it has said to whom.
class Evening {
 public:
  using Peer = RoomHall::Peer;
  RoomHall hall{roomRules};
  std::map<Peer, std::vector<std::string>> heard;
  std::set<Peer> dropped;
  double now = 0;

  Evening() {
    hall.send = [this](Peer to, std::string_view bytes, RoomHall::Delivery) { heard[to].emplace_back(bytes); };
    hall.drop = [this](Peer peer) { dropped.insert(peer); };
  }
  // Whether the player is let in.
  bool Greet(Peer peer, const std::string& id, const std::string& key = NewSigningKey(),
             RoomHall::Address address = 0) {
    hall.Connected(peer, address);
    const std::string challenge = Last<Challenge>(peer)->number;
    Say(peer, Hello{id, "P", "v1", ToBase64(PublicKeyOf(key)), ToBase64(SignatureOf(challenge, key))});
    return Last<Welcome>(peer).has_value();
  }
  void Go(Peer peer) {
    hall.Disconnected(peer);
    heard.erase(peer);
  }
  template <class Message>
  void Say(Peer peer, const Message& message) {
    hall.Received(peer, Pack(message));
  }
  template <class Message>
  std::vector<Message> All(Peer peer) const {
    std::vector<Message> all;
    const auto said = heard.find(peer);
    if (said == heard.end()) return all;
    for (const std::string& bytes : said->second)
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

// A thousand players look for an opponent in the same moment.
TEST(RoomHalls, LetAllPairsMeetWhoLookAtOnce) {
  Evening evening;
  std::vector<Evening::Peer> all;
  for (Evening::Peer peer = 1; peer <= 1000; ++peer) {
    ASSERT_TRUE(evening.Greet(peer, "p" + std::to_string(peer)));
    evening.Say(peer, SetPlayer{"Player " + std::to_string(peer), {{"trophies", int(peer)}, {"Striker0", 8}}});
    all.push_back(peer);
  }
  std::shuffle(all.begin(), all.end(), std::mt19937(3));
  const JoinAny look{.lobby = "duels", .filter = "C0 >= 850 AND C0 <= 1150", .otherwise = duel};
  for (const Evening::Peer peer : all) evening.Say(peer, look);
  for (const Evening::Peer peer : all) {
    const auto joined = evening.Last<Joined>(peer);
    ASSERT_TRUE(joined);
    const auto came = evening.Last<PlayerCame>(peer);
    const RoomPlayer other = came ? came->player : joined->players[0];
    EXPECT_EQ(joined->players.size() + evening.All<PlayerCame>(peer).size(), 2u);
    EXPECT_EQ(other.nickname, fmt::format("Player {}", other.properties["trophies"].get<int>()));
    EXPECT_EQ(other.properties["Striker0"], 8) << "in the moment in which he comes";
  }

  // Connections break, which the service notices only seconds later: until then it sends others to players who are no
  // longer there. A player left alone looks again, as the game does.
  std::mt19937 chance(4);
  std::vector<Evening::Peer> living = all, searching;
  for (int round = 0; round == 0 || !searching.empty(); ++round) {
    ASSERT_LT(round, 20);
    std::vector<Evening::Peer> lost;
    const std::vector<Evening::Peer>& mayGo = round == 0 ? all : searching;
    std::sample(mayGo.begin(), mayGo.end(), std::back_inserter(lost), mayGo.size() / 5, chance);
    std::erase_if(living, [&](Evening::Peer peer) { return std::ranges::count(lost, peer) > 0; });
    evening.Pass(5);
    for (const Evening::Peer peer : lost) evening.Go(peer);
    searching.clear();
    for (const Evening::Peer peer : living)
      if (evening.Last<PlayerWent>(peer)) searching.push_back(peer);
    for (const Evening::Peer peer : searching) {
      evening.Say(peer, Leave{});
      evening.heard[peer].clear();
      evening.Say(peer, look);
    }
  }
  std::vector<Evening::Peer> alone;
  for (const Evening::Peer peer : living)
    if (evening.Last<Joined>(peer)->players.size() == 1 && !evening.Last<PlayerCame>(peer)) alone.push_back(peer);
  EXPECT_EQ(alone.size(), living.size() % 2);
  evening.Greet(1001, "late");
  evening.Say(1001, look);
  EXPECT_EQ(evening.Last<Joined>(1001)->players.size(), 1 + alone.size()) << "who waits can be found";
}

// Four players search, cancel, invite, join, lose the line and quit in many orders, and do otherwise what the game
// does: a player who is left alone leaves, too.
class FourPlayers : public Evening {
 public:
  struct Player {
    Peer peer;
    std::string key = NewSigningKey(), room, code;  // code: of the match that he offers
    bool there = false, met = false;                // met: his match has begun
  };
  std::array<Player, 4> players;
  std::mt19937 chance;

  explicit FourPlayers(int seed) : chance(seed) {
    for (size_t i = 0; i < players.size(); ++i) players[i].peer = Peer(i + 1);
  }
  int Any(int count) { return int(chance() % unsigned(count)); }

  // The players that he knows to be with him, and whether a place is kept for somebody.
  std::pair<std::set<std::string>, bool> Sees(const Player& player) const {
    std::map<int, RoomPlayer> known;
    int own = 0;
    for (const std::string& bytes : heard.at(player.peer)) {
      const auto packet = Unpack(bytes, depthFromService);
      if (packet->kind == Joined::kind) {
        known.clear();
        const Joined joined = *packet->As<Joined>();
        own = joined.number;
        for (const RoomPlayer& one : joined.players) known[one.number] = one;
      } else if (packet->kind == PlayerCame::kind) {
        const RoomPlayer one = packet->As<PlayerCame>()->player;
        known[one.number] = one;
      } else if (packet->kind == PlayerWent::kind) {
        const PlayerWent went = *packet->As<PlayerWent>();
        went.inactive ? void(known[went.number].inactive = true) : void(known.erase(went.number));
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
    heard[player.peer].clear();
    Say(player.peer, message);
    const auto joined = Last<Joined>(player.peer);
    player.room = joined ? joined->name : "";
    player.met = false;
    return joined.has_value();
  }
  void Quit(Player& player) {
    Say(player.peer, Leave{});
    player.room.clear();
    player.code.clear();
  }
  void ActAtRandom() {
    Player& player = players[size_t(Any(4))];
    if (!player.there) {
      player.there = Greet(player.peer, "p" + std::to_string(player.peer), player.key);
      ASSERT_TRUE(player.there);
      const std::string before = player.room;
      if (!before.empty() && player.met) player.met = Enter(player, Join{before, true});
      if (!player.met) player.room.clear();
    } else if (Any(5) == 0) {
      Go(player.peer);
      player.there = false;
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
        return other.there && !other.met && other.code == code;
      });
      EXPECT_EQ(Enter(player, Join{code}), open) << "an invite lives as long as its room";
    }
  }
  void EverybodyAnswers() {
    for (int round = 0; round < 3; ++round)
      for (Player& player : players) {
        if (!player.there || player.room.empty()) continue;
        const auto [others, kept] = Sees(player);
        if (others.empty() && player.met && !kept) Quit(player);
        player.met = player.met || !others.empty();
      }
  }
  void Check() {
    int waiting = 0;
    for (const Player& player : players) {
      if (!player.there || player.room.empty()) continue;
      const auto [others, kept] = Sees(player);
      std::set<std::string> truly;
      for (const Player& other : players)
        if (&other != &player && other.there && other.room == player.room)
          truly.insert("p" + std::to_string(other.peer));
      EXPECT_EQ(others, truly);
      EXPECT_LE(others.size(), 1u);
      waiting += others.empty() && !kept && player.code.empty();
    }
    EXPECT_LE(waiting, 1) << "two look for each other in vain";
    EXPECT_TRUE(dropped.empty());
  }

 private:
  int codes = 0;
};

TEST(RoomHalls, LetNobodyPlayAloneInWhateverOrderTheyCome) {
  for (int evening = 0; evening < 500 && !testing::Test::HasFailure(); ++evening) {
    SCOPED_TRACE(evening);
    FourPlayers four(evening);
    for (int i = 0; i < 25; ++i) {
      four.ActAtRandom();
      four.EverybodyAnswers();
      four.Check();
      four.Pass(0.5);
    }
  }
}

TEST(RoomHalls, NobodyIsLetInWhereNobodyIs) {
  Evening evening;
  const std::string key = NewSigningKey();
  evening.Greet(1, "ann", key);
  evening.Greet(2, "bob");
  evening.Say(1, Create{.name = "QRST", .maxPlayers = 16, .playerTtl = 60'000, .emptyTtl = 60'000});
  evening.Say(2, EnterLobby{});
  EXPECT_EQ(evening.Last<RoomList>(2)->rooms.size(), 1u);
  evening.Go(1);
  evening.Pass(1);
  EXPECT_TRUE(evening.Last<RoomList>(2)->rooms.at(0).removed);
  evening.Say(2, Join{"QRST"});
  EXPECT_EQ(evening.Last<Answer>(2)->refusal, Refusal::NoSuchRoom);
  evening.Say(2, JoinAny{.otherwise = Create{}});
  EXPECT_NE(evening.Last<Joined>(2)->name, "QRST");
  evening.Greet(3, "ann", key);
  evening.Say(3, EnterLobby{});
  EXPECT_EQ(evening.Last<RoomList>(3)->rooms.size(), 2u) << "his place waits for him";
  evening.Say(3, Join{"QRST", true});
  EXPECT_EQ(evening.Last<Joined>(3)->name, "QRST");
}

// Friends behind one router lose their lines together. Whoever was alone opens the same room anew.
TEST(RoomHalls, WaitForTwoWhoMayComeBack) {
  const struct {
    const char* what;
    bool two;
    double away;  // seconds
    bool waits;
  } cases[] = {
      {"both for a moment", true, 15, true}, {"both for good", true, 25, false}, {"one alone", false, 0.5, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Evening evening;
    const std::string ann = NewSigningKey(), bob = NewSigningKey();
    evening.Greet(1, "ann", ann);
    evening.Greet(2, "bob", bob);
    evening.Say(1, Create{.name = "QRST", .maxPlayers = 2, .playerTtl = -1});
    if (c.two) evening.Say(2, Join{"QRST"});
    evening.Go(1);
    evening.Pass(5);
    evening.Go(2);
    evening.Pass(c.away);
    evening.Greet(3, "ann", ann);
    evening.Say(3, Join{"QRST", true});
    EXPECT_EQ(evening.Last<Joined>(3).has_value(), c.waits);
    if (c.waits) continue;
    evening.Say(3, Create{.name = "QRST"});
    EXPECT_TRUE(evening.Last<Joined>(3));
  }
}

// Strangers see no private room, and nobody gets into one that expects somebody else.
TEST(RoomHalls, PrivateRoomsAreForWhoKnowsTheNameAndIsExpected) {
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
    Evening evening;
    evening.Greet(1, "ann");
    evening.Greet(2, c.who);
    evening.Say(2, EnterLobby{});
    evening.Say(1, Create{.name = "QRST", .maxPlayers = 2, .visible = false, .properties = c.properties});
    evening.Pass(1);
    evening.Say(2, Search{.filter = "1=1"});
    for (const RoomList& list : evening.All<RoomList>(2)) EXPECT_TRUE(list.rooms.empty());
    evening.Say(2, Search{.filter = std::string(searchByName) + "QRST"});
    EXPECT_EQ(evening.Last<RoomList>(2)->rooms.size(), size_t(c.finds));
    evening.Say(2, JoinAny{});
    EXPECT_EQ(evening.Last<Answer>(2)->refusal, Refusal::NoSuchRoom);
    evening.Say(2, Join{"QRST"});
    EXPECT_EQ(evening.Last<Joined>(2).has_value(), c.refusal == Refusal::None);
    if (c.refusal != Refusal::None) EXPECT_EQ(evening.Last<Answer>(2)->refusal, c.refusal);
    evening.Go(1);
    evening.Go(2);
    evening.Greet(3, "cid");
    evening.Say(3, EnterLobby{});
    evening.Pass(1);
    EXPECT_TRUE(evening.Last<RoomList>(3)->rooms.empty()) << "nor does anybody hear that it has gone";
  }
}

// As full as a good evening: sixteen players in each of 300 rooms, all named in the lobby.
TEST(RoomHalls, ListAllRoomsHoweverManyThereAre) {
  Evening evening;
  const std::vector<std::string> players(16, std::string(36, 'a'));
  for (Evening::Peer peer = 1; peer <= 300; ++peer) {
    evening.Greet(peer, "p" + std::to_string(peer));
    evening.Say(peer, Create{.maxPlayers = 16, .lobbyProperties = {"players"}, .properties = {{"players", players}}});
  }
  evening.Greet(1000, "late");
  evening.Say(1000, Search{.filter = "1=1"});
  size_t rooms = 0;
  for (const RoomList& list : evening.All<RoomList>(1000)) rooms += list.rooms.size();
  EXPECT_EQ(rooms, 300u);
  EXPECT_FALSE(evening.Last<RoomList>(1000)->more);
  for (const std::string& bytes : evening.heard[1000])
    EXPECT_LT(bytes.size(), 2 * largestMessage) << "they come in pieces";
}

struct AnyView {  // with numbers that no honest program has
  static constexpr Kind kind = Kind::MakeView;
  Json view;
};
FIELDS(AnyView, view)

// One program must not close the rooms for all others.
TEST(RoomHalls, EndWhatAStrangerMustNotDo) {
  const auto view = [](const char* member, Json value) {
    Json made = ToJson(RoomView{1001, 1, "x"});
    made[member] = std::move(value);
    return Pack(AnyView{made});
  };
  const std::string fat(30'000, 'x');
  const struct {
    const char* what;
    std::string message;
    bool dropped;
    Refusal refusal;
  } cases[] = {
      {"a lobby full of one room", Pack(Create{.lobbyProperties = {"x"}, .properties = {{"x", fat}}}), false,
       Refusal::NotAllowed},
      {"one room more while others are in his", Pack(Create{}), false, Refusal::TooMany},
      {"a heavy player", Pack(SetPlayer{"Bad", {{"x", fat}}}), true, Refusal::None},
      {"a car beyond the end of the world", view("position", {1e300, 0, 0}), true, Refusal::None},
      {"a car in another city", view("position", {0, 3e38, 0}), true, Refusal::None},
      {"a car that is turned by nothing", view("rotation", {0, 0, 0, 0}), true, Refusal::None},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Evening evening;
    evening.Greet(1, "bad");
    // For TooMany he makes as many rooms as he may have, and leaves a friend in each. Otherwise one will do.
    for (Evening::Peer friendOfHis = 2; friendOfHis < 2 + RoomHall::mostRoomsOfOne; ++friendOfHis) {
      evening.Greet(friendOfHis, "f" + std::to_string(friendOfHis));
      evening.Say(1, Create{});
      evening.Say(friendOfHis, Join{evening.Last<Joined>(1)->name});
      if (c.refusal != Refusal::None) evening.Say(1, Leave{});
      if (c.refusal != Refusal::TooMany) break;
    }
    evening.hall.Received(1, c.message);
    EXPECT_EQ(evening.dropped.contains(1), c.dropped);
    if (c.refusal != Refusal::None) EXPECT_EQ(evening.Last<Answer>(1)->refusal, c.refusal);
  }
}

TEST(RoomHalls, OfTheirOwnEmptyRoomsTheOldestGivesWay) {
  Evening evening;
  evening.Greet(1, "ann");
  for (int i = 0; i < 10; ++i) {
    evening.Say(1, Create{.name = "R" + std::to_string(i), .playerTtl = 60'000, .emptyTtl = 2'000'000'000});
    evening.Say(1, Leave{false});
    evening.Pass(1);
  }
  evening.Say(1, Search{.filter = "1=1"});
  EXPECT_EQ(evening.Last<RoomList>(1)->rooms.size(), size_t(RoomHall::mostRoomsOfOne));
  evening.Pass(700);
  EXPECT_TRUE(evening.hall.PlayersInRooms("v1") == 0);
  evening.Say(1, Search{.filter = "1=1"});
  EXPECT_TRUE(evening.Last<RoomList>(1)->rooms.empty()) << "no room lives for weeks";
}

TEST(RoomHalls, OfAllEmptyRoomsTheOldestGivesWay) {
  Evening evening;
  evening.hall.mostRooms = 5;
  for (Evening::Peer peer = 1; peer <= 20; ++peer) {
    evening.Greet(peer, "x" + std::to_string(peer));
    evening.Say(peer, Create{.name = "R" + std::to_string(peer), .playerTtl = 60'000, .emptyTtl = 600'000});
    ASSERT_TRUE(evening.Last<Joined>(peer)) << peer;
    if (peer > 1) evening.Say(peer, Leave{false});
    evening.Pass(1);
  }
  evening.Say(20, Join{"R20", true});
  EXPECT_EQ(evening.All<Joined>(20).size(), 2u);
  evening.Say(2, Join{"R1"});
  EXPECT_TRUE(evening.Last<Joined>(2)) << "somebody is there";
}

TEST(RoomHalls, WhatAPlayerIsGivenHasLimits) {
  Evening evening;
  evening.hall.data = std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, "");
  evening.Greet(1, "ann");
  evening.Say(1, Create{.name = "QRST", .maxPlayers = 0, .playerTtl = -1});
  evening.Greet(2, "bob");
  for (int i = 0; i < 3; ++i) {
    evening.Say(2, SetPlayer{"Bob", {{"k" + std::to_string(i), 1}, {"k" + std::to_string(i - 1), nullptr}}});
    evening.Say(2, Join{"QRST", i > 0});
    evening.Say(2, Leave{false});
  }
  EXPECT_EQ(evening.Last<PlayerCame>(1)->player.properties, Json({{"k2", 1}})) << "as he is now";

  for (Evening::Peer peer = 3; peer <= 300; ++peer) {
    evening.Greet(peer, "p" + std::to_string(peer));
    evening.Say(peer, Join{"QRST"});
  }
  EXPECT_FALSE(evening.Last<Joined>(300)) << "a room without a limit has one, too";
  EXPECT_EQ(evening.Last<Joined>(3)->maxPlayers, 0);

  for (const int number : {7, 8}) evening.Say(2, AskData{{{DataQuestion::Act::Listen, number, "notes/ann"}}});
  evening.Pass(1);
  evening.heard[2].clear();
  evening.Say(1, AskData{{{DataQuestion::Act::Write, 1, "notes/ann", "hi"}}});
  evening.Pass(1);
  ASSERT_EQ(evening.All<DataIs>(2).size(), 1u);
  EXPECT_EQ(evening.Last<DataIs>(2)->answers.size(), 1u) << "the same news once";

  evening.hall.Connected(1000);
  evening.Pass(4);
  EXPECT_TRUE(evening.dropped.empty());
  evening.Pass(2);
  EXPECT_EQ(evening.dropped, std::set<Evening::Peer>{1000}) << "he has not said who he is";
}

// Short answers that are due at once: all of them in one list would be more than his program reads.
TEST(RoomHalls, AnswerHoweverMuchIsAskedAtOnce) {
  Evening evening;
  evening.hall.data = std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, "");
  evening.Greet(1, "ann");
  const std::vector<DataQuestion> questions(longestList / 2, {DataQuestion::Act::Read, 1, "notes/ann"});
  for (int i = 0; i < 3; ++i) evening.Say(1, AskData{questions});
  evening.Pass(1);
  size_t answers = 0;
  for (const DataIs& told : evening.All<DataIs>(1)) answers += told.answers.size();
  EXPECT_EQ(answers, 3 * questions.size());
}

// In a school many play behind one address. If together they ask for too much, only those are dropped who ask for most.
TEST(RoomHalls, NeighboursOfAStrangerPlayOn) {
  Evening evening;
  evening.hall.mostMessagesOfAddress = 200;
  constexpr Evening::Peer pupil = 1, stranger = 2, last = 10;
  for (Evening::Peer peer = pupil; peer <= last; ++peer) {
    evening.Greet(peer, "p" + std::to_string(peer), NewSigningKey(), 7);
    evening.Say(peer, JoinAny{.otherwise = Create{}});
  }
  for (int second = 0; second < 3; ++second) {
    evening.Pass(1);
    for (int i = 0; i < 40; ++i)
      for (Evening::Peer peer = pupil; peer <= last; ++peer)
        if (peer != pupil || i < 10) evening.Say(peer, Tell{1});
  }
  EXPECT_FALSE(evening.dropped.contains(pupil));
  EXPECT_TRUE(evening.dropped.contains(stranger));
}

TEST(RoomHalls, AnIdInUseIsNeverForgotten) {
  Evening evening;
  evening.hall.mostIds = 50;
  const std::string ann = NewSigningKey(), bob = NewSigningKey(), thief = NewSigningKey();
  evening.Greet(1, "ann", ann);
  evening.Greet(2, "bob", bob);
  evening.Say(2, Create{.name = "QRST", .playerTtl = 600'000, .emptyTtl = 600'000});
  evening.Go(2);
  for (int i = 0; i < 200; ++i) {
    EXPECT_TRUE(evening.Greet(3, "x" + std::to_string(i), thief));
    evening.Go(3);
    evening.Pass(0.1);
  }
  for (const char* id : {"ann", "bob"}) {
    EXPECT_FALSE(evening.Greet(3, id, thief)) << id;
    evening.Go(3);
  }
}

TEST(RoomHalls, AnIdOutlivesTheServiceThatWasKilled) {
  TestApp app;
  const std::string ann = NewSigningKey();
  const auto open = [](Evening& evening) {
    evening.hall.data =
        std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, Files::DataFolder() / "rooms.db");
  };
  auto* killed = new Evening;  // it never gets to clean up
  open(*killed);
  EXPECT_TRUE(killed->Greet(1, "ann", ann));
  killed->Pass(1);
  Evening next;
  open(next);
  EXPECT_FALSE(next.Greet(1, "ann", NewSigningKey()));
  EXPECT_TRUE(next.Greet(2, "ann", ann));
}

// While their disk is full, nobody hears that something is kept for him, and all can play.
TEST(RoomHalls, ConfirmOnlyWhatIsStored) {
  TestApp app;
  ::signal(SIGXFSZ, SIG_IGN);
  Evening evening;
  evening.hall.data =
      std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*"}}, Files::DataFolder() / "rooms.db");
  evening.Greet(1, "ann");
  const auto writes = [&](const std::string& note) {
    evening.heard[1].clear();
    evening.Say(1, AskData{{{DataQuestion::Act::Write, 1, "notes/ann", note}}});
    evening.Pass(1);
    const auto told = evening.Last<DataIs>(1);
    EXPECT_TRUE(told) << "he waits for an answer";
    return told && told->answers.front().done;
  };
  EXPECT_TRUE(writes("before"));
  rlimit before{};
  ::getrlimit(RLIMIT_FSIZE, &before);
  const rlimit full{1, before.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &full);
  EXPECT_FALSE(writes("lost"));
  EXPECT_FALSE(writes("lost, too"));
  EXPECT_TRUE(evening.Greet(2, "bob"));
  ::setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_TRUE(writes("after"));
}

// Whatever a stranger sends, the honest ones play on.
TEST(RoomHalls, BearAnyMessage) {
  ShowLogFrom(LogLevel::Error);  // the hall logs why it drops each stranger
  Evening evening;
  evening.hall.data = std::make_unique<SharedData>(std::vector<DataRule>{{.path = "notes/*/x"}}, "");
  evening.Greet(1, "player1");
  evening.Greet(2, "player2");
  evening.Say(1, Create{.name = "QRST", .maxPlayers = 16, .playerTtl = 1000, .emptyTtl = 1000});
  evening.Say(2, Join{"QRST"});

  Babble babble({Pack(Hello{.user = "player3"}), Pack(Search{.filter = "1=1"}), Pack(Create{.name = "ABCD"}),
                 Pack(Join{"QRST"}), Pack(JoinAny{}), Pack(SetPlayer{"Bad", {{"a", 1}}}), Pack(Leave{}),
                 Pack(EnterLobby{}), Pack(RemoveView{1001}), Pack(MakeView{{3001, 3, "ghost"}}),
                 Pack(Stream{1001, 1, 0, {1}}), Pack(AskTime{1}), Pack(Tell{1, {}, To::All}),
                 Pack(SetProperties{{{"race_1001", "x"}}, Json::object()}), Pack(Call{1001, "Honk", {1}}),
                 Pack(AskData{{{DataQuestion::Act::Write, 1, "notes/player3/x", "hi"},
                               {DataQuestion::Act::Listen, 2, "notes/player1/x"},
                               {DataQuestion::Act::Delete, 3, "notes/player3/x"}}})});
  Evening::Peer stranger = 3;
  evening.Greet(stranger, "player3");
  for (int i = 0; i < 100'000; ++i) {
    evening.hall.Received(stranger, babble.Next());
    if (evening.dropped.erase(stranger)) {
      evening.Go(stranger++);
      evening.Greet(stranger, "player" + std::to_string(stranger));
    }
    if (i % 50 == 0) evening.Pass(1);
  }
  evening.heard.clear();
  evening.Say(1, SetProperties{{{"fine", 1}}, Json::object()});
  EXPECT_EQ(evening.heard[1].size(), 2u) << "answer and change";
  EXPECT_EQ(evening.heard[2].size(), 1u);
}
