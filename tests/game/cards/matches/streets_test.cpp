#include <gtest/gtest.h>

#include <map>
#include <numeric>

#include "engine/base/Crypto.h"
#include "engine/base/File.h"
#include "game/cards/matches/streets/StreetCall.h"
#include "game/cards/matches/streets/StreetMind.h"
#include "game/cards/matches/streets/StreetTile.h"
#include "game/cards/matches/streets/StreetWire.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "services/rooms/RoomClient.h"
#include "services/rooms/RoomServer.h"
#include "tests/game/cards/matches/SimulatedPlayers.h"

namespace {

using Kind = StreetMatch::Kind;
using Choose = std::function<int(const StreetMatch&, int side)>;

// The pull of a common truck of the first arena at this level, from 1. Levels above its highest one go on in the same
// steps.
int PullAt(int level) {
  static const std::vector<int> pulls = [] {
    const Json cards = ParseJson(ReadFileOrThrow("content/resources/Data/players.json"), "players.json");
    return cards["playerStatic"][0]["overall"].get<std::vector<int>>();
  }();
  return pulls[0] + (level - 1) * (pulls[1] - pulls[0]);
}

// A line-up with one truck of each type, at about this level.
StreetMatch::LineUp Trucks(int level, int spread, Random::Sequence& chance) {
  StreetMatch::LineUp trucks;
  for (int kind = 0; kind < StreetMatch::size; ++kind)
    trucks[kind] = {.kind = kind, .pull = PullAt(std::max(1, level + chance.Range(-spread, spread + 1)))};
  return trucks;
}

Choose By(Strategy strategy, Random::Sequence& chance) {
  return [strategy, &chance](const StreetMatch& match, int side) {
    return match.UnsentTrucks(side)[strategy(StreetView::Of(match, side), chance)];
  };
}
// Creates a new opponent for each match.
Choose By(StreetComputer::Manner manner, Random::Sequence& chance) {
  auto computer = std::make_shared<std::optional<StreetComputer>>();
  return [=, &chance](const StreetMatch& match, int side) {
    if (match.StreetIndex() == 0) computer->emplace(manner, chance.Next());
    return (*computer)->Choose(match, side, false);
  };
}

// Always sends the same truck to streets with the same number of guests, whatever the other side does. `order` contains
// the truck's rank for 1 to 5 guests; 0 is the weakest.
Choose Always(const StreetComputer::Order& order) {
  return [=](const StreetMatch& match, int side) {
    for (int truck : match.UnsentTrucks(side))
      if (match.Rank(side, truck) == order[match.CurrentStreet().OwnGuests() - 1]) return truck;
    return -1;
  };
}

struct Tally {
  int won = 0;          // by the first side
  int leadChanged = 0;  // matches in which the lead has changed
  int streets = 0;
  int photoFinishes = 0;  // streets won by 1
  // by number of guests: trucks that the second side has sent, and the sum of their ranks
  std::array<int, StreetMatch::size> times{}, ranks{};
};

Tally Play(int matches, int levelA, int levelB, int spread, const Choose& a, const Choose& b,
           Random::Sequence& chance) {
  Tally tally;
  for (int i = 0; i < matches; ++i) {
    StreetMatch match(Kind::Duel, Trucks(levelA, spread, chance), Trucks(levelB, spread, chance), chance.Next());
    int leader = -1, changes = 0;
    while (!match.Over()) {
      const StreetMatch::Street& street = match.Send({a(match, 0), b(match, 1)}, chance);
      const size_t guests = size_t(street.OwnGuests() - 1);
      ++tally.times[guests];
      tally.ranks[guests] += match.Rank(1, street.picks[1]);
      tally.photoFinishes += street.winner >= 0 && std::abs(street.numbers[0] - street.numbers[1]) <= 1;
      ++tally.streets;
      if (match.GuestsWon(0) == match.GuestsWon(1)) continue;
      const int newLeader = match.GuestsWon(0) > match.GuestsWon(1) ? 0 : 1;
      changes += leader >= 0 && newLeader != leader;
      leader = newLeader;
    }
    EXPECT_GE(match.StreetIndex(), 4) << "the match ended before the last two streets";
    tally.won += match.Winner() == 0;
    tally.leadChanged += changes > 0;
  }
  return tally;
}

}  // namespace

