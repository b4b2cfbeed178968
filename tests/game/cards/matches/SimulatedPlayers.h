#pragma once
#include <numeric>

#include "game/cards/matches/streets/StreetMind.h"

// Ways in which simulated players choose their truck for the current street: an index in `StreetView::mine`.
using Chance = engine::Random::Sequence;
using Strategy = int (*)(const StreetView&, Chance&);

inline int RandomTaps(const StreetView& view, Chance& chance) { return chance.Range(0, int(view.mine.size())); }
inline int WeakestFirst(const StreetView& view, Chance&) {
  return int(std::ranges::min_element(view.mine) - view.mine.begin());
}
inline int StrongestFirst(const StreetView& view, Chance&) {
  return int(std::ranges::max_element(view.mine) - view.mine.begin());
}

// Plans all remaining streets, and slightly misjudges each of them. Assumes that the other side sends its trucks at
// random, or `expected` to the current street.
inline int Planned(const StreetView& view, Chance& chance, int expected = -1) {
  const auto gain = [](int mine, int theirs) {
    if (mine == theirs) return 0.f;
    return mine > theirs ? 1 : -0.5f;
  };
  const size_t count = view.mine.size();
  const auto expectedGain = [&](size_t street, int mine) {
    if (street == 0 && expected >= 0) return gain(mine, view.theirs[expected]);
    float average = 0;
    for (int theirs : view.theirs) average += gain(mine, theirs) / float(count);
    return average;
  };
  std::array<std::array<float, StreetMatch::size>, StreetMatch::size> worth{};  // by street and truck
  for (size_t street = 0; street < count; ++street)
    for (size_t truck = 0; truck < count; ++truck)
      worth[street][truck] =
          expectedGain(street, view.mine[truck]) * float(view.worth[street]) + chance.Range(-0.4f, 0.4f);
  std::vector<size_t> order(count), best;
  std::iota(order.begin(), order.end(), 0);
  float most = -std::numeric_limits<float>::infinity();
  do {
    float sum = 0;
    for (size_t street = 0; street < count; ++street) sum += worth[street][order[street]];
    if (sum <= most) continue;
    most = sum;
    best = order;
  } while (std::next_permutation(order.begin(), order.end()));
  return int(best[0]);
}
inline int Planner(const StreetView& view, Chance& chance) { return Planned(view, chance); }
inline int Thinker(const StreetView& view, Chance& chance) {
  return Planned(view, chance, Planned({view.theirs, view.mine, view.worth}, chance));
}
inline int Person(const StreetView& view, Chance& chance) {
  return chance.Range(0, 3) < 2 ? Planner(view, chance) : Thinker(view, chance);
}
