#include "game/driving/vehicles/kit/CarDrifts.h"

#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"

// Keys can only steer at full lock. At speed the nose therefore turns in gradually, so that a short press leads into
// the next lane and not across the road. It straightens at once.
void CarDrifts::LimitTurnIn() {
  if (isDriftAssisted) return;
  constexpr float fadeFrom = 70, fadeTo = 110;  // km/h
  // Radians per second that it gains in a second: at `fadeFrom`, and at `fadeTo`.
  constexpr float quickTurnIn = 4, slowTurnIn = 0.1f;
  constexpr float growth = 6;           // times the yaw rate: it turns in faster the longer the key is held
  constexpr float hitThreshold = 0.4f;  // radians per second; only a hit changes the yaw rate by more in one step
  vec3 turning = car.rigid->AngularVelocity();
  const float now = turning.y, before = std::exchange(lastYawRate, now);
  if (car.externalController || car.steerInput == 0 || car.speed < fadeFrom) return;
  if (car.isCarAirborne() || std::abs(now - before) > hitThreshold) return;
  const float lowSpeedFraction = 1 - Clamp01((car.speed - fadeFrom) / (fadeTo - fadeFrom));
  const float yawRate = now * before > 0 ? std::abs(before) : 0;
  const float most =
      yawRate + (quickTurnIn * lowSpeedFraction * lowSpeedFraction + slowTurnIn + growth * yawRate) * Time::fixedStep;
  lastYawRate = turning.y = glm::clamp(now, -most, most);
  car.rigid->SetAngularVelocity(turning);
}

// The sideways acceleration that the tyres can hold with the tail out, in m/s².
float CarDrifts::SlidingGrip() const {
  constexpr float perUnit = 8.7f;  // m/s² per unit of the tyres' friction curve
  const WheelCollider& wheel = car.FrontLeftWheelCollider->wheelCollider();
  return perUnit * wheel.forward.extremumValue * wheel.forward.stiffness;
}

// A driver who holds full lock is helped round the bend: the tyres get more grip, and the car slows down, more so if it
// is too fast for a street corner. On the throttle the tail then steps out, see Drift().
void CarDrifts::GripInBends() {
  constexpr float laneChange = 0.25f;  // seconds that a key is held for a lane change
  constexpr float growth = 0.3f;       // seconds from then until the effect is complete
  constexpr float decay = 4;           // times faster than it builds up
  constexpr float minSpeed = 35;       // km/h
  const bool holdsFullLock = car.canControl && !car.externalController && car.handbrakeInput < 0.05f &&
                             car.direction == 1 && car.speed > minSpeed && std::abs(car.steerInput) > 0.99f &&
                             car.steerInput * car.rigid->AngularVelocity().y > 0 && car.FrontLeftWheelCollider;
  if (holdsFullLock)
    fullLockTime = std::min(fullLockTime + Time::fixedStep, laneChange + growth);
  else if (car.steerInput == 0)  // the driver may have released the key only for a moment
    fullLockTime = std::max(fullLockTime - decay * Time::fixedStep, 0.f);
  else
    fullLockTime = 0;
  fullLock = Clamp01((fullLockTime - laneChange) / growth);
  car.corneringGrip = isDriftAssisted ? 1 : 1 + fullLock;
  const bool moves = car.rigid->Velocity() != vec3(0);  // a stationary car has no direction of travel
  if (fullLock > 0 && !isDriftAssisted && moves && !car.isCarAirborne())
    car.rigid->AddForce(-fullLock * CorneringLoss(car.speed / 3.6f) * glm::normalize(car.rigid->Velocity()),
                        ForceMode::Acceleration);
}

// The speed in m/s at which a car gets round a street corner at full lock.
float CarDrifts::CornerSpeed() const {
  constexpr float radius = 14;  // metres
  return std::sqrt(bendGrip * SlidingGrip() * radius);
}

float CarDrifts::CorneringLoss(float pace) const {
  constexpr float least = 3;      // m/s²
  constexpr float most = 7;       // m/s²
  constexpr float growth = 0.4f;  // m/s² per m/s of excess speed
  return glm::clamp(least + growth * (pace - CornerSpeed()), least, most);
}

float CarDrifts::StartPush(float since) {
  constexpr float maxPush = 12;  // m/s²
  return maxPush * Clamp01(1 - since / startPushDuration);
}