// Measures what makes the match worth playing: thinking pays off, no strategy beats all others, better trucks help, and
// players who always send their trucks in the same order lose.
TEST(Streets, ThinkingBeatsRandomTapsAndFixedOrders) {
  TestApp app;
  Random::Sequence chance(1);
  constexpr int matches = 2000;
  struct Row {
    const char* who;
    int levelA, levelB, spread;
    Choose a, b;
    int least, most;  // percent won
  };
  const auto by = [&](Strategy strategy) { return By(strategy, chance); };
  const Choose opponent = By(StreetComputer::Manner{}, chance);
  const StreetComputer::Order orders[] = {{0, 1, 2, 3, 4}, {1, 0, 2, 4, 3}};
  const Choose informed = By({.habits = {.byGuests = {orders[0], orders[1]}, .byStreet = {orders[0]}}}, chance);
  const Row rows[] = {
      {"equal cards, two people", 4, 4, 0, by(Person), by(Person), 44, 56},
      {"one level more, mixed", 5, 4, 1, by(Person), by(Person), 70, 85},
      {"person, arena 0", 1, 1, 0, by(Person), opponent, 58, 75},
      {"person, arena 1", 2, 2, 1, by(Person), opponent, 58, 75},
      {"person, arena 8", 9, 9, 1, by(Person), opponent, 58, 75},
      {"person with habits, arena 1", 2, 2, 1, by(Person), informed, 45, 75},
      {"random taps, arena 0", 1, 1, 0, by(RandomTaps), opponent, 20, 42},
      {"random taps, arena 1", 2, 2, 1, by(RandomTaps), opponent, 20, 42},
      {"random taps, arena 8", 9, 9, 1, by(RandomTaps), opponent, 20, 42},
      {"a known order, arena 0", 1, 1, 0, Always(orders[0]), informed, 0, 40},
      {"a known order, arena 1", 2, 2, 1, Always(orders[0]), informed, 0, 40},
      {"other known order, arena 1", 2, 2, 1, Always(orders[1]), informed, 0, 40},
      {"weakest first, arena 1", 2, 2, 1, by(WeakestFirst), opponent, 0, 52},
      {"weakest, known, arena 0", 1, 1, 0, by(WeakestFirst), informed, 0, 20},
      {"weakest, known, arena 8", 9, 9, 1, by(WeakestFirst), informed, 0, 20},
      {"strongest first, arena 0", 1, 1, 0, by(StrongestFirst), opponent, 0, 35},
  };
  for (const Row& row : rows) {
    const Tally tally = Play(matches, row.levelA, row.levelB, row.spread, row.a, row.b, chance);
    const float percent = 100.f * float(tally.won) / matches;
    const float streets = float(tally.streets) / matches;
    fmt::print("{:28}{:5.1f} % won, lead changes in {} %, decided after street {:.1f}, a photo finish in {} %\n",
               row.who, percent, 100 * tally.leadChanged / matches, streets, 100 * tally.photoFinishes / matches);
    const auto rank = [&](size_t guests) { return float(tally.ranks[guests - 1]) / float(tally.times[guests - 1]); };
    if (row.least > 0) EXPECT_GE(rank(5) - rank(1), 0.7f) << row.who << ": full streets should get better trucks";
    EXPECT_GE(percent, row.least) << row.who;
    EXPECT_LE(percent, row.most) << row.who;
  }
}

// The opponents have trucks like those that content/bundles/data/trophyMatchmaking.json gives to a newcomer's first
// opponents.
TEST(Streets, BeginnersOftenWinWithRandomTaps) {
  TestApp app;
  Random::Sequence chance(8);
  constexpr int matches = 2000;
  struct Row {
    const char* who;
    Strategy strategy;
    int least, most;  // percent won
  };
  const Row rows[] = {
      {"random taps", RandomTaps, 38, 45},
      {"person", Person, 67, 75},
  };
  for (const Row& row : rows) {
    int won = 0;
    for (int i = 0; i < matches; ++i) {
      StreetMatch::LineUp theirTrucks = Trucks(1, 0, chance);
      for (StreetMatch::Truck& truck : theirTrucks)
        truck.pull = int(std::lround(0.9f * float(PullAt(chance.Range(1, 5)))));
      StreetMatch match(Kind::Duel, Trucks(1, 0, chance), theirTrucks, chance.Next());
      const Choose player = By(row.strategy, chance), opponent = By({.mistakeChance = 0.65f}, chance);
      while (!match.Over()) match.Send({player(match, 0), opponent(match, 1)}, chance);
      won += match.Winner() == 0;
    }
    const float percent = 100.f * float(won) / matches;
    fmt::print("{:16}{:5.1f} % won\n", row.who, percent);
    EXPECT_GE(percent, row.least) << row.who;
    EXPECT_LE(percent, row.most) << row.who;
  }
}

