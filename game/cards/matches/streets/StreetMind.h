#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// A duel as one side sees it when it chooses a truck: it knows which trucks both sides have left, but not the other's
// pick.
struct StreetView {
  std::vector<int> mine, theirs;  // pull of the trucks that are left
  std::vector<int> worth;         // guests of this street and of those to come
  int lead = 0;                   // in guests
  bool applauds = false;          // luck decides between equal trucks, so a tie counts as a loss here

  static StreetView Of(const StreetMatch& match, int side);
  StreetView After(size_t myTruck, size_t theirTruck) const;  // the view once these two trucks have met
};

// Chooses the trucks of a computer opponent or partner. It saves its two best trucks for full streets, and never misses
// a certain win at the end. It also sees through players who always send their trucks in the same order.
class StreetComputer {
 public:
  using Order = std::array<int, StreetMatch::size>;  // ranks of trucks, 0 for the weakest
  // Orders in which the player has recently sent their trucks more than once: sorted by the number of guests in the
  // street, or by when the street was played.
  struct Habits {
    std::vector<Order> byGuests, byStreet;
  };
  struct Manner {
    Habits habits;
    float mistakeChance = 0;  // probability of misjudging a street, unless a win is certain
  };
  StreetComputer(Manner manner, uint64_t seed);

  // `otherWaits`: the other side isn't choosing, so its weakest truck will be sent.
  int Choose(const StreetMatch& match, int side, bool otherWaits);
  // For matches in which the computer may know the other side's pick: the first match and co-op.
  int Answer(const StreetMatch& match, int side, int otherPick);

  // Co-op: the trucks of both sides that feed the most streets in the end. It may be best to leave the current street
  // hungry. Picks that aren't −1 have already been made, and are kept.
  static StreetMatch::PerSide BestPair(const StreetMatch& match, StreetMatch::PerSide picks = {-1, -1});

 private:
  std::vector<int> ExpectedOrder(const StreetMatch& match, int other, bool otherWaits) const;
  int SometimesStronger(const StreetMatch& match, int side, int truck);

  Manner manner;
  Random::Sequence chance;
};