float CarDrifts::BendPush(float since, float speed) {
  constexpr float maxPush = 4;                  // m/s²
  constexpr float duration = 3;                 // seconds
  constexpr float fadeOut = 1;                  // seconds at the end in which it fades
  constexpr float fadeFrom = 70, fadeTo = 105;  // km/h between which it fades
  return maxPush * Clamp01((duration - since) / fadeOut) * Clamp01((fadeTo - speed) / (fadeTo - fadeFrom));
}

// Pushes the car forward off the line and out of bends, and hardest after a drift.
void CarDrifts::PushForward() {
  constexpr float bend = 6;                      // m/s² sideways, above which the car is in a bend
  constexpr float kickDuration = 0.8f;           // seconds
  constexpr float fadeFrom = 100, fadeTo = 140;  // km/h between which the kick fades
  const float dt = Time::fixedStep;
  const bool isInBend = std::abs(car.rigid->AngularVelocity().y) * car.speed / 3.6f > bend;
  sinceBend = isInBend ? 0 : sinceBend + dt;
  if (sinceBend > kickDuration) kick = 0;
  if (!car.canControl || !car.isMine.value_or(true) || car.direction != 1 || car.isCarAirborne() || car.gasInput < 0.5f)
    return;
  const bool straight = !isInBend && !isDriftAssisted;
  float push = 0;
  if (car._gasInput() >= 0.5f) {  // not during gear changes
    push = car.pushFactor * std::max(StartPush(sinceStart), straight ? BendPush(sinceBend, car.speed) : 0);
    sinceStart += dt;
  }
  if (straight)
    push += car.pushFactor * kick * (1 - std::min(sinceBend / kickDuration, 1.f)) *
            Clamp01((fadeTo - car.speed) / (fadeTo - fadeFrom));
  if (push > 0 && car.speed < car.maxspeed)
    car.rigid->AddForce(push * car.transform->Forward(), ForceMode::Acceleration);
}

// What holds the tail out: the handbrake, or the throttle at full lock. Without either, a drifting car straightens.
CarDrifts::DriftCause CarDrifts::FindDriftCause() const {
  if (car.canControl && car.direction == 1 && car.handbrakeInput > 0.05f) return DriftCause::Handbrake;
  return car.gasInput > 0.5f && car.brakeInput < 0.05f && fullLock > 0 ? DriftCause::Throttle : DriftCause::None;
}

// How fast a drifting car turns at full lock, in radians per second.
float CarDrifts::DriftYawRate(DriftCause cause, float pace) const {
  return cause == DriftCause::Throttle ? bendGrip * SlidingGrip() / std::min(pace, CornerSpeed())
                                       : SlidingGrip() / pace;
}

bool CarDrifts::BeginsDrift(DriftCause cause) const {
  constexpr float minSpeed = 30;  // km/h
  if (std::abs(car.steerInput) <= 0.2f || car.speed <= minSpeed || car.LocalForwardVelocity() <= 0) return false;
  if (cause == DriftCause::Handbrake) return true;
  // On the throttle the tail only steps out in a tight bend.
  return cause == DriftCause::Throttle &&
         std::abs(car.rigid->AngularVelocity().y) > 0.7f * DriftYawRate(cause, car.speed / 3.6f);
}

// While the car drifts, its motion is set directly: the steering decides how far the tail is out and how tightly the
// car turns.
void CarDrifts::Drift() {
  constexpr float minSpeed = 15;     // km/h; less than it takes to begin a drift
  constexpr float hitThreshold = 1;  // m/s; only a hit changes the velocity by more in one step
  if (!car.FrontLeftWheelCollider) return;
  const DriftCause cause = FindDriftCause();
  const bool begins = !isDriftAssisted && BeginsDrift(cause);
  isDriftAssisted = (isDriftAssisted || begins) && !car.isCarAirborne();
  if (!isDriftAssisted) return;

  const vec3 velocity = Flat(car.rigid->Velocity()), nose = car.transform->Forward();
  const vec3 expected = vec3(std::sin(driftHeading), 0, std::cos(driftHeading)) * driftSpeed;
  if (begins) driftTime = handbrakeTime = 0;
  if (begins || glm::distance(velocity, expected) > hitThreshold) {
    driftHeading = std::atan2(velocity.x, velocity.z);
    driftSpeed = glm::length(velocity);
  }
  const float tailOut = std::remainder(std::atan2(nose.x, nose.z) - driftHeading, glm::two_pi<float>());
  const float straightBelow = handbrakeTime > 0 ? 0.05f : 0.1f, spunFrom = 1.3f;  // radians
  isDriftAssisted = car.canControl && car.speed > minSpeed && std::abs(tailOut) < spunFrom &&
                    (cause != DriftCause::None || std::abs(tailOut) > straightBelow);
  if (!isDriftAssisted) return EndDrift();
  driftTime += Time::fixedStep;
  if (cause == DriftCause::Handbrake) handbrakeTime += Time::fixedStep;
  TurnInDrift(cause, tailOut);
}

