// How fast a rival's car is: rubber banding, launch and nitro.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// The rival's own pace
constexpr float planTopSpeed = 45;        // m/s
constexpr float dragTopSpeed = 65;        // m/s
constexpr float dragAcceleration = 4.6f;  // m/s²; drag cars have long gears
constexpr float evenMatch = 1.5f;         // speed multiplier of a rival that is about as fast as a good player
// Turns the speed multiplier into strength: 10 % more speed makes a rival 4 % stronger.
constexpr float strengthExponent = 0.4f;
constexpr float minPointGap = 3;  // metres between two points of the course line, at least

constexpr float fadeFrom = 0.8f;     // fraction of the race from which catch-up help fades
constexpr float fadeWithin = 0.16f;  // fraction of the race over which it fades
constexpr float maxFade = 0.85f;     // fraction of the help that is gone in the end

}  // namespace

// Adjusts the speed of a rival that is ahead of the player. Speeds are km/h, distances metres. Whether a race is won
// depends on the numbers in RacePace, hardly on these.
void VKX_AIRacingEnhancements::HoldBack() {
  targetSpeedMult = targetTorqueMult = 1;
  if (inGracePeriod || !enableRubberBanding) return;
  currentCatchUpState = CatchUpState::None;
  const float ownTopSpeed = std::max(originalMaxSpeed * baseSpeedMultiplier * upgradeDifficultySpeedScale, 1.f);
  if (playerUpgradeDeficit > 0)
    MatchWeakCar(ownTopSpeed);
  else
    LetPlayerCatchUp(ownTopSpeed);
}

// Drives about as fast as the player's car can. The farther ahead the rival is, the slower.
void VKX_AIRacingEnhancements::MatchWeakCar(float ownTopSpeed) {
  constexpr float from = 35;   // metres ahead of the player; no closer rival is adjusted
  constexpr float range = 45;  // metres from there to the point where it is slowest
  // Multiples of the top speed of the player's car
  constexpr float paceCloseBy = 1.06f;  // the rival's speed at `from`
  constexpr float slowdown = 0.05f;     // how much slower it gets from there
  const VKX_CarControllerV3* player = playerCarController.Get();
  if (distanceToPlayer <= from || !player || originalMaxSpeed <= 1) return;
  const float farAhead = Clamp01((distanceToPlayer - from) / range);
  const float wanted = player->maxspeed * (paceCloseBy - slowdown * farAhead);
  targetSpeedMult = glm::clamp(wanted / ownTopSpeed, 0.75f, 1.15f);
  targetTorqueMult = 1 + (targetSpeedMult - 1) * 0.5f;
}

// Slows down when far ahead, so that a player with a good car can close the gap.
void VKX_AIRacingEnhancements::LetPlayerCatchUp(float ownTopSpeed) {
  // Fractions of the race: the slowdown is complete until the first one, and fades out over the second. Otherwise even
  // the slowest player would win with a fast car.
  constexpr float slowUntil = 0.45f, releaseOver = 0.25f;
  const float from = std::max(slowdownStartDistance, nearestSlowdown);
  const float to = std::max(from + shortestSlowdown, slowdownMaxDistance);
  const float release = Clamp01((FractionDone() - slowUntil) / releaseOver);
  const float slowdown = (1 - release) * Clamp01((distanceToPlayer - from) / (to - from));

  // The player's pace is their current speed or most of what their car could do, whichever is higher.
  constexpr float overCurrentSpeed = 1.02f, ofTopSpeed = 0.88f, minPace = 150, paceWithoutPlayer = 160;
  const VKX_CarControllerV3* player = playerCarController.Get();
  const float pace = player ? std::max({minPace, player->speed * overCurrentSpeed, player->maxspeed * ofTopSpeed})
                            : std::max(originalMaxSpeed, paceWithoutPlayer);

  // The rival drives at this fraction of that pace, and a little slower if the player's car is far superior.
  constexpr float paceFraction = 0.93f, extraSlowdown = 0.07f, minSpeed = 145;
  constexpr float superiorSurplus = 10;  // levels above the requirement at which a car counts as far superior
  const float superior = Clamp01(float(playerUpgradeSurplus) / superiorSurplus);
  const float wanted = std::max(pace * (paceFraction - extraSlowdown * superior), minSpeed);
  targetSpeedMult = 1 + slowdown * (glm::clamp(wanted / ownTopSpeed, 0.68f, 1.f) - 1);
  targetTorqueMult = glm::clamp(1 + (targetSpeedMult - 1) * 0.35f, 0.88f, 1.f);
}

