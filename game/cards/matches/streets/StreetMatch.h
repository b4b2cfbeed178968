#pragma once
#include <array>
#include <string>
#include <vector>

#include "game/Game.h"

struct PlayerInfoStatic;

// The rules of a match, without any graphics. Each side has a line-up of five trucks and sends one of them to each of
// five streets, one after the other. The truck with the higher number wins the guests of the street. Its number is its
// pull, which comes from its card, plus a bonus for its type ("today's taste", drawn anew for each match), plus
// applause, which is luck. A duel ends as soon as its result can no longer change.
//
// Online, both devices compute the same match. If you change a rule here, or the order in which random numbers are
// drawn, raise `rooms.version` in content/settings/settings.json, so that players with different versions never meet.
//
//   StreetMatch match(StreetMatch::Kind::Duel, trucks, theirs, seed);
//   const StreetMatch::Street& street = match.Send({2, 4}, luck);  // which of their trucks both sides send
class StreetMatch {
 public:
  static constexpr int size = 5;  // trucks per side, types of trucks, and streets
  // The types of cards that take part, in the order of a line-up and of `tasteChips` in ui/cards/match.json. Devices in
  // a room use these names to read each other's line-ups.
  static constexpr std::array<std::string_view, size> cardTypes = {"Striker", "Forward", "RightWing", "LeftWing",
                                                                   "Midfield"};
  static constexpr int maxApplause = 1;                    // only decides between equal trucks
  static constexpr int allGuests = size * (size + 1) / 2;  // in all five streets together
  static constexpr int guestsToWin = allGuests / 2 + 1;    // the majority, which wins a duel
  static constexpr int maxHungryStreets = 3;  // a co-op match ends when this many streets have stayed hungry

  enum class Kind {
    Duel,     // the stronger truck takes the street's guests; after a tie they walk on to the next street
    First,    // a new player's first match, always won: the opponent chooses second, and no two trucks are equal
    Mirror,   // a duel without applause
    Together  // co-op: the two trucks must reach a number together; ends with `maxHungryStreets` hungry streets
  };

  struct Truck {
    const PlayerInfoStatic* card = nullptr;
    int kind = 0;
    int pull = 0;  // including the taste bonus
    bool sent = false;
  };
  using LineUp = std::array<Truck, size>;
  using PerSide = std::array<int, 2>;  // a value for each side

  struct Street {
    int worth = 0;        // guests, or in co-op the number that the two trucks must reach together
    int carriedOver = 0;  // how many of the guests come from earlier streets that ended in a tie
    int OwnGuests() const { return worth - carriedOver; }
    bool over = false;
    PerSide picks = {-1, -1};
    // For both sides. A number is the truck's pull plus its applause.
    PerSide applause = {}, numbers = {};
    int winner = -1;   // a side; −1 = nobody
    int encores = 0;   // how often the applause was drawn again because everything was tied
    bool fed = false;  // in co-op, whether the two trucks have reached `worth`

    PerSide Pulls() const { return {numbers[0] - applause[0], numbers[1] - applause[1]}; }
    int PullDifference() const { return std::abs(Pulls()[0] - Pulls()[1]); }
  };

  static int KindOf(const std::string& cardType);     // index in `cardTypes`; 0 for any other type
  static std::array<int, size> Taste(uint64_t seed);  // today's taste: the bonus for each type
  static Truck Make(const PlayerInfoStatic& card, int level, float strength = 1);

  // The same seed gives the same taste and the same streets on all devices. `rising`: the streets have 1, 2, 3, 4 and 5
  // guests, in this order.
  StreetMatch(Kind kind, LineUp first, LineUp second, uint64_t seed, bool rising = false);

  // Plays the current street. `luck` decides about the applause.
  const Street& Send(PerSide picks, Random::Sequence& luck);

  Kind GetKind() const { return kind; }
  bool Applauds() const { return kind == Kind::Duel; }
  int TasteOf(int truckKind) const { return taste[truckKind]; }  // added to the pull
  const LineUp& Trucks(int side) const { return trucks[side]; }
  const std::vector<Street>& Streets() const { return streets; }  // five; in co-op, five more for each further round
  int StreetIndex() const { return current; }  // from 0; a co-op match goes on counting in further rounds
  const Street& CurrentStreet() const { return streets[current]; }
  // A duel can end before its last street. StreetIndex() is then the first street that wasn't played.
  bool Over() const { return over; }
  int GuestsWon(int side) const { return guestsWon[side]; }
  // Like GuestsWon(), but the winner also gets the guests of streets that weren't played.
  int FinalGuests(int side) const;
  int Winner() const;            // −1 = nobody, or not decided yet
  int Strength(int side) const;  // total pull of its trucks, without the taste bonus
  // How the losing side of a duel could have won: `truck`, which it sent elsewhere, would have won `street` and with it
  // the match, whatever the applause. Empty if no swap of two trucks was enough.
  struct Chance {
    int street, truck;
  };
  // If there are several such streets, returns the one with the most guests.
  std::optional<Chance> MissedChance(int side) const;
  bool Outclassed(int side) const;  // the other side's trucks were clearly stronger
  // What the losing side of a duel can learn from a single street, if no swap of two trucks was enough.
  enum class Lesson {
    None,          // it made the best of every street
    BestUnsent,    // its best truck would have won the street, but was never sent
    BestBeaten,    // its best truck lost there
    KeepStronger,  // a truck that brought fewer guests elsewhere would have won the street
    GiveUp         // none of its trucks would have won the street, so the weakest one is enough
  };
  // The lesson, and the index of the street. If there are several, returns the one with the most guests.
  std::pair<Lesson, int> LessonOfLoss(int side) const;
  int FedStreets() const { return fed; }
  int HungryStreets() const { return hungry; }

  std::vector<int> UnsentTrucks(int side) const;
  int Weakest(int side) const;  // of the unsent trucks
  int Strongest(int side) const;
  int Rank(int side, int truck) const;  // among all five: 0 for the weakest
  bool CanSend(int side, int truck) const;

 private:
  void ResolveDuel(Street& street, Random::Sequence& luck);
  int LastWinner() const;
  void ResolveCoop(Street& street);
  int GuestsLeft() const;
  void EndIfDecided();
  void StartCoopRound();  // co-op: makes all trucks available again, and adds five streets that ask for more

  Kind kind;
  std::array<int, size> taste;
  std::array<LineUp, 2> trucks;
  std::vector<Street> streets;
  std::array<int, 2> guestsWon = {};
  Random::Sequence streetChance;  // for the order of the streets
  int current = 0, fed = 0, hungry = 0;
  bool over = false;
};
