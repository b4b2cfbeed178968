// Driving aids: anti-roll bars, help with steering and traction, drifts, extra pushes and landings.
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"

float VKX_CarControllerV3::LocalForwardVelocity() const { return glm::dot(rigid->Velocity(), transform->Forward()); }

void VKX_CarControllerV3::AntiRollBars() {
  const auto addBar = [](const Ref<VKX_WheelCollider>& a, const Ref<VKX_WheelCollider>& b, float strength) {
    if (a && b) WheelCollider::SetAntiRoll(a->wheelCollider(), b->wheelCollider(), strength);
  };
  // Each wheel can only hold one bar, so the bars go round the car.
  addBar(FrontLeftWheelCollider, FrontRightWheelCollider, antiRollFrontHorizontal);
  addBar(FrontRightWheelCollider, RearRightWheelCollider, antiRollVertical);
  addBar(RearRightWheelCollider, RearLeftWheelCollider, antiRollRearHorizontal);
  addBar(RearLeftWheelCollider, FrontLeftWheelCollider, antiRollVertical);
}

void VKX_CarControllerV3::DetectRearSlide() {
  constexpr float driftSlip = 0.25f;
  constexpr float minDriftSpeed = 10;  // km/h
  const float slip = RearRightWheelCollider ? RearRightWheelCollider->GroundHit().sidewaysSlip : 0;
  driftingNow = std::abs(slip) > driftSlip;
  driftAngle = speed > minDriftSpeed ? slip * 0.75f : 0;
}

// Turns the nose a little towards the steered wheels, and the direction of travel towards the nose.
void VKX_CarControllerV3::SteerHelper() {
  for (const auto& wheel : allWheelColliders)
    if (wheel && wheel->GroundHit().normal == vec3(0)) return;
  const float ahead = LocalForwardVelocity(), turning = rigid->AngularVelocity().y;

  // The steering angle that matches the current yaw rate: one degree per three degrees a second.
  constexpr float maxSteering = 45;  // degrees
  constexpr float tracking = 20;     // times the missing angle, per second
  velocityAngle = glm::degrees(turning * glm::clamp(ahead, -1.f, 1.f));
  matchingWheelAngle = Lerp(matchingWheelAngle, glm::clamp(velocityAngle / 3, -maxSteering, maxSteering),
                            Clamp01(tracking * Time::delta));

  // The nose follows the wheels: from 10 m/s on by 1/60 rad/s per missing degree and fixed step, times the strength.
  wheelAngle = FrontLeftWheelCollider ? FrontLeftWheelCollider->wheelCollider().steerAngle : 0;
  const float missing = DeltaAngle(matchingWheelAngle, wheelAngle);
  rigid->AddRelativeTorque(vec3(0, missing * glm::clamp(ahead, -10.f, 10.f) / 600 * steerHelperAngularVelStrength, 0),
                           ForceMode::VelocityChange);

  // The direction of travel follows the nose by half the angle that it has turned, times the strength.
  constexpr float maxStep = 10;  // degrees; a car that has turned further was just moved elsewhere
  const float yaw = transform->Angles().y, turned = DeltaAngle(oldRotation, yaw);
  if (std::abs(turned) < maxStep) {
    const quat follow = glm::angleAxis(glm::radians(turned * steerHelperLinearVelStrength * 0.5f), vec3(0, 1, 0));
    rigid->SetVelocity(follow * rigid->Velocity());
  }
  oldRotation = yaw;
}