// When the player's time runs out, their weakest truck is sent automatically. The opponent has already chosen by then,
// but can still change its pick, since nobody has seen it.
TEST(Streets, IdlePlayersHardlyEverWin) {
  TestApp app;
  Random::Sequence chance(12);
  constexpr int matches = 1000;
  int won = 0;
  for (int i = 0; i < matches; ++i) {
    const int level = 1 + i % 9;
    StreetMatch match(Kind::Duel, Trucks(level, 1, chance), Trucks(level, 1, chance), chance.Next());
    ComputerOpponent opponent(1, {.mistakeChance = i % 2 ? 0.65f : 0}, chance.Next());
    while (!match.Over()) {
      opponent.OnStreetOpened(match);
      while (!opponent.Chosen()) app.Step(1);
      const int late = match.Weakest(0);
      opponent.OnPlayerSent(match, late, true);
      match.Send({late, *opponent.Pick()}, chance);
    }
    won += match.Winner() == 0;
  }
  fmt::print("{} of {} won\n", won, matches);
  EXPECT_LE(won, matches / 20);
}

// If an opponent can force a win in the last two streets, or in the last one, it must do so.
TEST(Streets, OpponentsTakeEveryCertainWin) {
  TestApp app;
  Random::Sequence chance(2);
  int sureWins = 0;
  for (int i = 0; i < 3000; ++i) {
    const Kind kind = i % 2 ? Kind::Mirror : Kind::Duel;
    StreetMatch match(kind, Trucks(3, 1, chance), Trucks(3, 1, chance), chance.Next());
    StreetComputer opponent({}, chance.Next());
    const Choose randomTaps = By(RandomTaps, chance);
    while (match.StreetIndex() < 3) match.Send({randomTaps(match, 0), opponent.Choose(match, 1, false)}, chance);
    const StreetView view = StreetView::Of(match, 1);
    bool wins = false;
    for (size_t mine : {0, 1}) {
      const StreetView outcomes[] = {view.After(mine, 0).After(0, 0), view.After(mine, 1).After(0, 0)};
      wins |= outcomes[0].lead > 0 && outcomes[1].lead > 0;
    }
    while (!match.Over()) match.Send({randomTaps(match, 0), opponent.Choose(match, 1, false)}, chance);
    sureWins += wins;
    if (wins) ASSERT_EQ(match.Winner(), 1) << i;
  }
  EXPECT_GT(sureWins, 500);
}

TEST(Streets, OpponentsSendGoodTrucksToFullStreets) {
  TestApp app;
  Random::Sequence chance(6);
  for (int i = 0; i < 1000; ++i) {
    StreetMatch match(Kind::Duel, Trucks(2, 1, chance), Trucks(2, 1, chance), chance.Next());
    StreetComputer opponent({}, chance.Next());
    while (match.StreetIndex() < 2) {
      const int guests = match.CurrentStreet().worth, sent = opponent.Choose(match, 1, false),
                rank = match.Rank(1, sent);
      ASSERT_TRUE(guests >= 4 ? rank >= 2 : rank < 3) << "truck " << rank << " for " << guests << " guests";
      match.Send({match.UnsentTrucks(0)[0], sent}, chance);
    }
  }
}

