#include "game/cards/matches/streets/StreetMatch.h"

#include <numeric>

#include "game/cards/record/Inventory.h"

namespace {

static_assert(StreetMatch::size == Inventory::numCardsInRoster);  // a match uses the whole line-up

// Raise `rooms.version` if you change these numbers, as for any other rule: StreetMatch.h says why.
// The possible taste bonuses. Each match deals one row of them to the five types at random.
constexpr std::array<int, StreetMatch::size> tastes[] = {
    {0, 6, 12, 18, 24}, {3, 6, 9, 12, 30}, {0, 3, 12, 21, 24}, {3, 9, 12, 15, 21}, {0, 3, 15, 18, 24}};
// The numbers that the streets ask for in the first co-op round.
constexpr std::array<int, StreetMatch::size> firstTargets = {60, 72, 84, 96, 108};
constexpr float targetGrowth = 1.2f;  // factor from one round to the next
// In this many rounds no street asks for more than the two best trucks draw. After that the match has to end.
constexpr int feasibleRounds = 5;

// How many guests wait in each street of a duel. The majority is in the last two, so that they decide it.
std::array<int, StreetMatch::size> DrawGuests(Random::Sequence& streetChance, bool rising) {
  std::array<int, StreetMatch::size> guests;
  std::iota(guests.begin(), guests.end(), 1);
  if (rising) return guests;
  do streetChance.Shuffle(guests);
  while (guests[3] + guests[4] < StreetMatch::guestsToWin);
  return guests;
}

// By how many guests a side leads in the end if the trucks draw these numbers: ResolveDuel() without applause. The test
// LossTipsSuggestASwapThatWouldHaveWon compares them.
int FinalLead(const std::vector<StreetMatch::Street>& streets, size_t side) {
  int lead = 0, undecided = 0;  // guests
  for (const StreetMatch::Street& street : streets) {
    const int ahead = street.numbers[side] - street.numbers[1 - side];
    undecided += street.OwnGuests();
    if (ahead == 0) continue;
    lead += ahead > 0 ? undecided : -undecided;
    undecided = 0;
  }
  return lead;
}

}  // namespace

int StreetMatch::KindOf(const std::string& cardType) {
  const auto found = std::find(cardTypes.begin(), cardTypes.end(), cardType);
  return found == cardTypes.end() ? 0 : int(found - cardTypes.begin());
}

std::array<int, StreetMatch::size> StreetMatch::Taste(uint64_t seed) {
  Random::Sequence chance(seed);
  std::array<int, size> taste = chance.OneOf(tastes);
  chance.Shuffle(taste);
  return taste;
}

StreetMatch::Truck StreetMatch::Make(const PlayerInfoStatic& card, int level, float strength) {
  return {.card = &card, .kind = KindOf(card.type), .pull = int(std::lround(float(card.OverallAt(level)) * strength))};
}

StreetMatch::StreetMatch(Kind kind, LineUp first, LineUp second, uint64_t seed, bool rising)
    : kind(kind), taste(Taste(seed)), trucks{first, second}, streetChance(seed + 1) {
  for (LineUp& side : trucks)
    for (Truck& truck : side) truck.pull += TasteOf(truck.kind);
  if (kind == Kind::First) {  // trucks are about equal, so that the player wins by choosing well and not by luck
    // Difference from the player's truck of the same type, by the rank of that truck: from the weakest to the strongest
    constexpr std::array<int, size> more = {-2, 1, -4, 2, 3};
    for (int i = 0; i < size; ++i) {
      int& pull = trucks[1][i].pull;
      pull = trucks[0][i].pull + more[Rank(0, i)];
      while (std::ranges::count(trucks[0], pull, &Truck::pull) > 0) --pull;
    }
  }

  if (kind == Kind::Together) {
    StartCoopRound();
    return;
  }
  for (int guests : DrawGuests(streetChance, rising || kind == Kind::First)) streets.push_back({.worth = guests});
}

