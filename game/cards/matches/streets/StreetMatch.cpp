#include "game/cards/matches/streets/StreetMatch.h"

#include <numeric>

#include "game/cards/record/Inventory.h"

namespace {

static_assert(StreetMatch::size == Inventory::numCardsInRoster);  // a line-up sends all its trucks

// Whoever changes these numbers raises `rooms.version`, as for any other rule: StreetMatch.h says why.
// By how much the five kinds are loved on a day, whichever they are.
constexpr std::array<int, StreetMatch::size> tastes[] = {
    {0, 6, 12, 18, 24}, {3, 6, 9, 12, 30}, {0, 3, 12, 21, 24}, {3, 9, 12, 15, 21}, {0, 3, 15, 18, 24}};
constexpr std::array<int, StreetMatch::size> hunger = {60, 72, 84, 96, 108};  // of the streets in the first round
constexpr float hungerGrowth = 1.2f;                                          // from one round to the next
constexpr int roundsWithinReach = 5;  // that ask for no more than both best trucks draw; then it has to end

// How many guests wait in each street of a duel. Most of them are in the last two, so it isn't decided before.
std::array<int, StreetMatch::size> DrawGuests(Random::Sequence& order, bool rising) {
  std::array<int, StreetMatch::size> guests;
  std::iota(guests.begin(), guests.end(), 1);
  if (rising) return guests;
  do order.Shuffle(guests);
  while (guests[3] + guests[4] < StreetMatch::guestsToWin);
  return guests;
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
    : kind(kind), taste(Taste(seed)), trucks{first, second}, order(seed + 1) {
  for (LineUp& side : trucks)
    for (Truck& truck : side) truck.pull += TasteOf(truck.kind);
  if (kind == Kind::First) {  // nobody has the better trucks, and his choices win it, no luck
    constexpr std::array<int, size> more = {-2, 1, -4, 2, 3};  // than the player's, from his weakest truck on
    for (int i = 0; i < size; ++i) {
      int& pull = trucks[1][size_t(i)].pull;
      pull = trucks[0][size_t(i)].pull + more[size_t(Rank(0, i))];
      while (std::ranges::count(trucks[0], pull, &Truck::pull) > 0) --pull;
    }
  }

  if (kind == Kind::Together) {
    AskForMore();
    return;
  }
  for (int guests : DrawGuests(order, rising || kind == Kind::First)) streets.push_back({.worth = guests});
}

const StreetMatch::Street& StreetMatch::Send(Picks picks, Random::Sequence& luck) {
  Street& street = streets[size_t(now)];
  street.picks = picks;
  street.over = true;
  for (size_t side = 0; side < 2; ++side) {
    Truck& truck = trucks[side][size_t(picks[side])];
    truck.sent = true;
    street.numbers[side] = truck.pull;
  }

  const int present = now;
  if (kind == Kind::Together)
    Feed(street);
  else
    Meet(street, luck);
  if (++now == int(streets.size())) {
    if (kind == Kind::Together && !over)
      AskForMore();
    else
      over = true;
  }
  if (kind != Kind::Together) EndIfDecided();
  return streets[size_t(present)];  // `street` is gone if more were asked for
}

int StreetMatch::GuestsWaiting() const {
  int waiting = 0;
  for (const Street& street : streets | std::views::drop(now)) waiting += street.worth;
  return waiting;
}

void StreetMatch::EndIfDecided() { over = over || std::abs(crowds[0] - crowds[1]) > GuestsWaiting(); }

int StreetMatch::Guests(int side) const { return Crowds(side) + (Winner() == side ? GuestsWaiting() : 0); }

// MissedChance() counts the guests by the same rules.
void StreetMatch::Meet(Street& street, Random::Sequence& luck) {
  const Picks pulls = street.numbers;
  const bool last = now + 1 == size;
  const auto applaud = [&] {
    for (size_t side = 0; side < 2; ++side) {
      street.applause[side] = Applauds() ? luck.Range(0, maxApplause + 1) : 0;
    }
    if (pulls[0] != pulls[1] || street.applause[0] == street.applause[1]) street.applause = {0, 0};
    for (size_t side = 0; side < 2; ++side) street.numbers[side] = pulls[side] + street.applause[side];
  };
  applaud();
  while (Applauds() && last && street.numbers[0] == street.numbers[1] && crowds[0] == crowds[1]) {
    applaud();
    ++street.encores;
  }

  if (street.numbers[0] != street.numbers[1])
    street.winner = street.numbers[0] > street.numbers[1] ? 0 : 1;
  else if (last && crowds[0] == crowds[1])
    street.winner = LastWinner();
  if (street.winner >= 0) {
    crowds[size_t(street.winner)] += street.worth;
  } else if (!last) {
    Street& next = streets[size_t(now + 1)];
    next.worth += street.worth;
    next.walkedOn = street.worth;
  }
}

// Without luck a match that is equal to the end goes to who has won a street last. Nobody has, if both have always sent
// the same truck: then to the player.
int StreetMatch::LastWinner() const {
  for (const Street& street : streets | std::views::reverse)
    if (street.winner >= 0) return street.winner;
  return 0;
}

void StreetMatch::Feed(Street& street) {
  street.fed = street.numbers[0] + street.numbers[1] >= street.worth;
  if (street.fed)
    ++fed;
  else if (++hungry >= mostHungry)
    over = true;
}

void StreetMatch::AskForMore() {
  for (LineUp& side : trucks)
    for (Truck& truck : side) truck.sent = false;
  const int round = int(streets.size()) / size;
  int most = std::numeric_limits<int>::max();
  if (round < roundsWithinReach) most = trucks[0][size_t(Strongest(0))].pull + trucks[1][size_t(Strongest(1))].pull;
  std::array<int, size> asked;
  for (size_t i = 0; i < size; ++i)
    asked[i] = std::min(int(std::lround(float(hunger[i]) * std::pow(hungerGrowth, round))), most);
  order.Shuffle(asked);
  for (int number : asked) streets.push_back({.worth = number});
}

int StreetMatch::Winner() const {
  if (!over || kind == Kind::Together || crowds[0] == crowds[1]) return -1;
  return crowds[0] > crowds[1] ? 0 : 1;
}

int StreetMatch::Strength(int side) const {
  int sum = 0;
  for (const Truck& truck : Trucks(side)) sum += truck.pull - TasteOf(truck.kind);
  return sum;
}

std::optional<StreetMatch::Chance> StreetMatch::MissedChance(int side) const {
  const size_t own = size_t(side), other = 1 - own;
  std::vector<Street> played = streets;
  if (now == size - 1) {  // the last trucks had no choice
    Street& last = played.back();
    for (size_t i = 0; i < 2; ++i) {
      last.picks[i] = int(std::ranges::find(trucks[i], false, &Truck::sent) - trucks[i].begin());
      last.numbers[i] = trucks[i][size_t(last.picks[i])].pull;
    }
    if (Applauds()) last.numbers[other] += maxApplause;
  }

  const auto pull = [&](size_t street) { return Trucks(side)[size_t(played[street].picks[own])].pull; };
  std::optional<Chance> best;
  std::pair most{0, 0};  // guests of the street, guests more than the other side
  for (size_t here = 0; here < size_t(now); ++here)
    for (size_t there = 0; there < played.size(); ++there) {
      if (played[here].winner == side || pull(there) <= played[here].numbers[other]) continue;
      int lead = 0, walking = 0;  // guests that nobody has won yet
      for (size_t i = 0; i < played.size(); ++i) {
        const Street& street = played[i];
        int number = street.numbers[own];
        if (i == here) number = pull(there);
        if (i == there) number = pull(here);
        walking += street.OwnGuests();
        if (number != street.numbers[other])
          lead += std::exchange(walking, 0) * (number > street.numbers[other] ? 1 : -1);
      }
      const std::pair found{played[here].worth, lead};
      if (lead <= 0 || found <= most) continue;
      most = found;
      best = {int(here), played[there].picks[own]};
    }
  return best;
}

bool StreetMatch::Outclassed(int side) const {
  constexpr float clearly = 1.1f;  // times as strong
  return float(Strength(1 - side)) > clearly * float(Strength(side));
}

std::pair<StreetMatch::Lesson, int> StreetMatch::LessonOfLoss(int side) const {
  const size_t own = size_t(side), other = 1 - own;
  const LineUp& all = Trucks(side);
  std::vector<int> lost;
  for (int i = 0; i < int(streets.size()); ++i)
    if (streets[size_t(i)].winner == 1 - side) lost.push_back(i);
  std::ranges::stable_sort(lost, std::greater(), [this](int street) { return streets[size_t(street)].worth; });

  const Truck& best = *std::ranges::max_element(all, {}, &Truck::pull);
  for (int street : lost)
    if (!best.sent && best.pull > streets[size_t(street)].numbers[other]) return {Lesson::BestUnsent, street};

  const int weakest = std::ranges::min(all, {}, &Truck::pull).pull;
  for (int i : lost) {
    const Street& street = streets[size_t(i)];
    const int sent = all[size_t(street.picks[own])].pull;
    if (sent == best.pull) return {Lesson::BestBeaten, i};

    const auto costs = [&](int truck) {  // guests, if the two trucks change places
      const auto had = std::ranges::find(streets, truck, [own](const Street& one) { return one.picks[own]; });
      return had != streets.end() && had->winner == side && sent <= had->numbers[other] ? had->worth : 0;
    };
    for (int truck = 0; truck < size; ++truck)
      if (all[size_t(truck)].pull > street.numbers[other] && costs(truck) < street.worth)
        return {Lesson::KeepStronger, i};
    if (best.pull < street.numbers[other] && sent > weakest) return {Lesson::GiveUp, i};
  }
  return {Lesson::None, -1};
}

std::vector<int> StreetMatch::Waiting(int side) const {
  std::vector<int> waiting;
  for (int i = 0; i < size; ++i)
    if (CanSend(side, i)) waiting.push_back(i);
  return waiting;
}

int StreetMatch::Weakest(int side) const {
  return std::ranges::min(Waiting(side), {}, [&](int truck) { return Trucks(side)[size_t(truck)].pull; });
}

int StreetMatch::Strongest(int side) const {
  return std::ranges::max(Waiting(side), {}, [&](int truck) { return Trucks(side)[size_t(truck)].pull; });
}

int StreetMatch::Rank(int side, int truck) const {
  const LineUp& all = Trucks(side);
  int rank = 0;
  for (int other = 0; other < size; ++other)
    rank += std::pair(all[size_t(other)].pull, other) < std::pair(all[size_t(truck)].pull, truck);
  return rank;
}

bool StreetMatch::CanSend(int side, int truck) const {
  return !over && truck >= 0 && truck < size && !Trucks(side)[size_t(truck)].sent;
}