// Keys can only steer at full lock. At speed the nose therefore turns in gradually, so that a short press leads into
// the next lane and not across the road. It straightens at once.
void VKX_CarControllerV3::LimitTurnIn() {
  constexpr float fadeFrom = 70, fadeTo = 110;  // km/h
  // Radians per second that it gains in a second: at `fadeFrom`, and at `fadeTo`.
  constexpr float quickTurnIn = 4, slowTurnIn = 0.1f;
  constexpr float growth = 6;           // times the yaw rate: it turns in faster the longer the key is held
  constexpr float hitThreshold = 0.4f;  // radians per second; only a hit changes the yaw rate by more in one step
  vec3 turning = rigid->AngularVelocity();
  const float now = turning.y, before = std::exchange(lastYawRate, now);
  if (externalController || steerInput == 0 || speed < fadeFrom) return;
  if (_isCarAirborne || std::abs(now - before) > hitThreshold) return;
  const float lowSpeedFraction = 1 - Clamp01((speed - fadeFrom) / (fadeTo - fadeFrom));
  const float yawRate = now * before > 0 ? std::abs(before) : 0;
  const float most =
      yawRate + (quickTurnIn * lowSpeedFraction * lowSpeedFraction + slowTurnIn + growth * yawRate) * Time::fixedStep;
  lastYawRate = turning.y = glm::clamp(now, -most, most);
  rigid->SetAngularVelocity(turning);
}

// The sideways acceleration that the tyres can hold with the tail out, in m/s².
float VKX_CarControllerV3::SlidingGrip() const {
  constexpr float perUnit = 8.7f;  // m/s² per unit of the tyres' friction curve
  const WheelCollider& wheel = FrontLeftWheelCollider->wheelCollider();
  return perUnit * wheel.forward.extremumValue * wheel.forward.stiffness;
}

// A driver who holds full lock is helped round the bend: the tyres get more grip, and the car slows down, more so if it
// is too fast for a street corner. On the throttle the tail then steps out, see Drift().
void VKX_CarControllerV3::GripInBends() {
  constexpr float laneChange = 0.25f;  // seconds that a key is held for a lane change
  constexpr float growth = 0.3f;       // seconds from then until the effect is complete
  constexpr float decay = 4;           // times faster than it builds up
  constexpr float minSpeed = 35;       // km/h
  const bool holdsFullLock = canControl && !externalController && handbrakeInput < 0.05f && direction == 1 &&
                             speed > minSpeed && std::abs(steerInput) > 0.99f &&
                             steerInput * rigid->AngularVelocity().y > 0 && FrontLeftWheelCollider;
  if (holdsFullLock)
    fullLockTime = std::min(fullLockTime + Time::fixedStep, laneChange + growth);
  else if (steerInput == 0)  // the driver may have released the key only for a moment
    fullLockTime = std::max(fullLockTime - decay * Time::fixedStep, 0.f);
  else
    fullLockTime = 0;
  fullLock = Clamp01((fullLockTime - laneChange) / growth);
  corneringGrip = isDriftAssisted ? 1 : 1 + fullLock;
  const bool moves = rigid->Velocity() != vec3(0);  // a stationary car has no direction of travel
  if (fullLock > 0 && !isDriftAssisted && moves && !_isCarAirborne)
    rigid->AddForce(-fullLock * CorneringLoss(speed / 3.6f) * glm::normalize(rigid->Velocity()),
                    ForceMode::Acceleration);
}

// The speed in m/s at which a car gets round a street corner at full lock.
float VKX_CarControllerV3::CornerSpeed() const {
  constexpr float radius = 14;  // metres
  return std::sqrt(bendGrip * SlidingGrip() * radius);
}

float VKX_CarControllerV3::CorneringLoss(float pace) const {
  constexpr float least = 3;      // m/s²
  constexpr float most = 7;       // m/s²
  constexpr float growth = 0.4f;  // m/s² per m/s of excess speed
  return glm::clamp(least + growth * (pace - CornerSpeed()), least, most);
}

float VKX_CarControllerV3::StartPush(float since) {
  constexpr float maxPush = 12;  // m/s²
  return maxPush * Clamp01(1 - since / startPushDuration);
}

float VKX_CarControllerV3::BendPush(float since, float speed) {
  constexpr float maxPush = 4;                  // m/s²
  constexpr float duration = 3;                 // seconds
  constexpr float fadeOut = 1;                  // seconds at the end in which it fades
  constexpr float fadeFrom = 70, fadeTo = 105;  // km/h between which it fades
  return maxPush * Clamp01((duration - since) / fadeOut) * Clamp01((fadeTo - speed) / (fadeTo - fadeFrom));
}

