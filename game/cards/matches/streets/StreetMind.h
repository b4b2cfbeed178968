#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// A duel as one side sees it when it chooses a truck: it knows which ones are left, but not the other's pick.
struct StreetView {
  std::vector<int> mine, theirs;  // what each waiting truck draws, applause aside
  std::vector<int> worth;         // of this street and of those to come
  int lead = 0;                   // guests more than the other side
  bool applauds = false;          // luck decides between equal trucks: nobody counts on them

  static StreetView Of(const StreetMatch& match, int side);
  StreetView After(size_t myTruck, size_t theirTruck) const;  // once these two have met
};

// The computer behind the trucks of an opponent or a partner. It keeps its two best trucks for full streets and misses
// no sure win at the end. Whoever always sends his trucks in the same order meets rivals who know it.
class StreetComputer {
 public:
  using Order = std::array<int, StreetMatch::size>;  // of trucks: 0 for the weakest
  // Orders in which the player has lately sent his trucks more than once: to the street with one guest, with two and so
  // on, or to the first street, the second and so on.
  struct Habits {
    std::vector<Order> byGuests, byStreet;
  };
  struct Manner {
    Habits habits;
    float errs = 0;  // in how many streets of one it misjudges what they deserve, until a win is sure
  };
  StreetComputer(Manner manner, uint64_t seed);

  // `otherWaits`: he doesn't choose, and his weakest truck drives off.
  int Choose(const StreetMatch& match, int side, bool otherWaits);
  // When the other's pick may be known: in the first match, and together.
  int Answer(const StreetMatch& match, int side, int otherPick);

  // Together: the trucks of both sides with which most streets are fed in the end. It may be best to leave the present
  // one hungry. A pick that stands already is taken as it is.
  static StreetMatch::Picks BestPair(const StreetMatch& match, StreetMatch::Picks picks = {-1, -1});

 private:
  std::vector<int> Expected(const StreetMatch& match, int other, bool waits) const;
  int OrStronger(const StreetMatch& match, int side, int truck);

  Manner manner;
  Random::Sequence chance;
};