TEST(Streets, EasyOpponentsAvoidObviousMistakes) {
  TestApp app;
  Random::Sequence chance(9);
  for (int i = 0; i < 1000; ++i) {
    StreetMatch match(Kind::Duel, Trucks(2, 1, chance), Trucks(2, 1, chance), chance.Next());
    StreetComputer opponent({.mistakeChance = 1}, chance.Next());
    while (match.StreetIndex() < 3) {
      const int sent = opponent.Choose(match, 1, false), worth = match.CurrentStreet().worth;
      const auto left = match.Streets() | std::views::drop(match.StreetIndex() + 1);
      const auto comparesToAll = [&](auto compare) {
        return std::ranges::all_of(left, [&](const auto& street) { return compare(worth, street.worth); });
      };
      if (comparesToAll(std::greater())) ASSERT_NE(sent, match.Weakest(1));
      const auto rank = [&](int truck) { return match.Rank(1, truck); };
      if (comparesToAll(std::less())) ASSERT_NE(sent, std::ranges::max(match.UnsentTrucks(1), {}, rank));
      ASSERT_NE(rank(sent), worth >= 4 ? 0 : 4) << worth << " guests";
      match.Send({match.UnsentTrucks(0)[0], sent}, chance);
    }
  }
}

TEST(Streets, EverybodyWinsTheFirstMatchButRarelyAllGuests) {
  TestApp app;
  Random::Sequence chance(7);
  const Strategy strategies[] = {RandomTaps, Person, WeakestFirst, StrongestFirst};
  std::map<int, int> crowds;
  for (int i = 0; i < 2000; ++i) {
    StreetMatch match(Kind::First, Trucks(1, i % 2, chance), Trucks(5, 2, chance), chance.Next());
    const Choose choose = By(strategies[i % 4], chance);
    StreetComputer computer({}, chance.Next());
    while (!match.Over()) {
      const int mine = choose(match, 0);
      EXPECT_GE(match.Send({mine, computer.Answer(match, 1, mine)}, chance).winner, 0) << "a tie";
    }
    ASSERT_EQ(match.Winner(), 0) << i;
    int played = 0;
    for (const StreetMatch::Street& street : match.Streets() | std::views::take(match.StreetIndex()))
      played += street.worth;
    EXPECT_EQ(match.GuestsWon(0) + match.GuestsWon(1), played);
    EXPECT_EQ(match.FinalGuests(0) + match.FinalGuests(1), StreetMatch::allGuests);
    ++crowds[match.FinalGuests(0)];
  }
  for (const auto& [count, times] : crowds) fmt::print("{} guests in {} matches\n", count, times);
  EXPECT_LT(crowds[15], 60);
}

TEST(Streets, TiedGuestsMoveOnAndTheLastStreetHasAnEncore) {
  TestApp app;
  int walked = 0, encores = 0;
  Random::Sequence chance(3);
  for (int i = 0; i < 5000; ++i) {
    StreetMatch match(Kind::Duel, Trucks(4, 0, chance), Trucks(4, 0, chance), chance.Next());
    while (!match.Over()) {
      const int now = match.StreetIndex(), own = now < 4 ? match.Streets()[now + 1].worth : 0;
      // Both trucks are of the same type and level, so only the applause decides.
      const StreetMatch::Street street = match.Send({match.UnsentTrucks(0)[0], match.UnsentTrucks(1)[0]}, chance);
      encores += street.encores;
      if (street.winner >= 0 || now == 4) continue;
      ++walked;
      EXPECT_EQ(match.CurrentStreet().carriedOver, street.worth);
      EXPECT_EQ(match.CurrentStreet().worth, street.worth + own);
    }
    EXPECT_GE(match.Winner(), 0);
  }
  EXPECT_GT(walked, 0);
  EXPECT_GT(encores, 0);
}

TEST(Streets, AnnouncementsNameWhatDecidedAStreet) {
  TestApp app;
  Random::Sequence chance(6);
  StreetMatch match(Kind::Duel, Trucks(1, 0, chance), Trucks(2, 0, chance), chance.Next());
  const StreetMatch::PerSide sent = {0, 0};
  const struct {
    StreetMatch::Street played;
    const char* words;
    int winner;
  } cases[] = {{{.picks = sent, .numbers = {31, 30}, .winner = 0}, "Photo finish!", 1},
               {{.picks = sent, .numbers = {30, 48}, .winner = 1}, "Landslide!", -1},
               {{.picks = sent, .applause = {0, 1}, .numbers = {30, 31}, .winner = 1}, "Applause decides it!", -1},
               {{.picks = sent, .numbers = {38, 30}, .winner = 0}, "", 1},
               {{.picks = sent, .numbers = {30, 30}}, "", 0}};
  for (const auto& each : cases) {
    const StreetCall call = StreetCall::Of(match, each.played, 0);
    EXPECT_EQ(call.words, each.words);
    EXPECT_EQ(call.winner, each.winner) << each.words;
  }

  while (!match.Over()) match.Send({match.UnsentTrucks(0)[0], match.UnsentTrucks(1)[0]}, chance);
  for (int street : {0, 1}) {  // whichever side has won the street
    const StreetMatch::Street last{.picks = sent, .numbers = {street ? 30 : 60, 40}, .winner = street};
    EXPECT_EQ(StreetCall::Of(match, last, match.Winner()).words, "Won");
    EXPECT_EQ(StreetCall::Of(match, last, 1 - match.Winner()).words, "Lost");
  }
}

