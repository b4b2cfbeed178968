#include "game/cards/matches/streets/StreetMind.h"

#include <numeric>

namespace {

// Whether this truck wins the match whatever the other side sends.
bool SurelyWins(const StreetView& view, size_t myTruck) {
  return std::ranges::all_of(std::views::iota(size_t(0), view.theirs.size()), [&](size_t theirTruck) {
    const StreetView next = view.After(myTruck, theirTruck);
    if (next.mine.empty()) return next.lead > 0;
    return std::ranges::any_of(std::views::iota(size_t(0), next.mine.size()),
                               [&](size_t truck) { return SurelyWins(next, truck); });
  });
}

// The truck to send first, in the order that ends best against `coming`, the other side's trucks in their order.
size_t BestAgainst(const StreetView& view, const std::vector<int>& coming) {
  std::vector<size_t> order(coming.size());
  std::iota(order.begin(), order.end(), 0);
  size_t best = 0;
  int bestScore = std::numeric_limits<int>::min();
  do {
    int lead = view.lead, carriedOver = 0;
    for (size_t street = 0; street < order.size(); ++street) {
      const int myPull = view.mine[order[street]], theirPull = coming[street];
      carriedOver += view.worth[street];
      if (myPull == theirPull && !view.applauds) continue;
      lead += myPull > theirPull ? carriedOver : -carriedOver;
      carriedOver = 0;
    }
    if (lead <= bestScore) continue;
    bestScore = lead;
    best = order.front();
  } while (std::next_permutation(order.begin(), order.end()));
  return best;
}

constexpr int fullStreetGuests = 4;  // guests from which a street counts as full

// Saves the two best trucks for full streets.
int ChooseByGuests(const StreetMatch& match, int side, Random::Sequence& chance) {
  constexpr int bestFrom = 3;  // lowest rank of the two best
  const bool full = match.CurrentStreet().worth >= fullStreetGuests;
  std::vector<int> fitting = match.UnsentTrucks(side);
  std::erase_if(fitting, [&](int truck) { return (match.Rank(side, truck) >= bestFrom) != full; });
  if (!fitting.empty()) return chance.OneOf(fitting);
  return full ? match.Strongest(side) : match.Weakest(side);
}

struct StreetsLeft {
  int emptier = 0, fuller = 0;  // streets with fewer and with more guests than the current one
  explicit StreetsLeft(const StreetMatch& match) {
    for (const StreetMatch::Street& street : match.Streets() | std::views::drop(match.StreetIndex())) {
      emptier += street.worth < match.CurrentStreet().worth;
      fuller += street.worth > match.CurrentStreet().worth;
    }
  }
};

// Whether only the weakest truck of all would be left for a fuller street.
bool GivesAway(const StreetMatch& match, int side, int sent) {
  return StreetsLeft(match).fuller > 0 && std::ranges::all_of(match.UnsentTrucks(side), [&](int truck) {
           return truck == sent || match.Rank(side, truck) == 0;
         });
}

// Whether this truck would give the street away, or be wasted on it. `index`: its position in `unsent`.
bool IsObviousMistake(const StreetMatch& match, int side, const std::vector<int>& unsent, int index) {
  constexpr int fairFrom = 2;  // lowest rank of a truck for a full street
  const int truck = unsent[index];
  if (GivesAway(match, side, truck) || (index == 0 && StreetsLeft(match).fuller == 0)) return true;
  const bool full = match.CurrentStreet().worth >= fullStreetGuests;
  return full ? match.Rank(side, truck) < fairFrom : index + 1 == int(unsent.size());
}

// A believable mistake: a truck two ranks better or worse than the right one for this street, or else one rank. If all
// of these would be obvious mistakes, the right truck. `unsent` is sorted, weakest first.
int Misjudged(const StreetMatch& match, int side, const std::vector<int>& unsent, Random::Sequence& chance) {
  const int right = StreetsLeft(match).emptier;
  std::vector<int> trucks;
  for (int ranks = 2; ranks > 0 && trucks.empty(); --ranks)
    for (const int index : {right - ranks, right + ranks})
      if (index >= 0 && index < int(unsent.size()) && !IsObviousMistake(match, side, unsent, index))
        trucks.push_back(unsent[index]);
  if (trucks.empty()) trucks = {unsent[right]};
  return chance.OneOf(trucks);
}

bool CanLetWinAfter(StreetView view, int myPull, int theirPull, int needed);

// For the first match: whether the computer can still let the player win, whatever they send from now on. `needed`: how
// many more guests the player needs.
bool CanLetWin(const StreetView& view, int needed) {
  if (needed <= 0) return true;
  if (needed > std::accumulate(view.worth.begin(), view.worth.end(), 0)) return false;
  return std::ranges::all_of(view.theirs, [&](int theirPull) {
    return std::ranges::any_of(view.mine, [&](int myPull) { return CanLetWinAfter(view, myPull, theirPull, needed); });
  });
}

// The same, once these two trucks have met.
bool CanLetWinAfter(StreetView view, int myPull, int theirPull, int needed) {
  if (theirPull >= myPull) needed -= view.worth.front();
  view.worth.erase(view.worth.begin());
  view.mine.erase(std::ranges::find(view.mine, myPull));
  view.theirs.erase(std::ranges::find(view.theirs, theirPull));
  return CanLetWin(view, needed);
}

// Co-op: tries all pairs of trucks for the streets that are left in this round.
struct PairTrial {
  const StreetMatch& match;
  std::array<std::array<bool, StreetMatch::size>, 2> sent{};