// Pushes the car forward off the line and out of bends, and hardest after a drift.
void VKX_CarControllerV3::PushForward() {
  constexpr float bend = 6;                      // m/s² sideways, above which the car is in a bend
  constexpr float kickDuration = 0.8f;           // seconds
  constexpr float fadeFrom = 100, fadeTo = 140;  // km/h between which the kick fades
  const float dt = Time::fixedStep;
  const bool isInBend = std::abs(rigid->AngularVelocity().y) * speed / 3.6f > bend;
  sinceBend = isInBend ? 0 : sinceBend + dt;
  if (sinceBend > kickDuration) kick = 0;
  if (!canControl || !isMine.value_or(true) || direction != 1 || _isCarAirborne || gasInput < 0.5f) return;
  const bool straight = !isInBend && !isDriftAssisted;
  float push = 0;
  if (_gasInput() >= 0.5f) {  // not during gear changes
    push = pushFactor * std::max(StartPush(sinceStart), straight ? BendPush(sinceBend, speed) : 0);
    sinceStart += dt;
  }
  if (straight)
    push += pushFactor * kick * (1 - std::min(sinceBend / kickDuration, 1.f)) *
            Clamp01((fadeTo - speed) / (fadeTo - fadeFrom));
  if (push > 0 && speed < maxspeed) rigid->AddForce(push * transform->Forward(), ForceMode::Acceleration);
}

// What holds the tail out: the handbrake, or the throttle at full lock. Without either, a drifting car straightens.
VKX_CarControllerV3::DriftCause VKX_CarControllerV3::FindDriftCause() const {
  if (canControl && direction == 1 && handbrakeInput > 0.05f) return DriftCause::Handbrake;
  return gasInput > 0.5f && brakeInput < 0.05f && fullLock > 0 ? DriftCause::Throttle : DriftCause::None;
}

// How fast a drifting car turns at full lock, in radians per second. `pace` is in m/s.
float VKX_CarControllerV3::DriftYawRate(DriftCause cause, float pace) const {
  return cause == DriftCause::Throttle ? bendGrip * SlidingGrip() / std::min(pace, CornerSpeed())
                                       : SlidingGrip() / pace;
}

bool VKX_CarControllerV3::BeginsDrift(DriftCause cause) const {
  constexpr float minSpeed = 30;  // km/h
  if (std::abs(steerInput) <= 0.2f || speed <= minSpeed || LocalForwardVelocity() <= 0) return false;
  if (cause == DriftCause::Handbrake) return true;
  // On the throttle the tail only steps out in a tight bend.
  return cause == DriftCause::Throttle &&
         std::abs(rigid->AngularVelocity().y) > 0.7f * DriftYawRate(cause, speed / 3.6f);
}

// While the car drifts, its motion is set directly: the steering decides how far the tail is out and how tightly the
// car turns.
void VKX_CarControllerV3::Drift() {
  constexpr float minSpeed = 15;     // km/h; less than it takes to begin a drift
  constexpr float hitThreshold = 1;  // m/s; only a hit changes the velocity by more in one step
  if (!FrontLeftWheelCollider) return;
  const DriftCause cause = FindDriftCause();
  const bool begins = !isDriftAssisted && BeginsDrift(cause);
  isDriftAssisted = (isDriftAssisted || begins) && !_isCarAirborne;
  if (!isDriftAssisted) return;

  const vec3 velocity = Flat(rigid->Velocity()), nose = transform->Forward();
  const vec3 expected = vec3(std::sin(driftHeading), 0, std::cos(driftHeading)) * driftSpeed;
  if (begins) driftTime = handbrakeTime = 0;
  if (begins || glm::distance(velocity, expected) > hitThreshold) {
    driftHeading = std::atan2(velocity.x, velocity.z);
    driftSpeed = glm::length(velocity);
  }
  const float tailOut = std::remainder(std::atan2(nose.x, nose.z) - driftHeading, glm::two_pi<float>());
  const float straightBelow = handbrakeTime > 0 ? 0.05f : 0.1f, spunFrom = 1.3f;  // radians
  isDriftAssisted = canControl && speed > minSpeed && std::abs(tailOut) < spunFrom &&
                    (cause != DriftCause::None || std::abs(tailOut) > straightBelow);
  if (!isDriftAssisted) return EndDrift();
  driftTime += Time::fixedStep;
  if (cause == DriftCause::Handbrake) handbrakeTime += Time::fixedStep;
  TurnInDrift(cause, tailOut);
}

