// What helps the driver: anti-roll bars, steering and traction aids, and a good landing.
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"

float VKX_CarControllerV3::LocalForwardVelocity() const { return glm::dot(rigid->Velocity(), transform->Forward()); }

void VKX_CarControllerV3::AntiRollBars() {
  const auto bar = [](const Ref<VKX_WheelCollider>& a, const Ref<VKX_WheelCollider>& b, float strength) {
    if (a && b) WheelCollider::SetAntiRoll(a->wheelCollider(), b->wheelCollider(), strength);
  };
  // Round the car, because a wheel holds one bar only.
  bar(FrontLeftWheelCollider, FrontRightWheelCollider, antiRollFrontHorizontal);
  bar(FrontRightWheelCollider, RearRightWheelCollider, antiRollVertical);
  bar(RearRightWheelCollider, RearLeftWheelCollider, antiRollRearHorizontal);
  bar(RearLeftWheelCollider, FrontLeftWheelCollider, antiRollVertical);
}

void VKX_CarControllerV3::DriftVariables() {
  constexpr float driftsFrom = 0.25f;  // slip
  constexpr float parking = 10;        // km/h: below, nobody drifts
  const float slip = RearRightWheelCollider ? RearRightWheelCollider->GroundHit().sidewaysSlip : 0;
  driftingNow = std::abs(slip) > driftsFrom;
  driftAngle = speed > parking ? slip * 0.75f : 0;
}

// Turns the car a little towards where its wheels point, and its motion towards where its nose points.
void VKX_CarControllerV3::SteerHelper() {
  for (const auto& wheel : allWheelColliders)
    if (wheel && wheel->GroundHit().normal == vec3(0)) return;
  const float ahead = LocalForwardVelocity(), turning = rigid->AngularVelocity().y;

  // The steering that fits how fast the car turns now: a degree for every three degrees a second.
  constexpr float mostSteering = 45;  // degrees
  constexpr float follows = 20;       // times the missing angle, each second
  velocityAngle = glm::degrees(turning * glm::clamp(ahead, -1.f, 1.f));
  velocityYaw =
      Lerp(velocityYaw, glm::clamp(velocityAngle / 3, -mostSteering, mostSteering), Clamp01(follows * Time::delta));

  // The nose follows the wheels, most from 10 m/s on: each fixed step then adds 1/60 rad/s for every degree between
  // them, times the strength.
  steeringYaw = FrontLeftWheelCollider ? FrontLeftWheelCollider->wheelCollider().steerAngle : 0;
  const float between = DeltaAngle(velocityYaw, steeringYaw);
  rigid->AddRelativeTorque(vec3(0, between * glm::clamp(ahead, -10.f, 10.f) / 600 * steerHelperAngularVelStrength, 0),
                           ForceMode::VelocityChange);

  // The way follows the nose, half as far as it has turned. A car that was just put elsewhere has turned too far.
  constexpr float mostInStep = 10;  // degrees
  const float yaw = transform->Angles().y, turned = DeltaAngle(oldRotation, yaw);
  if (std::abs(turned) < mostInStep) {
    const quat follow = glm::angleAxis(glm::radians(turned * steerHelperLinearVelStrength * 0.5f), vec3(0, 1, 0));
    rigid->SetVelocity(follow * rigid->Velocity());
  }
  oldRotation = yaw;
}

// Keys know only full lock. At speed the nose takes its time to turn in, so that a short press leads into the next lane
// and not across the road. It comes back at once.
void VKX_CarControllerV3::TurnIn() {
  constexpr float town = 70, fast = 110;       // km/h
  constexpr float quickly = 4, calmly = 0.1f;  // radians a second that it gains in a second
  constexpr float grows = 6;                   // times what it has, more for whoever goes on steering
  constexpr float knocked = 0.4f;              // radians a second: more than steering changes in a step
  vec3 turning = rigid->AngularVelocity();
  const float now = turning.y, before = std::exchange(turned, now);
  if (externalController || steerInput == 0 || speed < town) return;
  if (_isCarAirborne || std::abs(now - before) > knocked) return;
  const float slower = 1 - Clamp01((speed - town) / (fast - town)), has = now * before > 0 ? std::abs(before) : 0;
  const float most = has + (quickly * slower * slower + calmly + grows * has) * Time::fixedStep;
  turned = turning.y = glm::clamp(now, -most, most);
  rigid->SetAngularVelocity(turning);
}

// Towards the inside, in m/s²: what the tyres hold when the tail is out.
float VKX_CarControllerV3::HoldInSlide() const {
  constexpr float grip = 8.7f;  // for each unit of the tyres' curve
  const WheelCollider& wheel = FrontLeftWheelCollider->wheelCollider();
  return grip * wheel.forward.extremumValue * wheel.forward.stiffness;
}

