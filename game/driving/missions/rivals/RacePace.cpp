#include "game/driving/missions/rivals/RacePace.h"

namespace {

constexpr float planShare = 0.917f;  // of the plan's speed that a rival of strength 1 drives

// On the day. Forms are shares of the race's time; below 0 he is faster than a good player.
constexpr float goodDays = 0.3f;  // of all
constexpr float bestDay = -0.015f, goodDay = -0.008f, usualDay = 0.008f, worstDay = 0.026f;
constexpr float ownForm = 0.016f;  // at most, either way
constexpr float ownUntil = 0.7f;   // share of the race

float dayForm = usualDay;

// A faster player catches them one after the other, not all in the first bend. Whose turn has not come leads.
constexpr vec2 caught(0.12f, 0.42f);  // shares of the race: the first of them, and the last
constexpr float oneCaught = 0.55f;    // share of the race: a single rival

// A close race is decided long before the goal: the driver ahead stays ahead until the other is clearly faster. A lead
// too small for that, as a share of the race's time: at the start, and at the goal
constexpr float nearAtStart = 0.02f, nearAtGoal = 0.004f;

// His attacks on a faster player, who would not see him otherwise: he draws beside him, and loses in a bend
constexpr vec2 firstAttack(8, 14);                 // seconds after the start
constexpr float attackEvery = 9, attackLasts = 7;  // seconds
constexpr float lastAttack = 0.87f;                // share of the race
constexpr float attacksWithin = 45;                // metres behind the player
constexpr float straight = 36, beside = 3;         // metres that he needs to come up; behind a player who is level

// After a crash they drive on. What it cost is given back while the player drives: soon by the next rival, whom he can
// catch again, and late by the others, so that it costs places.
constexpr float crashed = 0.6f;                      // share of the plan's speed below which he loses time by a mistake
constexpr float driveOn = 0.08f;                     // share of the race's time that they do so, at most
constexpr float nextReturns = 0.8f, returns = 0.1f;  // seconds given back in one
constexpr float forgiven = 0.75f;                    // share of the loss that doesn't decide the race

// A duel: what the player gains or loses in a bend stays his for some seconds, and the other has stronger and weaker
// stretches. Towards the goal both end.
constexpr float answers = 0.25f;      // share of what he has not noticed yet, in a second
constexpr float stretches = 0.4f;     // share of the race, a strong one and a weak one
constexpr float stretchTime = 0.5f;   // seconds that each moves him, at most
constexpr vec2 settles(0.7f, 0.84f);  // shares of the race

constexpr float shortCut = 100;       // metres that no car gains at once by racing
constexpr float looksAhead = 4;       // metres
constexpr float launches = 12;        // m/s that he may drive everywhere
constexpr float startsWithin = 100;   // metres
constexpr float makesUp = 27;         // times the share of the race's time that he is late or early
constexpr float pressedFrom = 0.5f;   // seconds that he is ahead of where he means to be
constexpr float gathersSpeed = 0.3f;  // in a second, behind a bad bend

// How slowly he may drive. The farther ahead of the player he is, the less it stands out.
constexpr float waitsFrom = 5;         // seconds after the start; before, he never does
constexpr float behindCamera = -8;     // metres before the player
constexpr float waits = 0.8f;          // times his own speed, there
constexpr float closeBy = 15;          // metres before the player, from where on it stands out less
constexpr float farAhead = 130;        // metres before the player, who has nobody left to chase
constexpr float waitsFarAhead = 0.5f;  // times his own speed, there
constexpr float inBends = 0.79f;       // times what he drives on open road
constexpr float openRoad = 0.98f;      // share of what the next bend allows, below which the engine decides

// On a drag strip his car is about like the player's, and they stay door to door until the last part.
constexpr float likePlayers = 0.6f;        // the rest is his own strength
constexpr float learns = 0.7f;             // share of what the player's car can do that he sees in a second
constexpr float dragShare = 0.93f;         // of that speed
constexpr float doorToDoor = 40;           // metres between them for which he would double it,
constexpr vec2 doorWithin(-0.03f, 0.05f);  // within these shares
constexpr float dragDecides = 0.7f;        // share of the race

}  // namespace