// Turns the car and its direction of travel. `tailOut` is the angle between them, in radians.
void VKX_CarControllerV3::TurnInDrift(DriftCause cause, float tailOut) {
  constexpr float handbrakeAngle = 30, throttleAngle = 18;  // degrees that the tail is out
  constexpr float tailOutTime = 0.3f;                       // seconds until it is out on the throttle
  constexpr float tailOutRate = 6, straightenRate = 10;     // times the missing angle, per second
  // After the handbrake, this fraction of the straightening turns the direction of travel, and the rest the nose.
  constexpr float handbrakeTracking = 0.65f;
  float held = 0;  // how firmly the tail is held out, 0 to 1
  float wanted = handbrakeAngle;
  if (cause == DriftCause::Handbrake) held = Clamp01(2 * handbrakeInput);
  if (cause == DriftCause::Throttle) {
    held = 1;
    wanted = throttleAngle * Clamp01(driftTime / tailOutTime);
  }
  const float straighten = (1 - held) * straightenRate * tailOut, tracking = handbrakeTime > 0 ? handbrakeTracking : 1;
  const float bend = DriftYawRate(cause, driftSpeed) * steerInput;
  driftHeading += (bend + tracking * straighten) * Time::fixedStep;
  driftSpeed = NextDriftSpeed(cause);
  rigid->SetVelocity({std::sin(driftHeading) * driftSpeed, rigid->Velocity().y, std::cos(driftHeading) * driftSpeed});
  const float target = glm::radians(wanted) * steerInput * held;  // for `tailOut`
  vec3 turning = rigid->AngularVelocity();
  turning.y = bend + tailOutRate * held * (target - tailOut) - (1 - tracking) * straighten;
  rigid->SetAngularVelocity(turning);
}

// The engine keeps pulling. On the throttle alone, the car settles at the speed at which it gets round a street corner.
float VKX_CarControllerV3::NextDriftSpeed(DriftCause cause) const {
  constexpr float extraPull = 4;               // m/s² besides the engine, up to the speed for the corner
  constexpr float enginePull = 0.5f;           // fraction of the engine's force that is left in a drift, on any tyres
  constexpr float coasting = 6, braking = 15;  // m/s²
  const float dt = Time::fixedStep, cornerSpeed = CornerSpeed();
  // Acceleration by two driven wheels and by nitro, in m/s².
  const float pull = enginePull * 2 * engineTorque * TorqueFactor(speed) /
                         (FrontLeftWheelCollider->wheelCollider().radius * rigid->mass) +
                     (IsNitroBurning() ? nitroPush * NoS / 100 : 0);
  float next = driftSpeed;
  if (gasInput < 0.5f)
    next -= coasting * dt;
  else if (cause == DriftCause::Throttle)
    next = MoveTowards(next, cornerSpeed, (next < cornerSpeed ? extraPull + pull : CorneringLoss(next)) * dt);
  else if (speed < maxspeed)
    next += pull * dt;
  return std::max(next - braking * brakeInput * dt, 1.f);
}