// Who keeps the wheels fully turned is carried round the bend: the tyres bite, and take what is too much of his speed.
// On the gas the tail then steps out, see Drift().
void VKX_CarControllerV3::Bite() {
  constexpr float lane = 0.25f, grows = 0.3f;  // seconds: so long a key is held for the next lane; until it bites fully
  constexpr float slowest = 35;                // km/h
  const bool holds = canControl && !externalController && handbrakeInput < 0.05f && direction == 1 && speed > slowest &&
                     std::abs(steerInput) > 0.99f && steerInput * rigid->AngularVelocity().y > 0 &&
                     FrontLeftWheelCollider;
  constexpr float forgets = 4;  // times as fast: a finger may leave the key for a moment
  const float dt = Time::fixedStep;
  const float rest = steerInput == 0 ? std::max(bendHeld - forgets * dt, 0.f) : 0;
  bendHeld = holds ? std::min(bendHeld + dt, lane + grows) : rest;
  fullLock = Clamp01((bendHeld - lane) / grows);
  bite = drifts ? 1 : 1 + fullLock;
  const bool moves = rigid->Velocity() != vec3(0);  // a ring may have just stopped it
  if (fullLock > 0 && !drifts && moves && !_isCarAirborne)
    rigid->AddForce(-fullLock * LostInBend(speed / 3.6f) * glm::normalize(rigid->Velocity()), ForceMode::Acceleration);
}

// m/s at which a car goes round a corner of the city with its wheels fully turned.
float VKX_CarControllerV3::CornerPace() const {
  constexpr float radius = 14;  // metres
  return std::sqrt(inBend * HoldInSlide() * radius);
}

float VKX_CarControllerV3::LostInBend(float pace) const {
  constexpr float least = 3, most = 7, grows = 0.4f;  // m/s²; for each m/s that is too much
  return glm::clamp(least + grows * (pace - CornerPace()), least, most);
}

float VKX_CarControllerV3::StartPush(float since) {
  constexpr float hardest = 12;  // m/s²
  return hardest * Clamp01(1 - since / startPushLasts);
}

float VKX_CarControllerV3::BendPush(float since, float speed) {
  constexpr float hardest = 4, lasts = 3, fades = 1;  // m/s²; seconds, and the last ones of them
  constexpr float town = 70, fast = 105;              // km/h: from where on it gets weaker, and ends
  return hardest * Clamp01((lasts - since) / fades) * Clamp01((fast - speed) / (fast - town));
}

// Off the line and out of each bend, hardest where the tail was out.
void VKX_CarControllerV3::LeapForward() {
  constexpr float bend = 6;                // m/s² to the inside
  constexpr float kickLasts = 0.8f;        // seconds
  constexpr float town = 100, fast = 140;  // km/h: from where on the kick gets weaker, and ends
  const float dt = Time::fixedStep;
  const bool bends = std::abs(rigid->AngularVelocity().y) * speed / 3.6f > bend;
  sinceBend = bends ? 0 : sinceBend + dt;
  if (sinceBend > kickLasts) kick = 0;
  if (!canControl || !isMine.value_or(true) || direction != 1 || _isCarAirborne || gasInput < 0.5f) return;
  const bool straight = !bends && !drifts;
  float push = 0;
  if (_gasInput() >= 0.5f) {
    push = pushOfStars * std::max(StartPush(sinceStart), straight ? BendPush(sinceBend, speed) : 0);
    sinceStart += dt;
  }
  if (straight)
    push += pushOfStars * kick * (1 - std::min(sinceBend / kickLasts, 1.f)) * Clamp01((fast - speed) / (fast - town));
  if (push > 0 && speed < maxspeed) rigid->AddForce(push * transform->Forward(), ForceMode::Acceleration);
}

