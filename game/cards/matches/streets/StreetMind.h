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

  static int Planner(const StreetView& view, Chance& chance);           // as if the other sent his trucks at random
  static int Thinker(const StreetView& view, Chance& chance);           // as if the other were a planner
  static int ExpectingWeakest(const StreetView& view, Chance& chance);  // as if the other sent his weakest

  // Mistakes that the player can see, and learn from
  static int Impatient(const StreetView& view, Chance& chance);     // the best truck already goes to the second street
  static int WeakestFirst(const StreetView& view, Chance& chance);  // what the bay loves least goes first, and so on
  static int Greedy(const StreetView& view, Chance& chance);        // keeps both best trucks for the richest streets
};

// The computer behind the trucks of an opponent or a partner. Each has a mistake of his own.
class StreetComputer {
 public:
  struct Manner {
    // In the first one he nearly always makes his mistake. In later ones he makes it now and then, notices who always
    // sends his weakest truck, and more and more often does what the player doesn't expect.
    int arena = 0;
    bool expectsWeakest = false;  // the player has always begun with his weakest lately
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
  bool Notices(const StreetMatch& match, int other) const;
  int OrStronger(const StreetMatch& match, int side, int truck);

  Manner manner;
  Random::Sequence chance;
  StreetMind::Way mistake;
};
