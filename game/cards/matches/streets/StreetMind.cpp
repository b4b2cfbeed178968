#include "game/cards/matches/streets/StreetMind.h"

#include <numeric>

namespace {

// tools/cards/data/match.py tries out this mind. It reads the numbers here; any other change is made there, too.

// Of the trucks that wait, in their order.
using Shares = std::array<float, StreetMatch::size>;
// How likely a side wins if both go on as well as one can, for each pair of trucks that may meet now: mine, theirs.
using Odds = std::array<Shares, StreetMatch::size>;
Odds OddsOf(const StreetView& view);

// How often each truck should be sent, so that no answer of the other does much harm.
Shares SoundMix(const Odds& odds, const std::vector<int>& pulls) {
  const size_t count = pulls.size();
  const auto worth = [&](size_t truck) {
    const auto row = std::span(odds[truck]).first(count);
    return std::tuple(std::ranges::min(row), std::accumulate(row.begin(), row.end(), 0.f), pulls[truck]);
  };
  const size_t safest = std::ranges::max(std::views::iota(size_t(0), count), {}, worth);
  float mostAllowed = 1;  // by the other, if he sends his best answer
  for (size_t theirs = 0; theirs < count; ++theirs) {
    float most = 0;
    for (size_t mine = 0; mine < count; ++mine) most = std::max(most, odds[mine][theirs]);
    mostAllowed = std::min(mostAllowed, most);
  }
  Shares mix{};
  if (std::get<0>(worth(safest)) >= mostAllowed) {
    mix[safest] = 1;
    return mix;
  }

  // Both sides play this street again and again in their heads, and regret what would have been better.
  constexpr int rounds = 60;
  constexpr float leftOver = 0.1f;  // of the first rounds
  Shares myRegret{}, theirRegret{};
  const auto shares = [count](const Shares& regret) {
    const float sum = std::accumulate(regret.begin(), regret.end(), 0.f);
    Shares all{};
    for (size_t i = 0; i < count; ++i) all[i] = sum > 0 ? regret[i] / sum : 1 / float(count);
    return all;
  };
  for (int round = 1; round <= rounds; ++round) {
    const Shares mine = shares(myRegret), theirs = shares(theirRegret);
    Shares byMine{}, byTheirs{};
    float usual = 0;
    for (size_t i = 0; i < count; ++i)
      for (size_t j = 0; j < count; ++j) {
        byMine[i] += theirs[j] * odds[i][j];
        byTheirs[j] += mine[i] * odds[i][j];
        usual += mine[i] * theirs[j] * odds[i][j];
      }
    for (size_t i = 0; i < count; ++i) {
      myRegret[i] = std::max(myRegret[i] + byMine[i] - usual, 0.f);
      theirRegret[i] = std::max(theirRegret[i] + usual - byTheirs[i], 0.f);
      mix[i] += mine[i] * float(round);
    }
  }
  const float least = leftOver * std::ranges::max(mix);
  for (float& share : mix) share = share < least ? 0 : share;
  const float sum = std::accumulate(mix.begin(), mix.end(), 0.f);
  for (float& share : mix) share /= sum;
  return mix;
}

float ChanceToWin(const StreetView& view) {
  if (view.mine.empty()) return view.lead == 0 ? 0.5f : float(view.lead > 0);
  const Odds odds = OddsOf(view);
  const Shares mix = SoundMix(odds, view.mine);
  float least = 1;
  for (size_t theirs = 0; theirs < view.theirs.size(); ++theirs) {
    float chance = 0;
    for (size_t mine = 0; mine < view.mine.size(); ++mine) chance += mix[mine] * odds[mine][theirs];
    least = std::min(least, chance);
  }
  return least;
}

Odds OddsOf(const StreetView& view) {
  Odds odds{};
  for (size_t mine = 0; mine < view.mine.size(); ++mine)
    for (size_t theirs = 0; theirs < view.theirs.size(); ++theirs)
      odds[mine][theirs] = ChanceToWin(view.After(mine, theirs));
  return odds;
}

// The first truck of the order that ends best when the other's come in this one.
size_t BestAgainst(const StreetView& view, const std::vector<int>& coming) {
  std::vector<size_t> order(coming.size());
  std::iota(order.begin(), order.end(), 0);
  size_t best = 0;
  int most = std::numeric_limits<int>::min();
  do {
    int lead = view.lead, walking = 0;
    for (size_t street = 0; street < order.size(); ++street) {
      const int mine = view.mine[order[street]], theirs = coming[street];
      walking += view.worth[street];
      if (mine != theirs) lead += std::exchange(walking, 0) * (mine > theirs ? 1 : -1);
    }
    if (lead <= most) continue;
    most = lead;
    best = order.front();
  } while (std::next_permutation(order.begin(), order.end()));
  return best;
}

// The better trucks are kept for streets full of guests, and the best one goes nowhere else.
int ByGuests(const StreetMatch& match, int side, Random::Sequence& chance) {
  constexpr int fullFrom = 4;    // guests
  constexpr int betterFrom = 2;  // rank
  constexpr int best = StreetMatch::size - 1;
  const auto full = [](const StreetMatch::Street& street) { return street.worth >= fullFrom; };
  const auto better = [&](int truck) { return match.Rank(side, truck) >= betterFrom; };
  std::vector<int> fitting = match.Waiting(side);
  const auto left = std::ranges::count_if(fitting, better);
  const auto needed = std::ranges::count_if(match.Streets() | std::views::drop(match.Now() + 1), full);
  std::erase_if(fitting, [&](int truck) {
    if (full(match.Present())) return !better(truck);
    return match.Rank(side, truck) == best || (better(truck) && left <= needed);
  });
  return fitting.empty() ? match.Weakest(side) : chance.OneOf(fitting);
}

bool CanLetWinAfter(StreetView view, int mine, int theirs, int needed);

// In the first match: whether the player, who still needs so many guests, can be let win whatever he sends from now on.
bool CanLetWin(const StreetView& view, int needed) {
  if (needed <= 0) return true;
  if (needed > std::accumulate(view.worth.begin(), view.worth.end(), 0)) return false;
  return std::ranges::all_of(view.theirs, [&](int theirs) {
    return std::ranges::any_of(view.mine, [&](int mine) { return CanLetWinAfter(view, mine, theirs, needed); });
  });
}

// The same once these two trucks have met.
bool CanLetWinAfter(StreetView view, int mine, int theirs, int needed) {
  if (theirs >= mine) needed -= view.worth.front();
  view.worth.erase(view.worth.begin());
  view.mine.erase(std::ranges::find(view.mine, mine));
  view.theirs.erase(std::ranges::find(view.theirs, theirs));
  return CanLetWin(view, needed);
}

// Together: tries all pairs of trucks for the streets that are left in this round.
struct PairTrial {
  const StreetMatch& match;
  std::array<std::array<bool, StreetMatch::size>, 2> sent{};