// On the handbrake a steered car drifts: the steering chooses how far its tail comes out and how tightly it turns, and
// the engine still pulls. Let go, it drives on where its nose points. The tail also steps out by itself, but not so
// far, while somebody holds gas and full lock; then the car finds the pace at which it goes round a corner of the city.
void VKX_CarControllerV3::Drift() {
  constexpr float slowest = 30;                    // km/h
  constexpr float farthest = 30, byItself = 18;    // degrees that its nose points into the bend
  constexpr float comesOut = 6, straightens = 10;  // times the missing angle, each second
  constexpr float followsDrift = 0.65f;            // share of it by which the way turns after the nose
  constexpr float stepsOutIn = 0.3f;               // seconds, by itself
  constexpr float gains = 4;                       // m/s² besides the engine, up to the pace of the corner
  constexpr float pulls = 0.5f;                    // share of the engine's force: what a bend leaves of it on any tyres
  constexpr float coasts = 6, brakes = 15;         // m/s²
  constexpr float knocked = 1;                     // m/s: more than tyres can change in a step
  constexpr float leastSlide = 0.35f, kickOfBend = 8, kickOfDrift = 13;  // seconds; m/s² that it earns
  const float dt = Time::fixedStep;
  if (!FrontLeftWheelCollider) return;
  const bool pulled = canControl && direction == 1 && handbrakeInput > 0.05f;
  const float steps = !pulled && gasInput > 0.5f && brakeInput < 0.05f ? fullLock : 0;
  const auto yaw = [](vec3 way) { return std::atan2(way.x, way.z); };
  const vec3 velocity = rigid->Velocity(), along(velocity.x, 0, velocity.z);
  const float round = CornerPace(), holds = HoldInSlide();
  const auto turns = [&](float pace) {  // radians a second
    return steps > 0 ? inBend * holds / std::min(pace, round) : holds / pace;
  };
  const bool tight = steps > 0 && std::abs(rigid->AngularVelocity().y) > 0.7f * turns(speed / 3.6f);
  const bool begins =
      !drifts && (pulled || tight) && std::abs(steerInput) > 0.2f && speed > slowest && LocalForwardVelocity() > 0;
  if (_isCarAirborne || !(drifts || begins)) return void(drifts = false);
  const vec3 expected = vec3(std::sin(driftWay), 0, std::cos(driftWay)) * driftSpeed;
  if (begins) slid = swung = 0;
  if (begins || glm::distance(along, expected) > knocked) {
    driftWay = yaw(along);
    driftSpeed = glm::length(along);
  }
  const float out = std::remainder(yaw(transform->Forward()) - driftWay, glm::two_pi<float>());
  drifts = canControl && speed > slowest / 2 && std::abs(out) < 1.3f &&
           (pulled || steps > 0 || std::abs(out) > (swung > 0 ? 0.05f : 0.1f));
  if (!drifts) {  // the engine has turned freely: it takes hold at once
    if (slid >= leastSlide) {
      kick = std::max(kick, swung < leastSlide ? kickOfBend : kickOfDrift);
      if (CarSounds* sounds = Get<CarSounds>(); sounds && gasInput > 0.5f) sounds->Howl();
    }
    clutchInput = 0;
    cutGas = false;
    rawEngineRPM = engineRPM = std::min(engineRPM, 0.9f * maxEngineRPM);
    return;
  }
  slid += dt;
  if (pulled) swung += dt;

  const float stepsOut = steps > 0 ? 1 : 0, held = pulled ? Clamp01(2 * handbrakeInput) : stepsOut;
  const float back = (1 - held) * straightens * out;
  const float most = glm::radians(steps > 0 ? byItself * Clamp01(slid / stepsOutIn) : farthest);
  const float follows = swung > 0 ? followsDrift : 1, bend = turns(driftSpeed) * steerInput;
  driftWay += (bend + follows * back) * dt;
  const WheelCollider& wheel = FrontLeftWheelCollider->wheelCollider();
  const float pull = pulls * 2 * engineTorque * TorqueFactor(speed) / (wheel.radius * rigid->mass) +
                     (NitroBurns() ? nitroPush * NoS / 100 : 0);
  if (gasInput < 0.5f)
    driftSpeed -= coasts * dt;
  else if (steps > 0)
    driftSpeed = MoveTowards(driftSpeed, round, (driftSpeed < round ? gains + pull : LostInBend(driftSpeed)) * dt);
  else if (speed < maxspeed)
    driftSpeed += pull * dt;
  driftSpeed = std::max(driftSpeed - brakes * brakeInput * dt, 1.f);
  rigid->SetVelocity({std::sin(driftWay) * driftSpeed, velocity.y, std::cos(driftWay) * driftSpeed});
  vec3 turning = rigid->AngularVelocity();
  turning.y = bend + comesOut * held * (most * steerInput * held - out) - (1 - follows) * back;
  rigid->SetAngularVelocity(turning);
}

// Front wheels that steer against a slide lose side grip, so that the tail comes back by itself.
void VKX_CarControllerV3::TractionHelper() {
  const vec3 up = transform->Up();
  vec3 way = rigid->Velocity();
  way -= up * glm::dot(way, up);
  const float length = glm::length(way);
  way = length > 1e-5f ? way / length : vec3(0);
  angle = -std::asin(glm::clamp(glm::dot(glm::cross(transform->Forward(), way), up), -1.f, 1.f));
  angularVelo = rigid->AngularVelocity().y;
  for (const auto& wheel : {FrontLeftWheelCollider, FrontRightWheelCollider})
    if (wheel)
      wheel->tractionHelpedSidewaysStiffness = angle * wheel->wheelCollider().steerAngle < 0
                                                   ? 1 - Clamp01(tractionHelperStrength * std::abs(angularVelo))
                                                   : 1;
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

// Where a leap ends, dust flies from under the tyres.
void VKX_CarControllerV3::Landing() {
  constexpr float leap = 0.3f, hard = 3;  // seconds, m/s
  if (_isCarAirborne) {
    falls = std::max(inAir > 0 ? falls : 0, -rigid->Velocity().y);
    inAir += Time::fixedStep;
    return;
  }
  if (std::exchange(inAir, 0.f) < leap || falls < hard) return;
  for (const auto& wheel : allWheelColliders)
    if (wheel) wheel->Dust();
  if (CarSounds* sounds = Get<CarSounds>()) sounds->Land(falls);
}

// In the air the car turns towards a good landing.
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
