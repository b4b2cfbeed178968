#include "game/driving/missions/rivals/RacePace.h"

namespace {

constexpr float paceAtStrength1 = 0.917f;  // a rival of strength 1 drives at this fraction of the plan's speed

// Form on the day, as a fraction of the race time. Negative values are faster than a good player.
constexpr float goodDayShare = 0.3f;  // fraction of all days
constexpr float bestDay = -0.015f, goodDay = -0.008f, usualDay = 0.008f, worstDay = 0.026f;
constexpr float formSpread = 0.016f;  // random part of a rival's form, at most
constexpr float formSettled = 0.7f;   // fraction of the race by which that part has evened out

float dayForm = usualDay;

// The rival next to the player duels with the player: it has strong and weak phases, so the two keep overtaking each
// other. Towards the finish the faster of the two takes a narrow lead, and keeps it until the other is clearly faster.
constexpr vec2 duelPeriods(13, 19);                     // seconds from one strong phase to the next
constexpr float strongPhase = 0.5f, weakPhase = -0.2f;  // seconds ahead of the player
constexpr vec2 duelSettles(0.65f, 0.85f);               // fractions of the race between which the duel is settled
constexpr float winningMargin = 0.35f;                  // seconds, at least
constexpr float duelLeadShare = 0.15f;                  // fraction of the player's lead that counts in a duel
constexpr float leadShare = 0.8f;                       // and fraction that counts for the other rivals
// Fractions of the race time. A smaller lead doesn't change who is expected to finish first.
constexpr float closeAtStart = 0.02f, closeAtFinish = 0.004f;

constexpr float gapBehindDuel = 1;  // seconds that the others in a boss race stay behind the player, at least

// A player who starts late gets the first seconds back in the duel, but only a small part of the rest.
constexpr float toleratedDelay = 2.5f;  // seconds that don't count as a delay
constexpr float movingSpeed = 5;        // m/s
constexpr float delayShare = 0.7f;      // fraction of the delay that stays a lead of the duelling rival

// Rivals drive on when the player crashes, and give the lost time back once the player is up to speed again: quickly if
// they are next to the player, who can catch up again, and slowly otherwise, so that a crash costs places. In a boss
// race all of them give it back quickly.
constexpr float crashSpeed = 0.6f;   // below this fraction of the planned speed the player is losing time
constexpr float maxCatchUp = 0.08f;  // fraction of the race time for which rivals drive on, at most
constexpr float duelCatchUp = 0.8f, catchUp = 0.1f;  // seconds given back per second
constexpr float forgivenLoss = 0.75f;                // fraction of the loss that doesn't affect who wins

constexpr float longestStep = 100;    // metres per frame; a larger jump is a short cut and isn't counted
constexpr float lookAhead = 4;        // metres
constexpr float minimumSpeed = 12;    // m/s that a car can reach anywhere
constexpr float gridZone = 100;       // metres after the start line in which the position on the grid still matters
constexpr float correction = 27;      // extra effort per fraction of the race time that the rival is late
constexpr float pressureFrom = 0.5f;  // seconds ahead of its target from which a rival makes mistakes
constexpr float effortGain = 0.3f;    // largest gain in effort per second

// Effort: multiples of the rival's own pace. The farther ahead of the player a rival is, the less its slowing down
// shows.
constexpr float maxEffort = 1.12f, minEffortBehind = 0.8f;
constexpr float firstSlowdown = 5;  // seconds; no rival slows down earlier
constexpr float outOfView = -8;     // metres ahead of the player; negative is behind, where the camera doesn't look
constexpr float closeBy = 15, farAhead = 130;  // metres ahead of the player
constexpr float minEffortFarAhead = 0.5f;
constexpr float bendEffort = 0.79f;  // minimum in bends, as a fraction of that on open road
// The road counts as open if the car can't reach this fraction of the speed that the next bend allows.
constexpr float openRoadShare = 0.98f;
constexpr float overtakeBoost = 0.1f;  // extra speed for overtaking, as a fraction of the player's
constexpr float fullBoostAt = 0.4f;    // seconds late at which it is used in full

// In a drag race the rival's car is nearly as fast as the player's, and the two stay level until the last part.
constexpr float playerCarWeight = 0.6f;  // weight of the player's car; the rest is the rival's own strength
constexpr float adaptation = 0.7f;       // how quickly the rival adapts to the player's car, per second
constexpr float dragPace = 0.93f;        // fraction of the speed that follows from both cars
constexpr float levelDistance = 40;      // metres behind the player that would double the rival's speed
// Fractions of its speed by which the rival slows down or speeds up to stay level, at most.
constexpr vec2 levelLimits(-0.03f, 0.05f);
constexpr float dragSettles = 0.7f;  // fraction of the race after which the faster car wins

}  // namespace

void RacePace::NewDay() {
  // The golden ratio spreads the days evenly between 0 and 1, however many there are.
  constexpr float nextDay = 0.618034f;
  static float day = Random::Value();
  day = std::fmod(day + nextDay, 1.f);
  if (day < goodDayShare)
    dayForm = Lerp(bestDay, goodDay, day / goodDayShare);
  else
    dayForm = Lerp(usualDay, worstDay, (day - goodDayShare) / (1 - goodDayShare));
}

void RacePace::Begin(CoursePlan course, const Entry& entry) {
  *this = {};
  plan = std::move(course);
  dragRace = entry.drag;
  boss = entry.boss;
  withBoss = entry.withBoss;
  length = std::max(entry.metres, 1.f);
  slowness = 1 / (paceAtStrength1 * entry.strength);
  targetTime = plan.SecondsTo(length) * slowness;
  earlyForm = targetTime * Random::Range(-formSpread, formSpread);
  finalForm = targetTime * dayForm;
  behindPlayer = dayForm > 0;
  duelPeriod = Random::Range(duelPeriods.x, duelPeriods.y);
  playerCarPace = 1 / slowness;
}

