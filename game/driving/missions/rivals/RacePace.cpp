#include "game/driving/missions/rivals/RacePace.h"

namespace {

constexpr float planShare = 0.917f;  // of the plan's speed that a rival of strength 1 drives

// On the day. Forms are shares of the race's time; below 0 he is faster than a good player.
constexpr float goodDays = 0.3f;  // of all
constexpr float bestDay = -0.015f, goodDay = -0.008f, usualDay = 0.008f, worstDay = 0.026f;
constexpr float ownForm = 0.016f;  // at most, either way
constexpr float ownUntil = 0.7f;   // share of the race

float dayForm = usualDay;

// Seconds between him and the player
constexpr float clearGap = 0.4f;                  // between two drivers who are level
constexpr float tailGap = 0.5f;                   // of the one behind the player, at most: behind the camera
constexpr float letsGo = 0.8f, earned = 0.45f;    // from that share of the race on; of the lead that he gets back
constexpr float drivesOff = 0.6f;                 // from that share on whoever leads a slower player keeps as much
constexpr float ownGap = 1;                       // stays as it is; smaller ones are widened
constexpr float nearShare = 0.15f, share = 0.8f;  // of what a gap has beyond that: next to the player; elsewhere
// A faster player catches them one after the other, not all in the first bend. Whose turn has not come stays ahead.
constexpr vec2 caught(0.12f, 0.42f);    // shares of the race: the first of them, and the last
constexpr vec2 leadGap(0.3f, 1);        // seconds: when his turn has come, and half a race before
constexpr float oneCaught = 0.55f;      // share of the race: a single rival
constexpr float leadsBy = 0.1f;         // of the player's speed that he drives more than he,
constexpr float leadsFullyFrom = 0.4f;  // with that many seconds of the lead missing
// After a crash they drive on. What it cost is given back while the player drives: soon by the next rival, whom he can
// catch again, and late by the others, so that it costs places.
constexpr float crashed = 0.6f;                      // share of the plan's speed below which he loses time by a mistake
constexpr float driveOn = 0.08f;                     // share of the race's time that they do so, at most
constexpr float nextReturns = 0.8f, returns = 0.1f;  // seconds given back in one
constexpr float forgiven = 0.75f;                    // share of the loss that doesn't decide the race
// His attacks on a faster player, who would not see him otherwise: he draws beside him, and loses in a bend
constexpr vec2 firstAttack(8, 14);                 // seconds after the start
constexpr float attackEvery = 9, attackLasts = 7;  // seconds
constexpr float lastAttack = 0.85f;                // share of the race
constexpr float lastOfOne = 0.88f;                 // of a single rival, who tries wherever he can
constexpr float drawsPast = 1.2f;                  // times the player's speed
constexpr float straight = 36, beside = 3;         // metres that he needs to come up; behind a player who is level
constexpr vec2 attacksWithin(-45, 1);              // metres before the player, in which his slipstream pulls
// A duel: what the player gains or loses in a bend stays his for some seconds, and the other has stronger and weaker
// stretches. Towards the goal both end.
constexpr float answers = 0.25f;                      // share of what he has not noticed yet, in a second
constexpr float stretches = 0.4f;                     // share of the race, a strong one and a weak one
constexpr float stretchTime = 0.7f, stretchWay = 20;  // seconds and metres that each moves him, at most
constexpr float passesBy = 14;                        // metres that he draws ahead of a faster player in a strong one
constexpr vec2 settles(0.7f, 0.88f);                  // shares of the race
// A lead too small to decide who will be ahead, as a share of the race's time: at the start, and at the goal
constexpr float nearAtStart = 0.02f, nearAtGoal = 0.004f;

constexpr float shortCut = 100;                 // metres that no car gains at once by racing
constexpr float looksAhead = 4;                 // metres
constexpr float launches = 12;                  // m/s that he may drive everywhere
constexpr float startsWithin = 100;             // metres
constexpr float makesUp = 9, makesUpNear = 27;  // times the share of the race's time that he is late or early
constexpr float pressedFrom = 0.5f;             // seconds that he is ahead of where he means to be

// Times his own speed
constexpr float least = 0.8f, most = 1.12f;
constexpr float leastFarAhead = 0.5f;  // where the player behind him has nobody left to chase
constexpr vec2 farAhead(60, 130);      // metres: from where on, and from where fully
constexpr float hunts = 1.18f;         // the most of one who is behind: who leads can be passed
constexpr float takesLead = 1.3f;      // the most of one whose turn to be caught has not come
constexpr float waitsFrom = 5;         // seconds after the start; before, he is never slower than his own speed
constexpr float gathersSpeed = 0.3f;   // in a second, behind a bad bend
// In the player's sight
constexpr vec2 inSight(-8, 60);                  // metres before him
constexpr vec2 farther(15, 45);                  // metres before him, between which a slower car stands out less
constexpr float onOpenRoad = 1.03f;              // all that his car has
constexpr float worstBend = 0.82f;               // the least there
constexpr vec2 isCaught(0.95f, 0.74f);           // the same two when his turn has come,
constexpr vec2 farAway(0.85f, 0.74f);            // and far ahead
constexpr float leaves = 1.05f, passes = 1.13f;  // the most: ahead of the player, and beside him
constexpr float openRoad = 0.98f;                // share of what the next bend allows, below which the engine decides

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
  single = entry.single;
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

// A close race is decided long before the goal: the driver ahead stays ahead until the other is clearly faster. A large
// gap is drawn together.
float RacePace::Settle(float gap, bool near) {
  const float done = Clamp01(playersPlace / length);
  const float nearThing = whole * Lerp(nearAtStart, nearAtGoal, done);
  if (std::abs(gap) > nearThing) behindPlayer = gap > 0;
  const float size = behindPlayer == (gap > 0) ? std::abs(gap) : 0;  // 0: a lead that is too small to count yet
  const float leaving = behindPlayer ? 0 : Clamp01((done - drivesOff) / (1 - drivesOff));
  const float kept = near ? Lerp(nearShare, earned, leaving) : share;
  const float wanted = size < ownGap ? Lerp(clearGap, ownGap, size / ownGap) : ownGap + kept * (size - ownGap);
  if (!behindPlayer) return -wanted;
  if (leads) return -Lerp(leadGap.x, leadGap.y, Clamp01(2 * (leadsUntil - done)));
  if (!near) return wanted;
  const float tail = Lerp(tailGap, std::max(tailGap, earned * size), Clamp01((done - letsGo) / (1 - letsGo)));
  return attacks ? 0 : std::min(wanted, tail);
}

float RacePace::Notice(float lead, float passed) {
  if (!boss && !single) return lead;
  const float news = lead - noticed;
  leadGrows += answers * answers / 4 * news * passed;
  noticed += (leadGrows + answers * news) * passed;
  const float done = Clamp01(playersPlace / length);
  const float open = 1 - Clamp01((done - settles.x) / (settles.y - settles.x));
  stretch = open * std::sin(done / stretches * 2 * std::numbers::pi_v<float>);
  return Lerp(lead, noticed, open) + stretchTime * stretch;
}

void RacePace::CountCrash(float speed, bool near, float passed) {
  const float planned = plan.SpeedReached(playersPlace);
  if (now > waitsFrom && speed < crashed * planned) {
    const float loses = passed * (1 - speed / planned);
    lost += loses;
    owed = std::min(owed + loses, driveOn * whole);
  } else {
    owed = std::max(owed - passed * (near ? nextReturns : returns), 0.f);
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

float RacePace::Speed(float seconds, vec3 here, const Player* player) {
  if (plan.Empty()) return INFINITY;
  const float passed = seconds - std::exchange(now, seconds);
  ownPlace = plan.Follow(ownPlace, here);
  if (grid == 0) grid = std::min(ownPlace, 0.f);
  float due = seconds;  // where he means to be now, as seconds of his own race
  float ahead = 0;      // metres before the player
  bool near = false, seen = false;
  attacks = leads = false;
  if (player) {
    const float place = plan.Follow(playersPlace, player->place);
    if (place < playersPlace + shortCut) playersPlace = place;
    if (dragRace) return BesidePlayer(*player, passed);
    near = player->next || boss || single;
    ahead = ownPlace - playersPlace;
    seen = ahead > inSight.x && ahead < inSight.y;
    leads = playersPlace < leadsUntil * length;
    const bool tries = single || (seconds > attacksAt && std::fmod(seconds - attacksAt, attackEvery) < attackLasts);
    attacks = near && behindPlayer && !leads && tries && ahead > attacksWithin.x &&
              playersPlace < (single ? lastOfOne : lastAttack) * length &&
              (ahead > -beside || ComesUp(player->speed * drawsPast));
    CountCrash(player->speed, near, passed);
    const float players = SecondsTo(playersPlace);
    due = seconds + Notice(players + owed - seconds, passed) - Settle(players + forgiven * lost - seconds, near);
  }
  const float late = due - SecondsTo(ownPlace), own = Reached();
  pressed = seconds > waitsFrom && seen && near && (behindPlayer || stretch < 0) && ownPlace > playersPlace &&
            late < -pressedFrom;
  const float away = near ? Clamp01((ahead - farAhead.x) / (farAhead.y - farAhead.x)) : 0;
  const float slowest = seconds < waitsFrom ? 1 : Lerp(least, leastFarAhead, away);
  const float fastest = leads ? takesLead : player && behindPlayer ? hunts : most;
  float wanted = glm::clamp(1 + (near || leads ? makesUpNear : makesUp) * late / whole, slowest, fastest);
  if (seen) {
    const bool open = own < openRoad * plan.SpeedAt(ownPlace + looksAhead);
    const vec2 close = behindPlayer && !leads && ahead > 0 ? isCaught : vec2(onOpenRoad, worstBend);
    const vec2 waits =
        glm::mix(close, farAway, Clamp01((ahead - stretchWay * stretch - farther.x) / (farther.y - farther.x)));
    const float hurries = ahead > 0 ? leaves : passes;
    wanted = glm::clamp(wanted, open ? waits.x : waits.y, leads ? takesLead : hurries);
  }
  slipstream = attacks && ahead < attacksWithin.y + passesBy * std::max(stretch, 0.f);
  effort = std::min(wanted, effort + gathersSpeed * passed);
  const float drives = own / slowness * effort;
  const bool keepsAhead = leads && (ahead > 0 || ComesUp(player->speed * drawsPast));
  if (!slipstream && !keepsAhead) return drives;
  const float faster = slipstream ? drawsPast : 1 + leadsBy * Clamp01(late / leadsFullyFrom);
  return std::max(drives, std::min(player->speed * faster, plan.SpeedAt(ownPlace + looksAhead)));
}
