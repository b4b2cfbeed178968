#include "game/cards/matches/streets/StreetMind.h"

#include <numbers>
#include <numeric>

namespace {

// tools/cards/data/match.py tries out these minds. It reads the numbers here; any other change is made there, too.
constexpr float lossWeighs = 0.5f;  // how much a lost street counts, against one that is won

float Normal(Random::Sequence& chance, float deviation) {
  const float length = std::sqrt(-2 * std::log(1 - chance.Value()));
  return deviation * length * std::cos(2 * std::numbers::pi_v<float> * chance.Value());
}

float Gain(int mine, int theirs) {
  if (mine > theirs) return 1;
  return mine < theirs ? -lossWeighs : 0;
}

// The first truck of the best order for all streets that are left. The other side is assumed to send its trucks at
// random, or `expected` to this street.
int BestTruck(const StreetView& view, Random::Sequence& chance, int expected = -1) {
  const size_t count = view.mine.size();
  std::array<std::array<float, StreetMatch::size>, StreetMatch::size> worth{};  // by street and truck
  for (size_t street = 0; street < count; ++street)
    for (size_t truck = 0; truck < count; ++truck) {
      float share = 0;
      if (street == 0 && expected >= 0)
        share = Gain(view.mine[truck], view.theirs[size_t(expected)]);
      else
        for (int theirs : view.theirs) share += Gain(view.mine[truck], theirs) / float(count);
      worth[street][truck] = share * float(view.worth[street]) + Normal(chance, view.misjudges);
    }

  std::vector<size_t> order(count);
  std::iota(order.begin(), order.end(), 0);
  size_t best = 0;
  float most = -std::numeric_limits<float>::infinity();
  do {
    float sum = 0;
    for (size_t street = 0; street < count; ++street) sum += worth[street][order[street]];
    if (sum <= most) continue;
    most = sum;
    best = order[0];
  } while (std::next_permutation(order.begin(), order.end()));
  return int(best);
}

StreetView ViewOf(const StreetMatch& match, int side) {
  StreetView view;
  for (int truck : match.Waiting(side)) view.mine.push_back(match.Trucks(side)[size_t(truck)].pull);
  for (int truck : match.Waiting(1 - side)) view.theirs.push_back(match.Trucks(1 - side)[size_t(truck)].pull);
  for (size_t street = size_t(match.Now()); street < match.Streets().size(); ++street)
    view.worth.push_back(match.Streets()[street].worth);
  return view;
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

int StreetMind::Planner(const StreetView& view, Chance& chance) { return BestTruck(view, chance); }

int StreetMind::Thinker(const StreetView& view, Chance& chance) {
  const StreetView theirs{view.theirs, view.mine, view.worth};
  return BestTruck(view, chance, BestTruck(theirs, chance));
}

int StreetMind::Expecting(const StreetView& view, Chance& chance, int truck) {
  StreetView sure = view;
  sure.misjudges = 0;
  return BestTruck(sure, chance, truck);
}

StreetComputer::StreetComputer(Manner manner, uint64_t seed) : manner(manner), chance(seed) {
  // Who meets all of them, as often as they come here, wins no more than half of his matches with any fixed order.
  constexpr std::pair<int, Order> plans[] = {{28, {2, 3, 1, 0, 4}}, {26, {0, 1, 3, 2, 4}}, {14, {0, 2, 1, 3, 4}},
                                             {13, {2, 0, 3, 4, 1}}, {12, {1, 0, 3, 4, 2}}, {7, {3, 1, 2, 0, 4}}};
  int draw = chance.Range(0, 100);
  for (const auto& [percent, order] : plans) {
    plan = order;
    if ((draw -= percent) < 0) break;
  }
}

int StreetComputer::Choose(const StreetMatch& match, int side, bool otherWaits) {
  if (match.GetKind() == StreetMatch::Kind::Together) return OrStronger(match, side, BestPair(match)[size_t(side)]);

  constexpr float bluffsPerArena = 0.03f, plans = 0.45f, careless = 0.3f, carelessAtFirst = 0.55f;  // how often: 0 to 1
  constexpr float hasty = 1.0f;  // how far he misjudges a street
  const std::vector<int> waiting = match.Waiting(side);
  StreetView view = ViewOf(match, side);
  view.misjudges = hasty;
  const std::optional<int> expected = otherWaits ? match.Weakest(1 - side) : Expected(match, 1 - side);
  if (expected) {
    const std::vector<int> theirs = match.Waiting(1 - side);
    const auto place = std::ranges::find(theirs, *expected) - theirs.begin();
    return waiting[size_t(StreetMind::Expecting(view, chance, int(place)))];
  }
  if (chance.Value() < bluffsPerArena * float(manner.arena)) return waiting[size_t(StreetMind::Thinker(view, chance))];
  const float mood = chance.Value();
  if (mood < plans) return Planned(match, side);
  const float anyTruck = manner.arena == 0 ? carelessAtFirst : careless;
  if (match.Now() > 0 && mood < plans + anyTruck) return waiting[size_t(chance.Range(0, int(waiting.size())))];
  return waiting[size_t(StreetMind::Planner(view, chance))];
}

// The truck of his plan, or the one next to it if that has gone.
int StreetComputer::Planned(const StreetMatch& match, int side) const {
  return std::ranges::min(match.Waiting(side), {},
                          [&](int truck) { return std::abs(match.Rank(side, truck) - plan[size_t(match.Now())]); });
}

// The truck that the other is about to send, if he does what he always does.
std::optional<int> StreetComputer::Expected(const StreetMatch& match, int other) {
  constexpr float remembers = 0.5f, notices = 0.9f;  // how often
  const auto asAlways = [&](int street, int truck) {
    return match.Rank(other, truck) == (*manner.habit)[size_t(street)];
  };
  bool again = manner.habit.has_value();
  for (int street = 0; again && street < match.Now(); ++street)
    again = asAlways(street, match.Streets()[size_t(street)].picks[size_t(other)]);
  if (again && chance.Value() < remembers)
    for (int truck : match.Waiting(other))
      if (asAlways(match.Now(), truck)) return truck;
  if (Notices(match, other) && chance.Value() < notices) return match.Weakest(other);
  return {};
}

// That the other has always sent his weakest truck, and will do so again.
bool StreetComputer::Notices(const StreetMatch& match, int other) const {
  constexpr int needs = 2;  // streets
  if (manner.arena == 0 || match.Now() < needs) return false;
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
  constexpr int guests = StreetMatch::size * (StreetMatch::size + 1) / 2;
  const int needed = guests / 2 + 1 - match.Crowds(1 - side);
  const StreetView view = ViewOf(match, side);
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