TEST(Streets, HaveAPictureForEachGuest) {
  TestApp app;
  for (int i = 0; i < 100; ++i) EXPECT_NO_THROW(StreetTile::GuestPicture());
}

TEST(Streets, CoopMatchesEndAfterThreeHungryStreets) {
  TestApp app;
  Random::Sequence chance(5);
  const int cases[][3] = {{1, 6, 9}, {12, 16, 20}};  // level, and the range of streets fed on average
  for (const auto& [level, least, most] : cases) {
    constexpr int matches = 200;
    int fed = 0;
    for (int i = 0; i < matches; ++i) {
      StreetMatch match(Kind::Together, Trucks(level, 0, chance), Trucks(level, 0, chance), chance.Next());
      StreetComputer partner({}, chance.Next());
      while (!match.Over()) {
        StreetMatch::PerSide picks = {-1, -1};
        if (match.StreetIndex() % 2) picks[1] = partner.Choose(match, 1, false);
        picks[0] = StreetComputer::BestPair(match, picks)[0];
        if (picks[1] < 0) picks[1] = partner.Answer(match, 1, picks[0]);
        match.Send(picks, chance);
      }
      EXPECT_EQ(match.HungryStreets(), 3);
      EXPECT_EQ(match.Winner(), -1);
      fed += match.FedStreets();
    }
    fmt::print("level {}: {:.1f} streets fed\n", level, float(fed) / matches);
    EXPECT_GE(fed, least * matches) << level;
    EXPECT_LE(fed, most * matches) << level;
  }
}

// Mirror Street: the same trucks sent in the same order always give the same result, and there is always a winner.
TEST(Streets, MirrorStreetIsDecidedByChoicesAlone) {
  TestApp app;
  Random::Sequence chance(4);
  for (int i = 0; i < 300; ++i) {
    const StreetMatch::LineUp trucks = Trucks(6, 0, chance);
    const uint64_t seed = chance.Next();
    std::array<std::array<int, StreetMatch::size>, 2> orders;
    for (auto& order : orders) {
      std::iota(order.begin(), order.end(), 0);
      chance.Shuffle(order);
    }
    std::set<int> winners;
    for (int again = 0; again < 5; ++again) {
      StreetMatch match(Kind::Mirror, trucks, trucks, seed);
      while (!match.Over()) match.Send({orders[0][match.StreetIndex()], orders[1][match.StreetIndex()]}, chance);
      winners.insert(match.Winner());
    }
    EXPECT_EQ(winners.size(), 1u);
    EXPECT_FALSE(winners.contains(-1));
  }
}

TEST(Streets, TheSameSeedGivesTheSameTasteAndStreets) {
  TestApp app;
  Random::Sequence chance(5);
  std::set<std::array<int, 5>> seen, guestsSeen;
  for (uint64_t seed = 0; seed < 500; ++seed) {
    const StreetMatch here(Kind::Duel, Trucks(1, 0, chance), {}, seed),
        there(Kind::Duel, {}, Trucks(9, 0, chance), seed);
    std::array<int, 5> taste;
    for (int kind = 0; kind < 5; ++kind) {
      taste[kind] = here.TasteOf(kind);
      EXPECT_EQ(here.TasteOf(kind), there.TasteOf(kind));
    }
    seen.insert(taste);
    std::array<int, 5> guests;
    for (size_t street = 0; street < 5; ++street) {
      guests[street] = here.Streets()[street].worth;
      EXPECT_EQ(guests[street], there.Streets()[street].worth);
    }
    guestsSeen.insert(guests);
    EXPECT_EQ(std::accumulate(taste.begin(), taste.end(), 0), 60);
  }
  EXPECT_GT(seen.size(), 200u) << "of 540 tastes";
  EXPECT_EQ(guestsSeen.size(), 24u);
}

