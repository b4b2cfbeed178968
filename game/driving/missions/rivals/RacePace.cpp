#include "game/driving/missions/rivals/RacePace.h"

namespace {

constexpr float planShare = 0.946f;  // of the plan's speed that a rival of strength 1 drives

// On the day. Forms are shares of the race's time; below 0 he is faster than a good player.
constexpr float goodDays = 0.3f;  // of all
constexpr float bestDay = -0.015f, goodDay = -0.008f, usualDay = 0.008f, worstDay = 0.026f;
constexpr float ownForm = 0.016f;  // at most, either way
constexpr float ownUntil = 0.7f;   // share of the race

float dayForm = usualDay;

// Seconds between him and the player
constexpr float clearGap = 0.4f;  // between two drivers who are level
constexpr float ownGap = 1;       // stays as it is; smaller ones are widened
constexpr float farGap = 0.15f;   // share that is left of what a gap has beyond that
// His attack on a faster player: when it is at its height, and from when to when, as shares of the race
constexpr vec2 attacks(0.3f, 0.6f);
constexpr float attackLasts = 0.22f;  // before and after
constexpr float attackers = 0.4f;     // of all rivals: more would shut the player in
constexpr float attacksFrom = 25;     // seconds of a race in which there is time for it
// A lead too small to decide who will be ahead, as a share of the race's time: at the start, and at the goal
constexpr float nearAtStart = 0.02f, nearAtGoal = 0.004f;

constexpr float shortCut = 100;              // metres that no car gains at once by racing
constexpr float looksAhead = 4;              // metres
constexpr float launches = 12;               // m/s that he may drive everywhere
constexpr float makesUp = 9;                 // times the share of the race's time that he is late or early
constexpr float least = 0.8f, most = 1.12f;  // times his own speed
constexpr float hunts = 1.18f;               // the most of one who is behind: who leads can be passed
constexpr float waitsFrom = 5;               // seconds after the start; before, he is never slower than his own speed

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

void RacePace::Begin(CoursePlan course, float metres, float strength) {
  plan = std::move(course);
  length = std::max(metres, 1.f);
  slowness = 1 / (planShare * strength);
  whole = plan.SecondsTo(length) * slowness;
  formAtFirst = whole * Random::Range(-ownForm, ownForm);
  formInTheEnd = whole * dayForm;
  behindPlayer = dayForm > 0;
  const bool dares = whole > attacksFrom && Random::Chance(attackers);
  attacksAt = dares ? Random::Range(attacks.x, attacks.y) : INFINITY;
  ownPlace = playersPlace = 0;
}

float RacePace::SecondsTo(float metres) const {
  const float done = Clamp01(metres / length);
  return plan.SecondsTo(metres) * slowness + formInTheEnd * done +
         formAtFirst * std::sin(std::min(done / ownUntil, 1.f) * std::numbers::pi_v<float>);
}

// A close race is decided long before the goal: the driver ahead stays ahead until the other is clearly faster. A large
// gap is drawn together.
float RacePace::Settle(float gap) {
  const float done = Clamp01(playersPlace / length);
  const float nearThing = whole * Lerp(nearAtStart, nearAtGoal, done);
  if (std::abs(gap) > nearThing) behindPlayer = gap > 0;
  const float size = behindPlayer == (gap > 0) ? std::abs(gap) : 0;  // 0: a lead that is too small to count yet
  const float wanted = size < ownGap ? Lerp(clearGap, ownGap, size / ownGap) : ownGap + farGap * (size - ownGap);
  if (!behindPlayer) return -wanted;
  return Lerp(wanted, -clearGap, Clamp01(2 - 2 * std::abs(done - attacksAt) / attackLasts));
}

float RacePace::Speed(float seconds, vec3 here, const vec3* player) {
  if (plan.Empty()) return INFINITY;
  ownPlace = plan.Follow(ownPlace, here);
  float due = seconds;  // where he means to be now, as seconds of his own race
  if (player) {
    const float place = plan.Follow(playersPlace, *player);
    if (place < playersPlace + shortCut) playersPlace = place;
    const float players = SecondsTo(playersPlace);
    due = players - Settle(players - seconds);
  }
  const float late = due - SecondsTo(ownPlace);
  const float own = std::max(plan.SpeedReached(ownPlace + looksAhead), launches) / slowness;
  const float slowest = seconds < waitsFrom ? 1 : least;
  const float fastest = player && behindPlayer ? hunts : most;
  return own * glm::clamp(1 + makesUp * late / whole, slowest, fastest);
}