// How he does it. `bench/races` tells how often a race is won with these numbers. Speeds are times his own.
struct RacePace::Manner {
  float gap;     // seconds that the player shall be ahead of him; negative: behind him
  float earned;  // share of the lead by their own paces, which is the gap where it is more,
  float from;    // from that share of the race on
  float least;   // next to the player, on open road
  float most;
  float pull;  // times the player's speed that he reaches on any open road
};
const RacePace::Manner RacePace::manners[] = {
    {0, 0.8f, 0, 0.95f, 1.12f, 0},          // DrivesAlone
    {-0.6f, 0, 0, 1.03f, 1.3f, 1},          // Leads
    {-0.7f, 0.7f, 0.6f, 1.03f, 1.08f, 0},   // StaysAhead
    {0.4f, 0.35f, 0.87f, 0.95f, 1.12f, 0},  // IsCaught
    {-0.1f, 0, 0, 1, 1.12f, 1.2f},          // Attacks
};

void RacePace::NewDay() {
  constexpr float nextDay = 0.618034f;  // the golden section: however many days, they lie evenly between 0 and 1
  static float day = Random::Value();
  day = std::fmod(day + nextDay, 1.f);
  if (day < goodDays)
    dayForm = Lerp(bestDay, goodDay, day / goodDays);
  else
    dayForm = Lerp(usualDay, worstDay, (day - goodDays) / (1 - goodDays));
}

void RacePace::Begin(CoursePlan course, const Entry& entry) {
  *this = {};
  plan = std::move(course);
  dragRace = entry.drag;
  single = entry.single;
  duel = single || entry.boss;
  length = std::max(entry.metres, 1.f);
  slowness = 1 / (planShare * entry.strength);
  whole = plan.SecondsTo(length) * slowness;
  formAtFirst = whole * Random::Range(-ownForm, ownForm);
  formInTheEnd = whole * dayForm;
  behindPlayer = dayForm > 0;
  leadsUntil = single ? oneCaught : Lerp(caught.x, caught.y, entry.rank);
  attacksAt = Random::Range(firstAttack.x, firstAttack.y);
  playersCar = 1 / slowness;
}

float RacePace::SecondsTo(float metres) const {
  const float done = Clamp01(metres / length);
  return plan.SecondsTo(metres) * slowness + formInTheEnd * done +
         formAtFirst * std::sin(std::min(done / ownUntil, 1.f) * std::numbers::pi_v<float>);
}

RacePace::Does RacePace::Choose(float lead, bool next, float playersSpeed) {
  const float done = playersPlace / length, ahead = ownPlace - playersPlace;
  if (std::abs(lead) > whole * Lerp(nearAtStart, nearAtGoal, Clamp01(done))) behindPlayer = lead > 0;
  if (done < leadsUntil) return Leads;
  if (!next) return DrivesAlone;
  if (!behindPlayer) return StaysAhead;
  const bool tries = single || (now > attacksAt && std::fmod(now - attacksAt, attackEvery) < attackLasts);
  if (!tries || done > lastAttack || ahead < -attacksWithin) return IsCaught;
  return ahead > -beside || ComesUp(manners[Attacks].pull * playersSpeed) ? Attacks : IsCaught;
}

float RacePace::Gap(float lead) const {
  const Manner& manner = manners[does];
  const float earned = playersPlace < manner.from * length ? 0 : manner.earned * lead;
  return std::abs(earned) > std::abs(manner.gap) ? earned : manner.gap;
}

float RacePace::Notice(float lead, float passed) {
  if (!duel) return lead;
  const float news = lead - noticed;
  leadGrows += answers * answers / 4 * news * passed;
  noticed += (leadGrows + answers * news) * passed;
  const float done = Clamp01(playersPlace / length);
  const float open = 1 - Clamp01((done - settles.x) / (settles.y - settles.x));
  const float stretch = stretchTime * std::sin(done / stretches * 2 * std::numbers::pi_v<float>);
  return lead + open * (noticed - lead + stretch);
}