  explicit PairTrial(const StreetMatch& match) : match(match) {
    for (size_t side = 0; side < 2; ++side)
      for (size_t i = 0; i < StreetMatch::size; ++i) sent[side][i] = match.Trucks(int(side))[i].sent;
  }

  // How many streets can be fed from this one on, if it gets these two trucks.
  int CountFed(size_t street, size_t first, size_t second, int hungry) {
    const int pulls = match.Trucks(0)[first].pull + match.Trucks(1)[second].pull;
    const bool fed = pulls >= match.Streets()[street].worth;
    if (!fed) ++hungry;
    if (hungry == StreetMatch::maxHungryStreets) return 0;
    int later = 0;
    sent[0][first] = sent[1][second] = true;
    for (size_t i = 0; i < StreetMatch::size && street + 1 < match.Streets().size(); ++i)
      for (size_t j = 0; j < StreetMatch::size; ++j)
        if (!sent[0][i] && !sent[1][j]) later = std::max(later, CountFed(street + 1, i, j, hungry));
    sent[0][first] = sent[1][second] = false;
    return fed + later;
  }
};

}  // namespace

StreetView StreetView::Of(const StreetMatch& match, int side) {
  StreetView view{.lead = match.GuestsWon(side) - match.GuestsWon(1 - side), .applauds = match.Applauds()};
  for (int truck : match.UnsentTrucks(side)) view.mine.push_back(match.Trucks(side)[truck].pull);
  for (int truck : match.UnsentTrucks(1 - side)) view.theirs.push_back(match.Trucks(1 - side)[truck].pull);
  for (size_t street = size_t(match.StreetIndex()); street < match.Streets().size(); ++street)
    view.worth.push_back(match.Streets()[street].worth);
  return view;
}

StreetView StreetView::After(size_t myTruck, size_t theirTruck) const {
  StreetView next = *this;
  const int guests = worth.front(), ahead = mine[myTruck] - theirs[theirTruck];
  next.mine.erase(next.mine.begin() + ptrdiff_t(myTruck));
  next.theirs.erase(next.theirs.begin() + ptrdiff_t(theirTruck));
  next.worth.erase(next.worth.begin());
  if (ahead != 0 || applauds)
    next.lead += ahead > 0 ? guests : -guests;
  else if (!next.worth.empty())
    next.worth.front() += guests;
  return next;
}

StreetComputer::StreetComputer(Manner manner, uint64_t seed) : manner(std::move(manner)), chance(seed) {}

int StreetComputer::Choose(const StreetMatch& match, int side, bool otherWaits) {
  if (match.GetKind() == StreetMatch::Kind::Together) return SometimesStronger(match, side, BestPair(match)[side]);

  constexpr int lookAheadFrom = 3;  // from this street on it looks for a certain win
  std::vector<int> unsent = match.UnsentTrucks(side);
  std::ranges::sort(unsent, {}, [&](int truck) { return match.Rank(side, truck); });
  StreetView view = StreetView::Of(match, side);
  std::ranges::sort(view.mine);
  if (match.StreetIndex() >= lookAheadFrom)
    for (size_t truck = 0; truck < unsent.size(); ++truck)
      if (SurelyWins(view, truck)) return unsent[truck];

  std::vector<int> coming;
  for (int truck : ExpectedOrder(match, 1 - side, otherWaits)) coming.push_back(match.Trucks(1 - side)[truck].pull);
  if (!coming.empty()) return unsent[BestAgainst(view, coming)];
  if (chance.Value() < manner.mistakeChance) return Misjudged(match, side, unsent, chance);
  const int truck = ChooseByGuests(match, side, chance);
  // Against a new player, saves the better of the last two trucks for the fuller street.
  if (manner.mistakeChance > 0 && GivesAway(match, side, truck)) return unsent.front();
  return truck;
}