  explicit PairTrial(const StreetMatch& match) : match(match) {
    for (size_t side = 0; side < 2; ++side)
      for (size_t i = 0; i < StreetMatch::size; ++i) sent[side][i] = match.Trucks(int(side))[i].sent;
  }

  // How many streets can be fed from this one on, if these trucks go there.
  int Fed(size_t street, size_t first, size_t second, int hungry) {
    const int pulls = match.Trucks(0)[first].pull + match.Trucks(1)[second].pull;
    const bool fed = pulls >= match.Streets()[street].worth;
    if (!fed && ++hungry == StreetMatch::mostHungry) return 0;
    int later = 0;
    sent[0][first] = sent[1][second] = true;
    for (size_t i = 0; i < StreetMatch::size && street + 1 < match.Streets().size(); ++i)
      for (size_t j = 0; j < StreetMatch::size; ++j)
        if (!sent[0][i] && !sent[1][j]) later = std::max(later, Fed(street + 1, i, j, hungry));
    sent[0][first] = sent[1][second] = false;
    return fed + later;
  }
};

}  // namespace

StreetView StreetView::Of(const StreetMatch& match, int side) {
  StreetView view{.lead = match.Crowds(side) - match.Crowds(1 - side)};
  for (int truck : match.Waiting(side)) view.mine.push_back(match.Trucks(side)[size_t(truck)].pull);
  for (int truck : match.Waiting(1 - side)) view.theirs.push_back(match.Trucks(1 - side)[size_t(truck)].pull);
  for (size_t street = size_t(match.Now()); street < match.Streets().size(); ++street)
    view.worth.push_back(match.Streets()[street].worth);
  return view;
}

StreetView StreetView::After(size_t myTruck, size_t theirTruck) const {
  StreetView next = *this;
  const int guests = worth.front(), ahead = mine[myTruck] - theirs[theirTruck];
  next.mine.erase(next.mine.begin() + ptrdiff_t(myTruck));
  next.theirs.erase(next.theirs.begin() + ptrdiff_t(theirTruck));
  next.worth.erase(next.worth.begin());
  if (ahead != 0)
    next.lead += ahead > 0 ? guests : -guests;
  else if (!next.worth.empty())
    next.worth.front() += guests;
  return next;
}

StreetComputer::StreetComputer(Manner manner, uint64_t seed) : manner(std::move(manner)), chance(seed) {}

int StreetComputer::Choose(const StreetMatch& match, int side, bool otherWaits) {
  if (match.GetKind() == StreetMatch::Kind::Together) return OrStronger(match, side, BestPair(match)[size_t(side)]);

  constexpr int carelessUntil = 3;  // streets; until then it only looks at their guests
  const std::vector<int> waiting = match.Waiting(side);
  const StreetView view = StreetView::Of(match, side);
  const Odds odds = match.Now() < carelessUntil ? Odds{} : OddsOf(view);
  for (size_t truck = 0; truck < waiting.size(); ++truck)
    if (std::ranges::min(std::span(odds[truck]).first(waiting.size())) == 1) return waiting[truck];

  std::vector<int> coming;
  for (int truck : Expected(match, 1 - side, otherWaits)) coming.push_back(match.Trucks(1 - side)[size_t(truck)].pull);
  if (!coming.empty()) return waiting[BestAgainst(view, coming)];
  if (match.Now() < carelessUntil) return ByGuests(match, side, chance);
  const Shares mix = SoundMix(odds, view.mine);
  float draw = chance.Value();
  size_t truck = 0;
  while (truck + 1 < waiting.size() && (draw -= mix[truck]) >= 0) ++truck;
  return waiting[truck];
}

