#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// What is known when a truck is chosen: the trucks that are left on both sides, but never the other's pick.
struct StreetView {
  std::vector<int> mine, theirs;  // what each waiting truck draws, applause aside
  std::vector<int> worth;         // of this street and of those to come
  float misjudges = 0.25f;        // how far off he may be when he weighs a street, in guests
};

// Each answers with a place in `mine`.
struct StreetMind {
  using Chance = Random::Sequence;
  using Way = int (*)(const StreetView&, Chance&);

  static int Planner(const StreetView& view, Chance& chance);               // as if the other sent his trucks at random
  static int Thinker(const StreetView& view, Chance& chance);               // as if the other were a planner
  static int Expecting(const StreetView& view, Chance& chance, int truck);  // as if the other sent this one of `theirs`
};

// The computer behind the trucks of an opponent or a partner. Each has a plan of his own, and his mistake is to follow
// it without a look at what the other has left: who remembers how he began knows what comes.
class StreetComputer {
 public:
  using Order = std::array<int, StreetMatch::size>;  // by street: which truck goes there, 0 for the weakest

  struct Manner {
    // In later ones he notices who always sends his weakest truck, and more and more often does what the player doesn't
    // expect.
    int arena = 0;
    std::optional<Order> habit;  // the player has lately sent his trucks in the same order again and again
  };
  StreetComputer(Manner manner, uint64_t seed);

  // `otherWaits`: in the last street the other has not chosen, and his weakest truck drove off.
  int Choose(const StreetMatch& match, int side, bool otherWaits);
  // When the other's pick may be known: in the first match, and together.
  int Answer(const StreetMatch& match, int side, int otherPick);

  // Together: the trucks of both sides with which most streets are fed in the end. It may be best to leave the present
  // one hungry. A pick that stands already is taken as it is.
  static StreetMatch::Picks BestPair(const StreetMatch& match, StreetMatch::Picks picks = {-1, -1});

 private:
  std::optional<int> Expected(const StreetMatch& match, int other);
  bool Notices(const StreetMatch& match, int other) const;
  int Planned(const StreetMatch& match, int side) const;
  int OrStronger(const StreetMatch& match, int side, int truck);

  Manner manner;
  Random::Sequence chance;
  Order plan;
};