// Turns the car and its direction of travel. `tailOut` is the angle between them, in radians.
void CarDrifts::TurnInDrift(DriftCause cause, float tailOut) {
  constexpr float handbrakeAngle = 30, throttleAngle = 18;  // degrees that the tail is out
  constexpr float tailOutTime = 0.3f;                       // seconds until it is out on the throttle
  constexpr float tailOutRate = 6, straightenRate = 10;     // times the missing angle, per second
  // After the handbrake, this fraction of the straightening turns the direction of travel, and the rest the nose.
  constexpr float handbrakeTracking = 0.65f;
  float held = 0;  // how firmly the tail is held out, 0 to 1
  float wanted = handbrakeAngle;
  if (cause == DriftCause::Handbrake) held = Clamp01(2 * car.handbrakeInput);
  if (cause == DriftCause::Throttle) {
    held = 1;
    wanted = throttleAngle * Clamp01(driftTime / tailOutTime);
  }
  const float straighten = (1 - held) * straightenRate * tailOut, tracking = handbrakeTime > 0 ? handbrakeTracking : 1;
  const float bend = DriftYawRate(cause, driftSpeed) * car.steerInput;
  driftHeading += (bend + tracking * straighten) * Time::fixedStep;
  driftSpeed = NextDriftSpeed(cause);
  car.rigid->SetVelocity(
      {std::sin(driftHeading) * driftSpeed, car.rigid->Velocity().y, std::cos(driftHeading) * driftSpeed});
  const float target = glm::radians(wanted) * car.steerInput * held;  // for `tailOut`
  vec3 turning = car.rigid->AngularVelocity();
  turning.y = bend + tailOutRate * held * (target - tailOut) - (1 - tracking) * straighten;
  car.rigid->SetAngularVelocity(turning);
}

// The engine keeps pulling. On the throttle alone, the car settles at the speed at which it gets round a street corner.
float CarDrifts::NextDriftSpeed(DriftCause cause) const {
  constexpr float extraPull = 4;               // m/s² besides the engine, up to the speed for the corner
  constexpr float enginePull = 0.5f;           // fraction of the engine's force that is left in a drift, on any tyres
  constexpr float coasting = 6, braking = 15;  // m/s²
  const float dt = Time::fixedStep, cornerSpeed = CornerSpeed();
  // Acceleration by two driven wheels and by nitro, in m/s².
  const float pull = enginePull * 2 * car.engineTorque * car.TorqueFactor(car.speed) /
                         (car.FrontLeftWheelCollider->wheelCollider().radius * car.rigid->mass) +
                     (car.IsNitroBurning() ? car.nitroPush * car.NoS / 100 : 0);
  float next = driftSpeed;
  if (car.gasInput < 0.5f)
    next -= coasting * dt;
  else if (cause == DriftCause::Throttle)
    next = MoveTowards(next, cornerSpeed, (next < cornerSpeed ? extraPull + pull : CorneringLoss(next)) * dt);
  else if (car.speed < car.maxspeed)
    next += pull * dt;
  return std::max(next - braking * car.brakeInput * dt, 1.f);
}

// A long enough drift earns a kick out of the bend.
void CarDrifts::EndDrift() {
  constexpr float minDriftTime = 0.35f;          // seconds
  constexpr float bendKick = 8, driftKick = 13;  // m/s² earned without the handbrake, and with it
  if (driftTime >= minDriftTime) {
    kick = std::max(kick, handbrakeTime < minDriftTime ? bendKick : driftKick);
    if (CarSounds* sounds = car.Get<CarSounds>(); sounds && car.gasInput > 0.5f) sounds->RaiseEnginePitch();
  }
  car.CloseClutch();
}