// The order in which the other side will probably send its remaining trucks, going by its habits. Empty if none of them
// fits.
std::vector<int> StreetComputer::ExpectedOrder(const StreetMatch& match, int other, bool otherWaits) const {
  const auto rank = [&](int truck) { return match.Rank(other, truck); };
  std::vector<int> trucks = match.UnsentTrucks(other);
  std::ranges::sort(trucks, {}, rank);
  if (otherWaits) return trucks;
  std::vector<Order> habits = manner.habits.byStreet;
  for (const Order& byGuests : manner.habits.byGuests) {
    Order& habit = habits.emplace_back();
    for (size_t i = 0; i < habit.size(); ++i) habit[i] = byGuests[match.Streets()[i].OwnGuests() - 1];
  }
  for (const Order& habit : habits) {
    bool matchesSoFar = match.StreetIndex() > 0;
    for (size_t street = 0; matchesSoFar && street < size_t(match.StreetIndex()); ++street)
      matchesSoFar = rank(match.Streets()[street].picks[other]) == habit[street];
    if (!matchesSoFar) continue;
    std::vector<int> coming;
    for (int usual : habit | std::views::drop(match.StreetIndex()))
      coming.push_back(*std::ranges::find(trucks, usual, rank));
    return coming;
  }
  return {};
}

int StreetComputer::Answer(const StreetMatch& match, int side, int otherPick) {
  const int otherPull = match.Trucks(1 - side)[otherPick].pull;
  const auto pull = [&](int truck) { return match.Trucks(side)[truck].pull; };
  std::vector<int> trucks = match.UnsentTrucks(side);
  std::ranges::sort(trucks, {}, pull);
  const auto weakestThat = [&](const auto& fits) {
    const auto found = std::ranges::find_if(trucks, fits);
    return found != trucks.end() ? *found : trucks.front();
  };
  if (match.GetKind() == StreetMatch::Kind::Together)
    return SometimesStronger(
        match, side, weakestThat([&](int truck) { return pull(truck) + otherPull >= match.CurrentStreet().worth; }));

  // Keeps the first match close: the computer loses the first street, and then wins as many of the others as it can
  // while the player can still win the match.
  const int needed = StreetMatch::guestsToWin - match.GuestsWon(1 - side);
  const StreetView view = StreetView::Of(match, side);
  std::erase_if(trucks, [&](int truck) { return !CanLetWinAfter(view, pull(truck), otherPull, needed); });
  const bool wins = match.StreetIndex() > 0;
  return weakestThat([&](int truck) { return (pull(truck) > otherPull) == wins; });
}

// A partner isn't perfect: it sometimes sends a stronger truck than needed, and misses it later.
int StreetComputer::SometimesStronger(const StreetMatch& match, int side, int truck) {
  constexpr float wasteChance = 0.25f;  // probability
  const auto pull = [&](int one) { return match.Trucks(side)[one].pull; };
  std::vector<int> stronger = match.UnsentTrucks(side);
  std::erase_if(stronger, [&](int one) { return pull(one) <= pull(truck); });
  return stronger.empty() || chance.Value() >= wasteChance ? truck : std::ranges::min(stronger, {}, pull);
}

StreetMatch::PerSide StreetComputer::BestPair(const StreetMatch& match, StreetMatch::PerSide picks) {
  PairTrial trial(match);
  StreetMatch::PerSide best = picks;
  std::array<int, 4> bestScore = {-1};
  for (int first : match.UnsentTrucks(0))
    for (int second : match.UnsentTrucks(1)) {
      if ((picks[0] >= 0 && first != picks[0]) || (picks[1] >= 0 && second != picks[1])) continue;
      const int fed = trial.CountFed(size_t(match.StreetIndex()), size_t(first), size_t(second), match.HungryStreets());
      const int a = match.Trucks(0)[first].pull, b = match.Trucks(1)[second].pull;
      // Among equally good pairs, prefers one that feeds this street, then the weakest trucks, then two of similar
      // strength.
      const std::array<int, 4> score = {fed, a + b >= match.CurrentStreet().worth, -(a + b), -std::abs(a - b)};
      if (score <= bestScore) continue;
      bestScore = score;
      best = {first, second};
    }
  return best;
}