// Moves by one level per frame: up as soon as the rival is far enough behind, down only when it is well within that
// distance.
void VKX_AIRacingEnhancements::StepCatchUpState() {
  if (!enableCatchUp) {
    currentCatchUpState = CatchUpState::None;
    return;
  }
  const float from[] = {0, catchUpLightDistance, catchUpModerateDistance, catchUpAggressiveDistance,
                        catchUpEmergencyDistance};
  static_assert(std::size(from) == CountUpTo<CatchUpState::Emergency>());
  const int level = int(currentCatchUpState);
  if (level > 0 && distanceToPlayer < EXIT_HYSTERESIS * from[level])
    currentCatchUpState = CatchUpState(level - 1);
  else if (currentCatchUpState != CatchUpState::Emergency && distanceToPlayer >= from[level + 1])
    currentCatchUpState = CatchUpState(level + 1);
}

void VKX_AIRacingEnhancements::CatchUp() {
  const float intensities[] = {0, Clamp01(catchUpLightIntensity), Clamp01(catchUpModerateIntensity),
                               Clamp01(catchUpAggressiveIntensity), 1};
  static_assert(std::size(intensities) == CountUpTo<CatchUpState::Emergency>());
  float help = intensities[int(currentCatchUpState)];
  // Rivals get less help towards the finish, so that a player who has stayed ahead this far isn't robbed of the win.
  if (playerUpgradeDeficit == 0 && !isDragRace && help > 0)
    help *= 1 - maxFade * Clamp01((FractionDone() - fadeFrom) / fadeWithin);
  targetSpeedMult = 1 + (maxCatchUpSpeedMult - 1) * help;
  targetTorqueMult = 1 + (maxCatchUpTorqueMult - 1) * help;
}

float VKX_AIRacingEnhancements::FractionDone() {
  const VKX_AIWaypointsContainer* course = Course();
  const int count = course ? int(course->waypoints.size()) : 0;
  if (count < 2) return 0;
  return Clamp01(std::max(OwnProgress(), PlayerProgress()) / float(count * Laps()));
}

int VKX_AIRacingEnhancements::Laps() const {
  const GameplayManager* game = GameplayManager::IfAvailable();
  const RacingTrack* track = game && game->racingMode ? game->racingMode->currentTrack.Get() : nullptr;
  return track && track->requiredLaps >= 2 ? track->requiredLaps : 1;
}

void VKX_AIRacingEnhancements::ApplyMultipliers() {
  if (!hasStoredOriginalStats) return;
  const float follow = Clamp01(Time::delta * transitionSpeed);
  currentSpeedMult = Lerp(currentSpeedMult, targetSpeedMult, follow);
  currentTorqueMult = Lerp(currentTorqueMult, targetTorqueMult, follow);

  float launch = 1;  // from 0, the start handicap, to 1, full power
  if (timeSinceRaceStart < raceStartEqualAccel && raceStartEqualAccel > 0.1f) {
    const float fraction = timeSinceRaceStart / raceStartEqualAccel;
    launch = Clamp01(playerUpgradeDeficit == 0 ? fraction * fraction : fraction);
  }
  const float speed = currentSlipstreamBonus * currentSpeedMult *
                      Lerp(raceStartHandicap, baseSpeedMultiplier * upgradeDifficultySpeedScale, launch);
  const float torque =
      currentTorqueMult * Lerp(raceStartHandicap, baseAccelMultiplier * upgradeDifficultyAccelScale, launch);
  carController->maxspeed = originalMaxSpeed * glm::clamp(speed, 0.45f, 8.5f);
  carController->engineTorque = originalEngineTorque * glm::clamp(torque, 0.45f, 6.5f);
  carController->steerAngle = glm::clamp(originalSteerAngle * std::max(handlingMultiplier, 1.f), 28.f, 46.f);
  // The car computes its steering angle from this one.
  carController->orgSteerAngle = carController->steerAngle;
}

// Plans the course and how fast to drive it. On a sprint it leads from the rival's grid slot past the finish line.
void VKX_AIRacingEnhancements::PlanRace() {
  pace = {};
  const VKX_AIWaypointsContainer* course = Course();
  if (!course || course->waypoints.empty()) return;
  std::vector<vec3> line;
  const auto add = [&](vec3 point) {
    if (line.empty() || glm::distance(point, line.back()) > minPointGap) line.push_back(point);
  };
  if (!isCircuitLoop) add(transform->WorldPosition());
  for (const auto& waypoint : course->waypoints) add(waypoint->transform->WorldPosition());
  float pastFinish = 0;  // metres by which the line continues behind the finish
  if (!isCircuitLoop && finishGoalTransform) {
    pastFinish = 40;
    add(finishGoalTransform->WorldPosition());
    add(finishGoalTransform->ToWorld({0, 0, pastFinish}));
  }
  const Spline way(line, isCircuitLoop);
  const CoursePlan plan = isDragRace ? CoursePlan(way, false, dragTopSpeed, dragAcceleration)
                                     : CoursePlan(way, isCircuitLoop, planTopSpeed);
  pace.Begin(plan,
             {.metres = way.Length() * float(Laps()) - pastFinish,
              .strength = std::pow(baseSpeedMultiplier * upgradeDifficultySpeedScale / evenMatch, strengthExponent),
              .drag = isDragRace,
              .boss = isBoss,
              .withBoss = withBoss});
}

