// Driving aids: anti-roll bars, help with steering and traction, and landings.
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
