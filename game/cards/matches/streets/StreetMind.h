#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// What is known when a truck is chosen: the trucks that are left on both sides, but never the other's pick.
struct StreetView {
  std::vector<int> mine, theirs;  // what each waiting truck draws, applause aside
  std::vector<int> worth;         // of this street and of those to come
};

// Each answers with a place in `mine`.
struct StreetMind {
  using Chance = Random::Sequence;
  using Way = int (*)(const StreetView&, Chance&);

  static int Anybody(const StreetView& view, Chance& chance);
  static int WeakestFirst(const StreetView& view, Chance& chance);
  static int StrongestFirst(const StreetView& view, Chance& chance);
  static int Planner(const StreetView& view, Chance& chance);  // as if the other sent his trucks at random
  static int Thinker(const StreetView& view, Chance& chance);  // as if the other were a planner
  static int Person(const StreetView& view, Chance& chance);   // mostly a planner, sometimes a thinker
  static int Beginner(const StreetView& view, Chance& chance);
  static int ExpectingWeakest(const StreetView& view, Chance& chance);  // as if the other sent his weakest
  static int ExpectingStrongest(const StreetView& view, Chance& chance);
};

// The computer behind the trucks of an opponent or a partner.
class StreetComputer {
 public:
  struct Manner {
    int arena = 0;  // of the opponent: guesses in the first, thinks more and more often in later ones
    bool beginner = false;
    bool expectsWeakest = false;  // the player has always begun with his weakest lately
  };
  StreetComputer(Manner manner, uint64_t seed) : manner(manner), chance(seed) {}

  int Choose(const StreetMatch& match, int side);
  void ExpectStrongest() { expectsStrongest = true; }  // from now on
  // When the other's pick may be known: in the first match, and together.
  static int Answer(const StreetMatch& match, int side, int otherPick);

 private:
  Manner manner;
  bool expectsStrongest = false;
  Random::Sequence chance;
};