const StreetMatch::Street& StreetMatch::Send(PerSide picks, Random::Sequence& luck) {
  Street& street = streets[current];
  street.picks = picks;
  street.over = true;
  for (size_t side = 0; side < 2; ++side) {
    Truck& truck = trucks[side][picks[side]];
    truck.sent = true;
    street.numbers[side] = truck.pull;
  }

  if (kind == Kind::Together)
    ResolveCoop(street);
  else
    ResolveDuel(street, luck);
  ++current;
  if (current == int(streets.size())) {
    if (kind == Kind::Together && !over)
      StartCoopRound();
    else
      over = true;
  }
  if (kind != Kind::Together) EndIfDecided();
  return streets[current - 1];  // not `street`, which is dangling if StartCoopRound() has added streets
}

int StreetMatch::GuestsLeft() const {
  int waiting = 0;
  for (const Street& street : streets | std::views::drop(current)) waiting += street.worth;
  return waiting;
}

void StreetMatch::EndIfDecided() { over = over || std::abs(guestsWon[0] - guestsWon[1]) > GuestsLeft(); }

int StreetMatch::FinalGuests(int side) const { return GuestsWon(side) + (Winner() == side ? GuestsLeft() : 0); }

void StreetMatch::ResolveDuel(Street& street, Random::Sequence& luck) {
  const PerSide pulls = street.numbers;
  const bool last = current + 1 == size;
  const bool decisive = last && guestsWon[0] == guestsWon[1];
  const auto applaud = [&] {
    for (int& applause : street.applause) applause = Applauds() ? luck.Range(0, maxApplause + 1) : 0;
    // Applause only counts between equal trucks, and only if one of them alone gets it.
    if (pulls[0] != pulls[1] || street.applause[0] == street.applause[1]) street.applause = {0, 0};
    for (size_t side = 0; side < 2; ++side) street.numbers[side] = pulls[side] + street.applause[side];
  };
  applaud();
  while (Applauds() && decisive && street.numbers[0] == street.numbers[1]) {
    applaud();
    ++street.encores;
  }

  if (street.numbers[0] != street.numbers[1])
    street.winner = street.numbers[0] > street.numbers[1] ? 0 : 1;
  else if (decisive)
    street.winner = LastWinner();
  if (street.winner >= 0) {
    guestsWon[street.winner] += street.worth;
  } else if (!last) {
    Street& next = streets[current + 1];
    next.worth += street.worth;
    next.carriedOver = street.worth;
  }
}

// The winner of a match that is tied to the end and has no applause: whoever won the last street that wasn't a tie. If
// all streets were ties, the player wins.
int StreetMatch::LastWinner() const {
  for (const Street& street : streets | std::views::reverse)
    if (street.winner >= 0) return street.winner;
  return 0;
}

void StreetMatch::ResolveCoop(Street& street) {
  street.fed = street.numbers[0] + street.numbers[1] >= street.worth;
  if (street.fed)
    ++fed;
  else
    ++hungry;
  if (hungry >= maxHungryStreets) over = true;
}

void StreetMatch::StartCoopRound() {
  for (LineUp& side : trucks)
    for (Truck& truck : side) truck.sent = false;
  const int round = int(streets.size()) / size;
  int most = std::numeric_limits<int>::max();
  if (round < feasibleRounds) most = trucks[0][Strongest(0)].pull + trucks[1][Strongest(1)].pull;
  std::array<int, size> targets;
  for (size_t i = 0; i < size; ++i)
    targets[i] = std::min(int(std::lround(float(firstTargets[i]) * std::pow(targetGrowth, round))), most);
  streetChance.Shuffle(targets);
  for (int number : targets) streets.push_back({.worth = number});
}

int StreetMatch::Winner() const {
  if (!over || kind == Kind::Together || guestsWon[0] == guestsWon[1]) return -1;
  return guestsWon[0] > guestsWon[1] ? 0 : 1;
}

int StreetMatch::Strength(int side) const {
  int sum = 0;
  for (const Truck& truck : Trucks(side)) sum += truck.pull - TasteOf(truck.kind);
  return sum;
}