namespace {

const std::array<PlayerInfoStatic, 10>& TenCards() {
  static const std::array<PlayerInfoStatic, 10> cards = [] {
    std::array<PlayerInfoStatic, 10> newCards;
    for (int id = 0; id < 10; ++id) newCards[id].id = id;
    return newCards;
  }();
  return cards;
}

StreetMatch::LineUp LineUpFrom(int firstId) {
  StreetMatch::LineUp trucks;
  for (int i = 0; i < 5; ++i) trucks[i] = {.card = &TenCards()[firstId + i], .kind = i, .pull = 30 + 2 * i};
  return trucks;
}

// Two clients on a connection that loses no messages, but duplicates, delays and reorders them.
struct TwoClients {
  struct Message {
    int to, code;
    Json content;
  };
  std::vector<Message> inTransit, allSent;
  std::array<StreetMatch, 2> match;
  std::array<StreetWire, 2> wire;

  TwoClients(Kind kind, uint64_t seed)
      : match{StreetMatch(kind, LineUpFrom(0), LineUpFrom(5), seed),
              StreetMatch(kind, LineUpFrom(0), LineUpFrom(5), seed)},
        wire{Make(0, kind), Make(1, kind)} {}
  StreetWire Make(int side, Kind kind) {
    return StreetWire(side, kind != Kind::Together, [this, side](int code, const Json& content) {
      inTransit.push_back({1 - side, code, content});
      allSent.push_back(inTransit.back());
    });
  }
  void Deliver(Random::Sequence& chance) {
    while (!inTransit.empty()) {
      const size_t which = size_t(chance.Range(0, int(inTransit.size())));
      const Message message = inTransit[which];
      if (chance.Value() < 0.7f)
        inTransit.erase(inTransit.begin() + ptrdiff_t(which));  // otherwise it is delivered again
      if (message.code == StreetWire::hereCode)
        wire[message.to].Resend();
      else
        wire[message.to].Receive(match[message.to], message.code, message.content);
    }
  }
};

}  // namespace

TEST(StreetWire, BothClientsSeeTheSameMatchDespiteBadMessages) {
  TestApp app;
  Random::Sequence chance(11);
  for (int i = 0; i < 300; ++i) {
    const Kind kind = i % 3 ? Kind::Duel : Kind::Together;
    TwoClients two(kind, chance.Next());
    while (!two.match[0].Over()) {
      const int street = two.match[0].StreetIndex();
      StreetMatch::PerSide sent;
      for (int side : {0, 1}) {
        const std::vector<int> waiting = two.match[0].UnsentTrucks(side);
        sent[side] = waiting[chance.Range(0, int(waiting.size()))];
        two.wire[side].Send(two.match[side], sent[side]);
        // A malicious client sends wrong types, other streets, cards that don't exist, and old messages.
        for (int noise = 0; noise < 5; ++noise) {
          const Json nonsense[] = {Json(),
                                   Json(7),
                                   {{"street", street}, {"card", 99}, {"salt", "x"}},
                                   {{"street", "a"}, {"seal", 3}},
                                   {{"street", street + 3}, {"seal", "early"}}};
          const int code = chance.Range(0, 2) ? StreetWire::cardCode : StreetWire::sealCode;
          two.inTransit.push_back({side, code, nonsense[noise]});
        }
        if (kind == Kind::Together)  // without seals, this card would count as the other player's pick
          std::erase_if(two.inTransit,
                        [](const auto& m) { return m.content.is_object() && m.content.value("card", 0) == 99; });
        two.inTransit.push_back(two.allSent[chance.Range(0, int(two.allSent.size()))]);
      }
      two.Deliver(chance);
      ASSERT_TRUE(two.wire[0].Luck(street) && two.wire[0].Luck(street) == two.wire[1].Luck(street)) << i;
      for (int side : {0, 1}) {
        StreetMatch& match = two.match[side];
        const int other = *two.wire[side].Pick(match);
        StreetMatch::PerSide picks;
        picks[1 - side] = other;
        picks[side] = sent[side];
        Random::Sequence luck(*two.wire[side].Luck(street));
        match.Send(picks, luck);
      }
      ASSERT_EQ(two.match[0].GuestsWon(0), two.match[1].GuestsWon(0));
      ASSERT_EQ(two.match[0].FedStreets(), two.match[1].FedStreets());
    }
    EXPECT_EQ(two.match[0].Winner(), two.match[1].Winner());
  }
}