// Rubber banding changes what the car can do; RacePace decides how much of it the rival uses.
void VKX_AIRacingEnhancements::KeepPace() {
  if (!aiController) return;
  std::optional<RacePace::Player> player;
  if (playerTransform && playerCarController && enableRubberBanding)
    player = {playerTransform->WorldPosition(), playerCarController->speed / 3.6f,
              std::abs(currentRacePosition - playerRacePosition) <= 1};
  aiController->pace = pace.Speed(timeSinceRaceStart, transform->WorldPosition(), player ? &*player : nullptr);
  aiController->pressed = pace.Pressed();
  RigidBody* body = carController->rigid.Get();
  if (!pace.Pulled() || !body || aiController->gasInput < 0.9f || aiController->brakeInput > 0) return;
  constexpr float pull = 6;   // m/s²
  constexpr float range = 3;  // missing m/s from which the force is applied in full
  const float missing = aiController->pace - carController->speed / 3.6f;
  body->AddForce(transform->Forward() * (pull * Clamp01(missing / range) * Time::delta), ForceMode::VelocityChange);
}

void VKX_AIRacingEnhancements::PushInEmergency() {
  RigidBody* body = carController->rigid.Get();
  if (timeSinceRaceStart < catchUpActivationDelay + 3 || !body) return;
  forceTimer += Time::delta;
  if (forceTimer < FORCE_INTERVAL) return;
  forceTimer = 0;
  const float speed = glm::length(body->Velocity());  // m/s
  const float targetSpeed = playerCarController ? playerCarController->speed / 3.6f : 50;
  if (speed <= 3 || speed >= 1.1f * targetSpeed) return;
  body->AddForce(transform->Forward() * (emergencyForce * Clamp01((targetSpeed - speed) / 20)),
                 ForceMode::Acceleration);
}

// Nitro stays on until a later decision turns it off.
void VKX_AIRacingEnhancements::BoostSmartly() {
  if (!aiController || Time::now - lastBoostTime < double(boostCooldown) || !Random::Chance(boostChance)) return;
  const bool isOvertaking = distanceToPlayer > 5 && distanceToPlayer < overtakeDistanceThreshold && !isAheadOfPlayer;
  const char* reason = isOvertaking ? "Overtake" : nullptr;
  if (OnStraight()) reason = "Straight";
  carController->useNOS = reason != nullptr;
  if (!reason) return;
  lastBoostTime = Time::now;
  lastBoostReason = reason;
  carController->useBoost = true;
  carController->UseNOS(/*oneTimeCharge*/ false);
}

bool VKX_AIRacingEnhancements::OnStraight() {
  const VKX_AIWaypointsContainer* course = Course();
  const int count = course ? int(course->waypoints.size()) : 0;
  if (count <= 2) return false;
  const auto wayTo = [&](int ahead) {
    const auto& waypoint = course->waypoints[(aiController->currentWaypoint + ahead) % count];
    const vec3 way = waypoint->transform->WorldPosition() - transform->WorldPosition();
    return glm::length(way) < 1e-5f ? vec3(0) : glm::normalize(way);
  };
  const vec3 near = wayTo(1), far = wayTo(3);
  if (near == vec3(0) || far == vec3(0)) return straightLineAngleThreshold > 0;  // right on a waypoint: no angle
  return glm::degrees(std::acos(glm::clamp(glm::dot(near, far), -1.f, 1.f))) < straightLineAngleThreshold;
}

// Sets the ranges of the driver's sensors. This has no effect so far, see VKX_AICarController.h.
void VKX_AIRacingEnhancements::LengthenRays() {
  if (!aiController) return;
  const float longer = std::min(enhancedRayLengthMultiplier, 1.15f);
  const auto rays = [&](int base) { return int(std::nearbyint(longer * float(base))); };  // rounds halves to even
  aiController->tightRayLength = std::clamp(rays(baseTightRayLength), 12, 22);            // metres
  aiController->wideRayLength = std::clamp(rays(baseWideRayLength), 10, 18);
}