// A long enough drift earns a kick out of the bend.
void VKX_CarControllerV3::EndDrift() {
  constexpr float minDriftTime = 0.35f;          // seconds
  constexpr float bendKick = 8, driftKick = 13;  // m/s² earned without the handbrake, and with it
  if (driftTime >= minDriftTime) {
    kick = std::max(kick, handbrakeTime < minDriftTime ? bendKick : driftKick);
    if (CarSounds* sounds = Get<CarSounds>(); sounds && gasInput > 0.5f) sounds->RaiseEnginePitch();
  }
  clutchInput = 0;  // closes at once, because the engine has been revving freely
  cutGas = false;
  rawEngineRPM = engineRPM = std::min(engineRPM, 0.9f * maxEngineRPM);
}

// Front wheels that countersteer lose sideways grip, so that the tail comes back by itself.
void VKX_CarControllerV3::TractionHelper() {
  const vec3 up = transform->Up();
  vec3 way = rigid->Velocity();
  way -= up * glm::dot(way, up);
  const float length = glm::length(way);
  way = length > 1e-5f ? way / length : vec3(0);
  slipAngle = -std::asin(glm::clamp(glm::dot(glm::cross(transform->Forward(), way), up), -1.f, 1.f));
  angularVelo = rigid->AngularVelocity().y;
  const float reducedGrip = 1 - Clamp01(tractionHelperStrength * std::abs(angularVelo));
  for (const auto& wheel : {FrontLeftWheelCollider, FrontRightWheelCollider}) {
    if (!wheel) continue;
    const bool countersteers = slipAngle * wheel->wheelCollider().steerAngle < 0;
    wheel->tractionHelpedSidewaysStiffness = countersteers ? reducedGrip : 1;
  }
}

void VKX_CarControllerV3::StabilityCheck() {
  const auto sum = [](const Ref<VKX_WheelCollider>& a, const Ref<VKX_WheelCollider>& b) {
    return (a ? a->GroundHit().sidewaysSlip : 0) + (b ? b->GroundHit().sidewaysSlip : 0);
  };
  frontSlip = sum(FrontLeftWheelCollider, FrontRightWheelCollider);
  rearSlip = sum(RearLeftWheelCollider, RearRightWheelCollider);
  underSteering = std::abs(frontSlip) >= ESPThreshold;
  overSteering = std::abs(rearSlip) >= ESPThreshold;
  ESPAct = underSteering || overSteering;
}

// After a jump the tyres throw up dust.
void VKX_CarControllerV3::Landing() {
  constexpr float minAirTime = 0.3f, minFallSpeed = 3;  // seconds, m/s
  if (_isCarAirborne) {
    fallSpeed = std::max(airTime > 0 ? fallSpeed : 0, -rigid->Velocity().y);
    airTime += Time::fixedStep;
    return;
  }
  const bool hasJumped = airTime >= minAirTime && fallSpeed >= minFallSpeed;
  airTime = 0;
  if (!hasJumped) return;
  for (const auto& wheel : allWheelColliders)
    if (wheel) wheel->Dust();
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Land(fallSpeed);
}

// In the air, turns the car towards a good landing.
void VKX_CarControllerV3::CarAirborne(bool airborne) {
  constexpr float dampingInAir = 0.5f, dampingOnRoad = 0.1f;  // whatever the car's template says
  rigid->angularDamping = airborne ? dampingInAir : dampingOnRoad;
  _isCarAirborne = airborne;
  if (!airborne) return;
  const vec3 up = transform->Up(), ahead = transform->Forward(), right = transform->Right(), worldUp(0, 1, 0);
  const float lean = airborneIdealLandingPositionAngleBackwardsRadians;
  const vec3 ideal = glm::normalize(worldUp * std::cos(lean) + ahead * std::sin(lean));
  float roll = glm::length(glm::cross(worldUp, ahead)) * (1 - glm::dot(worldUp, up));
  if (glm::dot(-worldUp, right) < 0) roll = -roll;
  float pitch = glm::length(glm::cross(ideal, right)) * (1 - glm::dot(ideal, up));
  if (glm::dot(ideal, ahead) > 0) pitch = -pitch;
  rigid->AddTorque(ahead * airborneRollRotationCorrection * roll);
  rigid->AddTorque(-right * airbornePitchRotationCorrection * pitch);
}
