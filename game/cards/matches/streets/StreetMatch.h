#pragma once
#include <array>
#include <string>
#include <vector>

#include "game/Game.h"

struct PlayerInfoStatic;

// One match, without a picture: two line-ups of five trucks and five streets, one after the other, until a duel can't
// be turned any more. Both sides send a truck to each. What a truck draws is its pull, the city's taste of the day for
// its kind, and applause, which is luck.
//
// When two play online, both programs work out the same match. Whoever changes a rule here, or the order in which luck
// is drawn, raises `rooms.version` in content/settings/settings.json: then players of both versions don't meet.
// tools/cards/data/match.py tries out these rules, and the minds of StreetMind: change them there, too.
//
//   StreetMatch match(StreetMatch::Kind::Duel, trucks, theirs, seed);
//   const StreetMatch::Street& street = match.Send({2, 4}, luck);  // which of their trucks both sides send
class StreetMatch {
 public:
  static constexpr int size = 5;  // trucks of a side, kinds of trucks, streets
  // The types of the cards that play, in the order of a line-up, which is also that of `tasteChips` in
  // ui/cards/match.json. Two devices in a room read each other's line-ups by these names.
  static constexpr std::array<std::string_view, size> cardTypes = {"Striker", "Forward", "RightWing", "LeftWing",
                                                                   "Midfield"};
  static constexpr int maxApplause = 1;  // no more: luck only decides between equal trucks
  static constexpr int allGuests = size * (size + 1) / 2, guestsToWin = allGuests / 2 + 1;  // of a duel
  static constexpr int mostHungry = 3;  // streets; with them a match together is over

  enum class Kind {
    Duel,     // the stronger truck takes the street's guests; after a tie they walk on to the next street
    First,    // a duel that the first side always wins: its opponent answers, and no two trucks are equal
    Mirror,   // a duel without applause
    Together  // both trucks must reach a number, until `mostHungry` streets have stayed hungry
  };

  struct Truck {
    const PlayerInfoStatic* card = nullptr;
    int kind = 0;
    int pull = 0;  // the taste of the day included
    bool sent = false;
  };
  using LineUp = std::array<Truck, size>;
  using Picks = std::array<int, 2>;

  struct Street {
    int worth = 0;     // guests, or the number that both trucks must reach
    int walkedOn = 0;  // how many of the guests come from streets before
    int OwnGuests() const { return worth - walkedOn; }
    bool over = false;
    Picks picks = {-1, -1};
    // By side; the numbers are pull and applause together.
    Picks applause = {}, numbers = {};
    int winner = -1;   // a side; −1: nobody
    int encores = 0;   // how often the applause was drawn again, since everything was equal
    bool fed = false;  // Together

    Picks Pulls() const { return {numbers[0] - applause[0], numbers[1] - applause[1]}; }
    int Apart() const { return std::abs(Pulls()[0] - Pulls()[1]); }
  };

  static int KindOf(const std::string& cardType);     // its place in `cardTypes`; 0 for any other
  static std::array<int, size> Taste(uint64_t seed);  // by kind
  static Truck Make(const PlayerInfoStatic& card, int level, float strength = 1);

  // The same seed gives the same taste and the same streets everywhere. `rising`: each has a guest more than the one
  // before.
  StreetMatch(Kind kind, LineUp first, LineUp second, uint64_t seed, bool rising = false);

  const Street& Send(Picks picks, Random::Sequence& luck);

  Kind GetKind() const { return kind; }
  bool Applauds() const { return kind == Kind::Duel; }
  int TasteOf(int truckKind) const { return taste[size_t(truckKind)]; }  // added to the pull
  const LineUp& Trucks(int side) const { return trucks[size_t(side)]; }
  const std::vector<Street>& Streets() const { return streets; }  // five, or five more for each round together
  int Now() const { return now; }                                 // the street that waits for trucks
  const Street& Present() const { return streets[size_t(now)]; }
  bool Over() const {
    return over;
  }  // a duel may end before its last street; `Now` is then the first that was not played
  int Crowds(int side) const { return crowds[size_t(side)]; }
  int Guests(int side) const;    // for events: the winner feeds those of the streets that were not played, too
  int Winner() const;            // −1: nobody yet, or nobody at all
  int Strength(int side) const;  // what its trucks draw together, whatever today's taste
  // What the side that lost a duel could have done: a truck that it sent elsewhere would have won this street, and with
  // it the match, whatever the applause. None: no exchange of two trucks was enough.
  struct Chance {
    int street, truck;
  };
  // Of several such streets the one with the most guests.
  std::optional<Chance> MissedChance(int side) const;
  bool Outclassed(int side) const;  // the other side's trucks were clearly stronger
  // What the side that lost a duel can learn from one street, where no exchange of two trucks was enough.
  enum class Lesson {
    None,          // it made the best of each street
    BestUnsent,    // its best truck would have won the street, but never had a turn
    BestBeaten,    // its best truck was wasted there
    KeepStronger,  // a truck that brought fewer guests elsewhere would have won the street
    GiveUp         // none of its trucks would have won the street, so the weakest one is enough
  };
  std::pair<Lesson, int> LessonOfLoss(int side) const;  // and the street, of several the one with the most guests
  int FedStreets() const { return fed; }
  int HungryStreets() const { return hungry; }

  std::vector<int> Waiting(int side) const;  // trucks that have not been sent
  int Weakest(int side) const;               // of those
  int Strongest(int side) const;
  int Rank(int side, int truck) const;  // among all five: 0 for the weakest
  bool CanSend(int side, int truck) const;

 private:
  void Meet(Street& street, Random::Sequence& luck);
  int LastWinner() const;
  void Feed(Street& street);
  int GuestsWaiting() const;
  void EndIfDecided();
  void AskForMore();  // together: the trucks can be sent again, and five more streets want more

  Kind kind;
  std::array<int, size> taste;
  std::array<LineUp, 2> trucks;
  std::vector<Street> streets;
  std::array<int, 2> crowds = {};
  Random::Sequence order;  // of the streets
  int now = 0, fed = 0, hungry = 0;
  bool over = false;
};
