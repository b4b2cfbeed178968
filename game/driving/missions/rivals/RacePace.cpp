#include "game/driving/missions/rivals/RacePace.h"

namespace {

constexpr float planShare = 0.917f;  // of the plan's speed that a rival of strength 1 drives

// On the day. Forms are shares of the race's time; below 0 he is faster than a good player.
constexpr float goodDays = 0.3f;  // of all
constexpr float bestDay = -0.015f, goodDay = -0.008f, usualDay = 0.008f, worstDay = 0.026f;
constexpr float ownForm = 0.016f;  // at most, either way
constexpr float ownUntil = 0.7f;   // share of the race

float dayForm = usualDay;

// Who is next to the player passes him and is passed: he has strong and weak stretches. In the end the faster of the
// two is ahead by a nose, and stays it until the other is clearly faster.
constexpr vec2 stretchesLast(13, 19);                      // seconds, a strong and a weak one together
constexpr float strongest = 0.5f, weakest = -0.2f;         // seconds before the player
constexpr vec2 settles(0.65f, 0.85f);                      // shares of the race
constexpr float nose = 0.35f;                              // seconds, at least
constexpr float nearShare = 0.15f, share = 0.8f;           // of the lead by their own paces: next to him; elsewhere
constexpr float nearAtStart = 0.02f, nearAtGoal = 0.004f;  // of the race's time: a lead too small to decide

constexpr float behindDuel = 1;  // seconds behind the player, at least, that the others of a boss's race stay

// A late start is made up for. Nobody waits for who sleeps on the grid.
constexpr float lateStart = 2.5f, setsOff = 5;  // seconds, m/s
constexpr float sleepCounts = 0.7f;             // share of what is beyond that

// After a crash they drive on. What it cost is given back while the player drives: soon by the next rival, whom he can
// catch again, and late by the others, so that it costs places. In a boss's race all give it back soon.
constexpr float crashed = 0.6f;                      // share of the plan's speed below which he loses time by a mistake
constexpr float driveOn = 0.08f;                     // share of the race's time that they do so, at most
constexpr float nextReturns = 0.8f, returns = 0.1f;  // seconds given back in one
constexpr float forgiven = 0.75f;                    // share of the loss that doesn't decide the race

constexpr float shortCut = 100;       // metres that no car gains at once by racing
constexpr float looksAhead = 4;       // metres
constexpr float launches = 12;        // m/s that he may drive everywhere
constexpr float startsWithin = 100;   // metres
constexpr float makesUp = 27;         // times the share of the race's time that he is late or early
constexpr float pressedFrom = 0.5f;   // seconds that he is ahead of where he means to be
constexpr float gathersSpeed = 0.3f;  // in a second, behind a bad bend

// Times his own speed. The farther ahead of the player he is, the less it stands out that he is slow.
constexpr float most = 1.12f, waits = 0.8f;
constexpr float waitsFrom = 5;                 // seconds after the start; before, he never does
constexpr float behindCamera = -8;             // metres before the player
constexpr float closeBy = 15, farAhead = 130;  // metres before him
constexpr float waitsFarAhead = 0.5f;
constexpr float inBends = 0.79f;                 // of what he drives on open road
constexpr float openRoad = 0.98f;                // share of what the next bend allows, below which the engine decides
constexpr float pull = 0.1f, pullsFully = 0.4f;  // of the player's speed that he drives more than he; seconds late

// On a drag strip his car is about like the player's, and they stay door to door until the last part.
constexpr float likePlayers = 0.6f;        // the rest is his own strength
constexpr float learns = 0.7f;             // share of what the player's car can do that he sees in a second
constexpr float dragShare = 0.93f;         // of that speed
constexpr float doorToDoor = 40;           // metres between them for which he would double it,
constexpr vec2 doorWithin(-0.03f, 0.05f);  // within these shares
constexpr float dragDecides = 0.7f;        // share of the race

}  // namespace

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
  boss = entry.boss;
  withBoss = entry.withBoss;
  length = std::max(entry.metres, 1.f);
  slowness = 1 / (planShare * entry.strength);
  whole = plan.SecondsTo(length) * slowness;
  formAtFirst = whole * Random::Range(-ownForm, ownForm);
  formInTheEnd = whole * dayForm;
  behindPlayer = dayForm > 0;
  stretches = Random::Range(stretchesLast.x, stretchesLast.y);
  playersCar = 1 / slowness;
}

float RacePace::SecondsTo(float metres) const {
  const float done = Clamp01(metres / length);
  return plan.SecondsTo(metres) * slowness + formInTheEnd * done +
         formAtFirst * std::sin(std::min(done / ownUntil, 1.f) * std::numbers::pi_v<float>);
}

float RacePace::Gap(float lead, bool next) {
  const float done = Clamp01(playersPlace / length);
  if (std::abs(lead) > whole * Lerp(nearAtStart, nearAtGoal, done)) behindPlayer = lead > 0;
  if (withBoss) return std::max(share * lead, behindDuel);
  if (!next) return share * lead;
  const float strong = 0.5f + 0.5f * std::sin(now / stretches * 2 * std::numbers::pi_v<float>);
  const float inTheEnd = behindPlayer ? std::max(nearShare * lead, nose) : std::min(nearShare * lead, -nose);
  const float onTheWay = -Lerp(weakest, strongest, strong) - sleepCounts * slept;
  return Lerp(onTheWay, inTheEnd, Clamp01((done - settles.x) / (settles.y - settles.x)));
}

void RacePace::CountCrash(float speed, bool next, float passed) {
  if (onGrid) return;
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

// Nobody waits where the player can see it: there he has only his bends to lose time in.
float RacePace::Slowest(bool open) const {
  if (now < waitsFrom) return 1;
  const float ahead = ownPlace - playersPlace;
  if (ahead < behindCamera) return waits;
  const float far = Clamp01((ahead - closeBy) / (farAhead - closeBy));
  return Lerp(1, waitsFarAhead, far) * (open ? 1 : inBends);
}

float RacePace::Speed(float seconds, vec3 here, const Player* player) {
  if (plan.Empty()) return INFINITY;
  const float passed = seconds - std::exchange(now, seconds);
  ownPlace = plan.Follow(ownPlace, here);
  if (grid == 0) grid = std::min(ownPlace, 0.f);
  float due = seconds;  // where he means to be now, as seconds of his own race
  bool next = false;
  if (player) {
    const float place = plan.Follow(playersPlace, player->place);
    if (place < playersPlace + shortCut) playersPlace = place;
    if (dragRace) return BesidePlayer(*player, passed);
    next = player->next || boss || withBoss;
    onGrid = onGrid && player->speed < setsOff;
    if (onGrid) slept = std::max(seconds - lateStart, 0.f);
    CountCrash(player->speed, next, passed);
    const float players = SecondsTo(playersPlace);
    due = players + owed - Gap(players + forgiven * lost - seconds, next);
  }
  const float late = due - SecondsTo(ownPlace), own = Reached();
  pressed = next && behindPlayer && ownPlace > playersPlace && late < -pressedFrom;

  const float allowed = plan.SpeedAt(ownPlace + looksAhead);
  const float wanted = glm::clamp(1 + makesUp * late / whole, Slowest(own < openRoad * allowed), most);
  effort = std::min(wanted, effort + gathersSpeed * passed);
  const float drives = own / slowness * effort;
  pulled = next && late > 0;
  if (!pulled) return drives;
  const float past = player->speed * (1 + pull * Clamp01(late / pullsFully));
  return std::max(drives, std::min(past, allowed));
}