TEST(StreetWire, PicksStayHiddenUntilBothHaveChosen) {
  TestApp app;
  Random::Sequence chance(2);
  TwoClients two(Kind::Duel, 1);
  two.wire[0].Send(two.match[0], 3);
  two.Deliver(chance);
  EXPECT_TRUE(two.wire[1].Chosen(0));
  EXPECT_FALSE(two.wire[1].Pick(two.match[1]));
  two.wire[1].Send(two.match[1], 2);
  two.Deliver(chance);
  EXPECT_EQ(two.wire[1].Pick(two.match[1]), 3);
  EXPECT_EQ(two.wire[0].Pick(two.match[0]), 2);
}

TEST(StreetWire, AClientThatLoadsSlowlyMissesNothing) {
  TestApp app;
  Random::Sequence chance(2);
  for (const Kind kind : {Kind::Duel, Kind::Together}) {
    TwoClients two(kind, 1);
    two.wire[0].Send(two.match[0], 3);
    two.inTransit.clear();  // nobody has received it
    two.wire[1] = two.Make(1, kind);
    two.wire[1].Send(two.match[1], 2);
    two.Deliver(chance);
    EXPECT_EQ(two.wire[1].Pick(two.match[1]), 3) << NameOf(kind);
    EXPECT_EQ(two.wire[0].Pick(two.match[0]), 2) << NameOf(kind);
  }
}