void RacePace::CountCrash(float speed, bool next, float passed) {
  const float planned = plan.SpeedReached(playersPlace);
  if (now > waitsFrom && speed < crashed * planned) {
    const float loses = passed * (1 - speed / planned);
    lost += loses;
    owed = std::min(owed + loses, driveOn * whole);
  } else {
    owed = std::max(owed - passed * (next ? nextReturns : returns), 0.f);
  }
}

// On a circuit the grid lies before the beginning of the plan, which only knows cars that stand there.
float RacePace::Reached() const {
  const float place = ownPlace + looksAhead, reached = plan.SpeedReached(place);
  if (ownPlace > startsWithin) return std::max(reached, launches);
  return std::max({reached, std::min(plan.SpeedAt(place), plan.SpeedReached(place - grid)), launches});
}

float RacePace::BesidePlayer(const Player& player, float passed) {
  if (player.speed > launches) {
    const float planned = std::max(plan.SpeedReached(playersPlace), launches);
    playersCar = Lerp(playersCar, player.speed / planned, Clamp01(learns * passed));
  }
  const float car = std::pow(playersCar, likePlayers) * std::pow(1 / slowness, 1 - likePlayers);
  const float door = ownPlace > dragDecides * length
                         ? 0
                         : glm::clamp((playersPlace - ownPlace) / doorToDoor, doorWithin.x, doorWithin.y);
  return Reached() * car * (dragShare - formInTheEnd / whole + door);
}

// Before a bend he would be held up right behind the player, in front of the camera.
bool RacePace::ComesUp(float speed) const {
  for (float metres = 0; metres < straight; metres += looksAhead)
    if (plan.SpeedAt(ownPlace + metres) < speed) return false;
  return true;
}

// Nobody waits where the player can see it: there he has only his bends to lose time in.
float RacePace::Slowest(bool open) const {
  if (now < waitsFrom) return 1;
  const float ahead = ownPlace - playersPlace;
  if (ahead < behindCamera) return waits;
  const float far = Clamp01((ahead - closeBy) / (farAhead - closeBy));
  return Lerp(manners[does].least, waitsFarAhead, far) * (open ? 1 : inBends);
}

float RacePace::Speed(float seconds, vec3 here, const Player* player) {
  if (plan.Empty()) return INFINITY;
  const float passed = seconds - std::exchange(now, seconds);
  ownPlace = plan.Follow(ownPlace, here);
  if (grid == 0) grid = std::min(ownPlace, 0.f);
  float due = seconds;  // where he means to be now, as seconds of his own race
  does = DrivesAlone;
  if (player) {
    const float place = plan.Follow(playersPlace, player->place);
    if (place < playersPlace + shortCut) playersPlace = place;
    if (dragRace) return BesidePlayer(*player, passed);
    const bool next = player->next || duel;
    CountCrash(player->speed, next, passed);
    const float players = SecondsTo(playersPlace), lead = players + forgiven * lost - seconds;
    does = Choose(lead, next, player->speed);
    due = seconds + Notice(players + owed - seconds, passed) - Gap(lead);
  }
  const float late = due - SecondsTo(ownPlace), own = Reached();
  pressed = player && (behindPlayer || duel) && ownPlace > playersPlace && late < -pressedFrom;

  const Manner& manner = manners[does];
  const float allowed = plan.SpeedAt(ownPlace + looksAhead);
  const float wanted = glm::clamp(1 + makesUp * late / whole, Slowest(own < openRoad * allowed), manner.most);
  effort = std::min(wanted, effort + gathersSpeed * passed);
  const float drives = own / slowness * effort;
  pulled = does == Leads || (does == Attacks && late > 0);
  return pulled ? std::max(drives, std::min(manner.pull * player->speed, allowed)) : drives;
}