// The trucks of the other in the order in which he is about to send them, if he does what he often does; or none.
std::vector<int> StreetComputer::Expected(const StreetMatch& match, int other, bool waits) const {
  const auto rank = [&](int truck) { return match.Rank(other, truck); };
  std::vector<int> trucks = match.Waiting(other);
  std::ranges::sort(trucks, {}, rank);
  if (waits || Notices(match, other)) return trucks;
  for (const Order& habit : manner.habits) {
    const auto usual = [&](int street) { return habit[size_t(match.Streets()[size_t(street)].OwnGuests() - 1)]; };
    bool again = match.Now() > 0;
    for (int street = 0; again && street < match.Now(); ++street)
      again = rank(match.Streets()[size_t(street)].picks[size_t(other)]) == usual(street);
    if (!again) continue;
    std::vector<int> coming;
    for (int street = match.Now(); street < StreetMatch::size; ++street)
      coming.push_back(*std::ranges::find(trucks, usual(street), rank));
    return coming;
  }
  return {};
}

// That the other has always sent his weakest truck, and will do so again.
bool StreetComputer::Notices(const StreetMatch& match, int other) const {
  constexpr int needs = 2;  // streets
  if (manner.simple || match.Now() < needs) return false;
  std::vector<int> pulls;
  for (int street = 0; street < match.Now(); ++street)
    pulls.push_back(match.Trucks(other)[size_t(match.Streets()[size_t(street)].picks[size_t(other)])].pull);
  pulls.push_back(match.Trucks(other)[size_t(match.Weakest(other))].pull);
  return std::ranges::is_sorted(pulls);
}

int StreetComputer::Answer(const StreetMatch& match, int side, int otherPick) {
  const int other = match.Trucks(1 - side)[size_t(otherPick)].pull;
  const auto pull = [&](int truck) { return match.Trucks(side)[size_t(truck)].pull; };
  std::vector<int> trucks = match.Waiting(side);
  std::ranges::sort(trucks, {}, pull);
  const auto weakestThat = [&](const auto& fits) {
    const auto found = std::ranges::find_if(trucks, fits);
    return found != trucks.end() ? *found : trucks.front();
  };
  if (match.GetKind() == StreetMatch::Kind::Together)
    return OrStronger(match, side,
                      weakestThat([&](int truck) { return pull(truck) + other >= match.Present().worth; }));

  // The first match is a close one: the computer loses the first street and wins what it can of the others, as long as
  // the player will have more guests in the end.
  const int needed = StreetMatch::guestsToWin - match.Crowds(1 - side);
  const StreetView view = StreetView::Of(match, side);
  std::erase_if(trucks, [&](int truck) { return !CanLetWinAfter(view, pull(truck), other, needed); });
  const bool wins = match.Now() > 0;
  return weakestThat([&](int truck) { return (pull(truck) > other) == wins; });
}

// Who feeds streets together sometimes brings more than is needed, and lacks it later.
int StreetComputer::OrStronger(const StreetMatch& match, int side, int truck) {
  constexpr float wastes = 0.25f;  // how often
  const auto pull = [&](int one) { return match.Trucks(side)[size_t(one)].pull; };
  std::vector<int> stronger = match.Waiting(side);
  std::erase_if(stronger, [&](int one) { return pull(one) <= pull(truck); });
  return stronger.empty() || chance.Value() >= wastes ? truck : std::ranges::min(stronger, {}, pull);
}

StreetMatch::Picks StreetComputer::BestPair(const StreetMatch& match, StreetMatch::Picks picks) {
  PairTrial trial(match);
  StreetMatch::Picks best = picks;
  std::array<int, 4> most = {-1};
  for (int first : match.Waiting(0))
    for (int second : match.Waiting(1)) {
      if ((picks[0] >= 0 && first != picks[0]) || (picks[1] >= 0 && second != picks[1])) continue;
      const int fed = trial.Fed(size_t(match.Now()), size_t(first), size_t(second), match.HungryStreets());
      const int a = match.Trucks(0)[size_t(first)].pull, b = match.Trucks(1)[size_t(second)].pull;
      // Of equally good pairs one that feeds this street, with the weakest trucks, and of about the same strength.
      const std::array<int, 4> good = {fed, a + b >= match.Present().worth, -(a + b), -std::abs(a - b)};
      if (good <= most) continue;
      most = good;
      best = {first, second};
    }
  return best;
}