float RacePace::SecondsTo(float metres) const {
  const float done = Clamp01(metres / length);
  return plan.SecondsTo(metres) * slowness + finalForm * done +
         earlyForm * std::sin(std::min(done / formSettled, 1.f) * std::numbers::pi_v<float>);
}

float RacePace::TargetGap(float lead, bool adjacent) {
  const float done = Clamp01(playerDistance / length);
  if (std::abs(lead) > targetTime * Lerp(closeAtStart, closeAtFinish, done)) behindPlayer = lead > 0;
  if (withBoss) return std::max(leadShare * lead, gapBehindDuel);
  if (!adjacent) return leadShare * lead;
  const float strong = 0.5f + 0.5f * std::sin(now / duelPeriod * 2 * std::numbers::pi_v<float>);
  const float finalGap =
      behindPlayer ? std::max(duelLeadShare * lead, winningMargin) : std::min(duelLeadShare * lead, -winningMargin);
  const float duelGap = -Lerp(weakPhase, strongPhase, strong) - delayShare * startDelay;
  return Lerp(duelGap, finalGap, Clamp01((done - duelSettles.x) / (duelSettles.y - duelSettles.x)));
}

void RacePace::TrackDelays(float speed, bool adjacent, float elapsed) {
  onGrid = onGrid && speed < movingSpeed;
  if (onGrid) {
    startDelay = std::max(now - toleratedDelay, 0.f);
    return;
  }
  const float planned = plan.SpeedReached(playerDistance);
  if (now > firstSlowdown && speed < crashSpeed * planned) {
    const float loss = elapsed * (1 - speed / planned);
    crashLoss += loss;
    catchUpLeft = std::min(catchUpLeft + loss, maxCatchUp * targetTime);
  } else {
    catchUpLeft = std::max(catchUpLeft - elapsed * (adjacent ? duelCatchUp : catchUp), 0.f);
  }
}

// On a circuit the grid is behind the start line, where the plan begins. Close to the line, the distance from the
// rival's grid slot decides how fast its car can be.
float RacePace::ReachableSpeed() const {
  const float position = ownDistance + lookAhead, reached = plan.SpeedReached(position);
  if (ownDistance > gridZone) return std::max(reached, minimumSpeed);
  return std::max({reached, std::min(plan.SpeedAt(position), plan.SpeedReached(position - grid)), minimumSpeed});
}

float RacePace::DragRaceSpeed(const Player& player, float elapsed) {
  if (player.speed > minimumSpeed) {
    const float planned = std::max(plan.SpeedReached(playerDistance), minimumSpeed);
    playerCarPace = Lerp(playerCarPace, player.speed / planned, Clamp01(adaptation * elapsed));
  }
  const float car = std::pow(playerCarPace, playerCarWeight) * std::pow(1 / slowness, 1 - playerCarWeight);
  const float levelling =
      ownDistance > dragSettles * length
          ? 0
          : glm::clamp((playerDistance - ownDistance) / levelDistance, levelLimits.x, levelLimits.y);
  return ReachableSpeed() * car * (dragPace - finalForm / targetTime + levelling);
}

// Close ahead of the player, a rival only slows down in bends.
float RacePace::MinimumEffort(bool openRoad) const {
  if (now < firstSlowdown) return 1;
  const float ahead = ownDistance - playerDistance;
  if (ahead < outOfView) return minEffortBehind;
  const float far = Clamp01((ahead - closeBy) / (farAhead - closeBy));
  return Lerp(1, minEffortFarAhead, far) * (openRoad ? 1 : bendEffort);
}

float RacePace::OwnSpeed(float late, float elapsed) {
  const float reachable = ReachableSpeed();
  const bool openRoad = reachable < openRoadShare * plan.SpeedAt(ownDistance + lookAhead);
  const float wanted = glm::clamp(1 + correction * late / targetTime, MinimumEffort(openRoad), maxEffort);
  effort = std::min(wanted, effort + effortGain * elapsed);
  return reachable / slowness * effort;
}

float RacePace::Speed(float raceTime, vec3 here, const Player* player) {
  if (plan.Empty()) return INFINITY;
  const float elapsed = raceTime - now;
  now = raceTime;
  ownDistance = plan.Follow(ownDistance, here);
  if (grid == 0) grid = std::min(ownDistance, 0.f);
  pressed = pulled = false;
  if (!player) return OwnSpeed(now - SecondsTo(ownDistance), elapsed);
  const float position = plan.Follow(playerDistance, player->position);
  if (position < playerDistance + longestStep) playerDistance = position;
  if (dragRace) return DragRaceSpeed(*player, elapsed);

  const bool adjacent = player->adjacent || boss || withBoss;
  TrackDelays(player->speed, adjacent, elapsed);
  const float playerTime = SecondsTo(playerDistance);
  const float gap = TargetGap(playerTime + forgivenLoss * crashLoss - now, adjacent);
  const float late = playerTime + catchUpLeft - gap - SecondsTo(ownDistance);
  pressed = adjacent && behindPlayer && ownDistance > playerDistance && late < -pressureFrom;
  pulled = adjacent && late > 0;
  const float ownSpeed = OwnSpeed(late, elapsed);
  if (!pulled) return ownSpeed;
  const float overtakingSpeed = player->speed * (1 + overtakeBoost * Clamp01(late / fullBoostAt));
  return std::max(ownSpeed, std::min(overtakingSpeed, plan.SpeedAt(ownDistance + lookAhead)));
}