std::optional<StreetMatch::Chance> StreetMatch::MissedChance(int side) const {
  const size_t own = size_t(side), other = 1 - own;
  // Counts a truck that meets an equal one as weaker, because the applause may be for the other side.
  const auto worstCase = [this](int pull, int met) { return Applauds() && pull == met ? pull - 1 : pull; };
  std::vector<Street> played = streets;
  if (current == size - 1) {  // not played, but each side had only one truck left for it
    Street& last = played.back();
    for (size_t i = 0; i < 2; ++i) {
      last.picks[i] = int(std::ranges::find(trucks[i], false, &Truck::sent) - trucks[i].begin());
      last.numbers[i] = trucks[i][last.picks[i]].pull;
    }
    last.numbers[own] = worstCase(last.numbers[own], last.numbers[other]);
  }

  const auto pull = [&](size_t street) { return trucks[own][played[street].picks[own]].pull; };
  std::optional<Chance> best;
  std::pair most{0, 0};  // guests of the street, lead in guests
  // Tries to swap the trucks that were sent `here` and `there`, so that this side wins `here`.
  for (size_t here = 0; here < size_t(current); ++here)
    for (size_t there = 0; there < played.size(); ++there) {
      if (played[here].winner == side || pull(there) <= played[here].numbers[other]) continue;
      std::vector<Street> swapped = played;
      swapped[here].numbers[own] = pull(there);
      swapped[there].numbers[own] = worstCase(pull(here), played[there].numbers[other]);
      const int guests = played[here].worth, lead = FinalLead(swapped, own);
      if (lead <= 0 || std::pair(guests, lead) <= most) continue;
      most = {guests, lead};
      best = {int(here), played[there].picks[own]};
    }
  return best;
}

bool StreetMatch::Outclassed(int side) const {
  constexpr float outclassedFrom = 1.1f;  // times as strong
  return float(Strength(1 - side)) > outclassedFrom * float(Strength(side));
}

std::pair<StreetMatch::Lesson, int> StreetMatch::LessonOfLoss(int side) const {
  const size_t own = size_t(side), other = 1 - own;
  const LineUp& all = Trucks(side);
  std::vector<int> lost;
  for (int i = 0; i < int(streets.size()); ++i)
    if (streets[i].winner == 1 - side) lost.push_back(i);
  std::ranges::stable_sort(lost, std::greater(), [this](int street) { return streets[street].worth; });

  const Truck& best = *std::ranges::max_element(all, {}, &Truck::pull);
  for (int street : lost)
    if (!best.sent && best.pull > streets[street].numbers[other]) return {Lesson::BestUnsent, street};

  const int weakest = std::ranges::min(all, {}, &Truck::pull).pull;
  for (int i : lost) {
    const Street& street = streets[i];
    const int sent = all[street.picks[own]].pull;
    if (sent == best.pull) return {Lesson::BestBeaten, i};

    const auto costOfSwap = [&](int truck) {  // the guests of the other street, if the swap would lose it
      const auto sentTo = std::ranges::find(streets, truck, [own](const Street& one) { return one.picks[own]; });
      return sentTo != streets.end() && sentTo->winner == side && sent <= sentTo->numbers[other] ? sentTo->worth : 0;
    };
    for (int truck = 0; truck < size; ++truck)
      if (all[truck].pull > street.numbers[other] && costOfSwap(truck) < street.worth) return {Lesson::KeepStronger, i};
    if (best.pull < street.numbers[other] && sent > weakest) return {Lesson::GiveUp, i};
  }
  return {Lesson::None, -1};
}

std::vector<int> StreetMatch::UnsentTrucks(int side) const {
  std::vector<int> waiting;
  for (int i = 0; i < size; ++i)
    if (CanSend(side, i)) waiting.push_back(i);
  return waiting;
}

int StreetMatch::Weakest(int side) const {
  return std::ranges::min(UnsentTrucks(side), {}, [&](int truck) { return Trucks(side)[truck].pull; });
}

int StreetMatch::Strongest(int side) const {
  return std::ranges::max(UnsentTrucks(side), {}, [&](int truck) { return Trucks(side)[truck].pull; });
}

int StreetMatch::Rank(int side, int truck) const {
  const LineUp& all = Trucks(side);
  int rank = 0;
  for (int other = 0; other < size; ++other)
    rank += std::pair(all[other].pull, other) < std::pair(all[truck].pull, truck);
  return rank;
}

bool StreetMatch::CanSend(int side, int truck) const {
  return !over && truck >= 0 && truck < size && !Trucks(side)[truck].sent;
}
