#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// A duel as one side sees it when it chooses a truck: it knows which ones are left, but not the other's pick.
struct StreetView {
  std::vector<int> mine, theirs;  // what each waiting truck draws, applause aside
  std::vector<int> worth;         // of this street and of those to come
  int lead = 0;                   // guests more than the other side

  static StreetView Of(const StreetMatch& match, int side);
  StreetView After(size_t myTruck, size_t theirTruck) const;  // once these two have met
};

// The computer behind the trucks of an opponent or a partner. It keeps its two best trucks for full streets and misses
// no sure win at the end. Whoever always sends his trucks in the same order meets rivals who know it.
class StreetComputer {
 public:
  // Which truck goes to the street with one guest, with two and so on: 0 for the weakest.
  using Order = std::array<int, StreetMatch::size>;

  struct Manner {
    bool simple = false;        // it doesn't notice who always sends his weakest truck
    std::vector<Order> habits;  // orders in which the player has lately sent his trucks more than once
    float errs = 0;             // in how many streets of one it misjudges what they deserve, until a win is sure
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
  std::vector<int> Expected(const StreetMatch& match, int other, bool waits) const;
  bool Notices(const StreetMatch& match, int other) const;
  int OrStronger(const StreetMatch& match, int side, int truck);

  Manner manner;
  Random::Sequence chance;
};