// The player's own match is over by then.
TEST(StreetWire, APlayerWhoWasOfflineInTheLastStreetGetsItsCard) {
  TestApp app;
  rooms::RoomServer server({});
  const auto until = [&](const std::function<bool()>& done) {
    for (const double end = Time::RealNow() + 20; !done() && Time::RealNow() < end; app.Step()) server.Step(0.001f);
    return done();
  };
  rooms::RoomClient &ann = (new SceneObject)->Add<QvPhotonManager>()->Rooms(), bob;
  for (const auto& [client, name] : {std::pair(&ann, "ann"), {&bob, "bob"}}) {
    client->Connect({"127.0.0.1", server.Port(), "v1", name, name, NewSigningKey()});
    ASSERT_TRUE(until([&] { return client->Ready(); }));
    client->JoinAnyRoom({.otherwise = rooms::Create{.name = "ABCD", .maxPlayers = 2, .playerTtl = 60'000}});
    ASSERT_TRUE(until([&] { return client->Room(); }));
  }
  int seals = 0;
  bob.eventReceived.Add([&](const rooms::RoomEvent& event) { seals += event.code == StreetWire::sealCode; });
  const StreetMatch match(Kind::Duel, LineUpFrom(0), LineUpFrom(5), 1);
  RemoteOpponent opponent(0, match);
  opponent.OnPlayerSent(match, 3, false);
  EXPECT_TRUE(until([&] { return seals > 0; }));
  bob.LeaveRoom(/*forGood*/ false);
  ASSERT_TRUE(until([&] { return bob.Ready(); }));
  seals = 0;
  bob.RejoinRoom("ABCD");
  EXPECT_TRUE(until([&] { return seals > 0; }));
}

// What the loser is told must be true: with that swap they would have won.
TEST(Streets, LossTipsSuggestASwapThatWouldHaveWon) {
  TestApp app;
  Random::Sequence chance(3);
  const auto trucks = [&chance](int least) {  // all of the same type, so that the taste doesn't matter
    StreetMatch::LineUp all;
    for (StreetMatch::Truck& truck : all) truck = {.kind = 0, .pull = least + 2 * chance.Range(0, 6)};
    return all;
  };
  int lost = 0, missed = 0;
  for (int i = 0; i < 2000; ++i) {
    const bool ties = i % 2;  // otherwise the applause doesn't matter, either
    const StreetMatch::LineUp mine = trucks(30), theirs = trucks(ties ? 32 : 31);
    const auto play = [&](int here, int there) {
      StreetMatch match(Kind::Duel, mine, theirs, 0);
      Random::Sequence applause{uint64_t(i)};
      std::array<int, StreetMatch::size> order{0, 1, 2, 3, 4};
      std::swap(order[here], order[there]);
      while (!match.Over()) match.Send({order[match.StreetIndex()], match.StreetIndex()}, applause);
      return match;
    };
    const StreetMatch match = play(0, 0);
    if (match.Winner() != 1) continue;
    ++lost;
    int most = 0;  // guests in the fullest street that a winning swap would have won
    for (int here = 0; here < StreetMatch::size; ++here)
      for (int there = 0; there < here; ++there) {
        const StreetMatch other = play(here, there);
        for (int street : {here, there})
          if (other.Winner() == 0 && other.Streets()[street].winner == 0 && match.Streets()[street].winner == 1)
            most = std::max(most, match.Streets()[street].worth);
      }
    const auto missedChance = match.MissedChance(0);
    if (match.StreetIndex() == 5 && !ties)
      ASSERT_EQ(missedChance ? match.Streets()[missedChance->street].worth : 0, most);
    if (!missedChance) continue;
    ++missed;
    // Each truck was sent to the street with the same index.
    const StreetMatch better = play(missedChance->street, missedChance->truck);
    EXPECT_EQ(better.Winner(), 0);
    EXPECT_EQ(better.Streets()[missedChance->street].winner, 0);
  }
  EXPECT_GT(missed, 0);
  EXPECT_GT(lost, missed);
}

// What the loser is told if no swap would have won the match.
TEST(Streets, LossTipsExplainWhatWouldHaveWonGuests) {
  using Lesson = StreetMatch::Lesson;
  TestApp app;
  Random::Sequence chance(8);
  std::map<Lesson, int> lessons;
  for (int i = 0; i < 20000; ++i) {
    StreetMatch match(Kind::Mirror, Trucks(3, 2, chance), Trucks(4, 2, chance), chance.Next());
    const Choose randomTaps = By(RandomTaps, chance), person = By(Person, chance);
    while (!match.Over()) match.Send({(i % 2 ? randomTaps : person)(match, 0), person(match, 1)}, chance);
    const auto played = match.Streets() | std::views::take(match.StreetIndex());
    const auto tie = [](const StreetMatch::Street& street) { return street.numbers[0] == street.numbers[1]; };
    if (match.Winner() != 1 || match.MissedChance(0) || std::ranges::any_of(played, tie)) continue;

    const StreetMatch::LineUp& trucks = match.Trucks(0);
    const auto guests = [&](int here, int there) {  // if these two trucks had been swapped
      int won = 0;
      for (const StreetMatch::Street& street : played) {
        int truck = street.picks[0];
        if (truck == here || truck == there) truck = here + there - truck;
        if (trucks[truck].pull > street.numbers[1]) won += street.worth;
      }
      return won;
    };
    const auto [lesson, street] = match.LessonOfLoss(0);
    ++lessons[lesson];
    const int sent = street < 0 ? -1 : match.Streets()[street].picks[0];
    // guests gained by the best swap of the truck sent to `street`, or of any truck if there is no street
    int most = 0;
    for (int one = 0; one < StreetMatch::size; ++one)
      for (int other = 0; other < one; ++other)
        if (sent < 0 || sent == one || sent == other) most = std::max(most, guests(one, other) - match.GuestsWon(0));
    const auto pull = [](const StreetMatch::Truck& truck) { return truck.pull; };
    const int weakest = int(std::ranges::min_element(trucks, {}, pull) - trucks.begin());
    const int best = std::ranges::max(trucks, {}, pull).pull;
    switch (lesson) {
      case Lesson::None:
        ASSERT_EQ(most, 0) << i;
        break;
      case Lesson::BestUnsent:
      case Lesson::KeepStronger:
        ASSERT_GT(most, 0) << i;
        break;
      case Lesson::BestBeaten:
      case Lesson::GiveUp:
        ASSERT_LT(best, match.Streets()[street].numbers[1]) << i;
        ASSERT_GE(guests(sent, weakest), match.GuestsWon(0)) << i;
        ASSERT_GT(trucks[sent].pull, trucks[weakest].pull) << i;
        break;
    }
  }
  for (const auto& [lesson, times] : lessons) fmt::print("{}: {} times\n", NameOf(lesson), times);
  EXPECT_EQ(lessons.size(), 5u);
}
