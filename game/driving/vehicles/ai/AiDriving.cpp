#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

// Where the driver aims: the faster the car, the farther ahead.
constexpr float aimNearest = 8.5f, aimFarthest = 23;  // metres
constexpr float aimSeconds = 0.48f;
constexpr int aimPointsBeyond = 4;  // points of the course after the next one
constexpr float aimRoom = 0.45f;    // metres to each side of the line to the aim that must be free of walls
constexpr float aimStep = 0.25f;    // fraction of the way back to the corner by which the aim is moved at a time

// Steering
constexpr float fullLockAngle = 27;    // degrees to the aim that need full lock, at a sensitivity of 1
constexpr float straightAngle = 0.7f;  // degrees to the aim; below, the driver doesn't steer
constexpr float wheelRate = 15;        // per second: how quickly the steering approaches its target
constexpr float wheelRateAtWalls = 22;
constexpr float wallBlendFrom = 0.15f;     // urgency from which steering towards a wall is blended with avoiding it
constexpr float fastSteeringFrom = 0.25f;  // urgency from which the driver steers faster
constexpr float wallWeightWithoutCourse = 0.92f;  // weight of the wall avoidance while the course is ignored
constexpr float wallWeightPerUrgency = 1.4f;      // its weight per unit of urgency, if it steers against the course
constexpr float addedWallShare = 0.6f;       // fraction of the wall avoidance that is otherwise added to the steering
constexpr float addedShareByUrgency = 0.4f;  // additional fraction at full urgency
// Degrees to the aim. Below this, the steering changes sides in each step, so that the car backs out straight.
constexpr float minAngleInReverse = 3;

// Speed in bends
constexpr float noLimit = 999;           // m/s
constexpr float scanStep = 6.5f;         // metres between the points where the road is checked for bends
constexpr int scanPointsBeyond = 6;      // points of the course after the next one
constexpr float scanBeyondBraking = 32;  // metres to look ahead beyond the braking distance
constexpr float brakingMargin = 4.5f;    // metres
constexpr float minGrip = 12;            // m/s²
constexpr float laneFreedom = 4.5f;      // metres that the road's width adds to the radius of a bend
constexpr float sharpTurn = 0.72f;       // radians; such a corner between long legs is rounded off
constexpr float longLeg = 28;            // metres
constexpr float arcBegins = 13.5f;       // metres before such a corner, at most
constexpr float arcFraction = 0.45f;     // fraction of each leg, at most
constexpr float cornerFreedom = 5.5f;    // metres that the road's width adds to the arc's radius

// Assumptions about the car
constexpr float minFriction = 1.8f, maxFriction = 2.45f, usualFriction = 1.95f;
constexpr float frictionOfCurve = 1.85f;                                 // friction per unit of the tyre's curve
constexpr float steeringAid = 1.15f;                                     // extra grip from the steering helper
constexpr float slidingFrom = 0.35f;                                     // sideways slip from which the tyres lose grip
constexpr float slidingLoss = 0.18f;                                     // fraction of the grip that is lost, at most
constexpr float minGripFactor = 0.88f, maxGripFactor = 1.25f;            // bounds for `cornerSpeedGripFactor`
constexpr float minBraking = 14, maxBraking = 19.5f, usualBraking = 15;  // m/s²

// Throttle and brake, by m/s above the speed limit
constexpr float liftsFrom = 0.2f, brakesFrom = 3;
// Throttle at the limit, and how much less there is where the brake takes over.
constexpr float throttleWhenLifting = 0.78f, throttleDropUntilBrake = 0.53f;
// The brake is 0 at the first value and full at the sum of both, within the limits below.
constexpr float brakeStarts = 2.5f, brakeGrows = 13;
constexpr float minBrake = 0.12f, maxBrake = 0.85f;
constexpr float fullBrakeInZone = 35;  // km/h above the speed of a brake zone

constexpr float paceThrottleClosedAt = 0.5f;  // m/s above the pace at which the throttle is closed
constexpr float paceBrakeFrom = 1;            // m/s above the pace from which the driver brakes
constexpr float paceBrakeGrows = 6;           // additional m/s for full braking
constexpr float minBrakeForPace = 0.1f, maxBrakeForPace = 0.6f;

// Obstacles ahead
constexpr float creepsFrom = 13;       // m/s; a slower driver is careful enough
constexpr float creepSpeed = 11;       // m/s right in front of an obstacle
constexpr float creepGrows = 13;       // additional m/s at `creepDistance` from it
constexpr float creepDistance = 7.5f;  // metres
constexpr float creepAngle = 16;       // degrees to the aim; beyond, the obstacle is the wall outside a bend

float SignOf(float x) { return x < 0 ? -1.f : 1.f; }
float CrossFlat(vec3 a, vec3 b) { return a.x * b.z - a.z * b.x; }

}  // namespace

float VKX_AICarController::AngleTo(vec3 direction) const {
  const vec3 local = glm::inverse(transform->WorldRotation()) * direction;
  return glm::degrees(std::atan2(local.x, local.z));
}

void VKX_AICarController::SteerTowards(float target, float rate) {
  steerInput = Lerp(steerInput, target, Clamp01(Time::fixedStep * rate));
}

bool VKX_AICarController::GoToNextPoint(int& index) const {
  if (++index < int(_racePath.size())) return true;
  index = 0;
  return isCircuitLoop;
}

vec3 VKX_AICarController::ClearPoint(int index, vec3 from) {
  const vec3 point = _racePath[index];
  if (!isCircuitLoop && index == int(_racePath.size()) - 1) return point;  // the end of a sprint stays where it is
  _clearPoints.resize(_racePath.size());
  std::optional<vec3>& clear = _clearPoints[index];
  if (!clear) clear = EnsureStreetWallClearance(point, point - from, laneClearance);
  return *clear;
}

// Finds the point that the driver steers towards, some way ahead on the route. Also measures the road to the next point
// of the course, which shows AiRecovery.cpp whether the car makes progress.
VKX_AICarController::Aim VKX_AICarController::FindAim(float speed) {
  const std::vector<vec3>& chain = _activeSegmentCorners;
  Aim aim;
  float nearest = INFINITY;
  for (size_t i = 0; i + 1 < chain.size(); ++i) {
    const float t = FractionAlong(Flat(Position()), Flat(chain[i]), Flat(chain[i + 1]));
    const vec3 point = Lerp(chain[i], chain[i + 1], t);
    const float away = HorizontalDist(point, Position());
    if (away < nearest) {
      nearest = away;
      aim.closest = point;
      aim.segment = i;
    }
  }
  aim.look = Flat(chain.back() - aim.closest);
  aim.point = aim.closest;

  _distanceToNext = nearest + HorizontalDist(aim.closest, chain[aim.segment + 1]);
  for (size_t i = aim.segment + 1; i + 1 < chain.size(); ++i) _distanceToNext += HorizontalDist(chain[i], chain[i + 1]);

  float remaining = std::min(aimNearest + speed * aimSeconds, aimFarthest);
  const auto walk = [&](vec3 to) {  // returns true if the aim is on this leg
    const vec3 leg = to - aim.point;
    const float length = glm::length(Flat(leg));
    if (length >= remaining && length > 0.05f) {
      aim.look = Flat(leg);
      aim.point += leg * (remaining / length);
      return true;
    }
    remaining -= length;
    aim.point = to;
    return false;
  };
  bool found = false;
  for (size_t i = aim.segment + 1; !found && i < chain.size(); ++i) found = walk(chain[i]);
  for (int more = 0, index = _pathIdx; !found && more < aimPointsBeyond && GoToNextPoint(index); ++more)
    found = walk(ClearPoint(index, aim.point));
  if (!IsOnFinalLeg())
    aim.point = ClampLookAheadToLineOfSight(chain[std::min(aim.segment + 1, chain.size() - 1)], aim.point);
  return aim;
}

// Moves the aim back towards the next corner until no wall is in between. This is only checked in steps without sensor
// updates, because the aim moves less than a metre per step.
vec3 VKX_AICarController::ClampLookAheadToLineOfSight(vec3 corner, vec3 aim) {
  if (_fixedUpdateCounter > 0)
    for (_aimPullback = 0; _aimPullback < 1; _aimPullback += aimStep)
      if (!HitsRealWallObstacle(Position(), Lerp(aim, corner, _aimPullback), aimRoom)) break;
  return Lerp(aim, corner, _aimPullback);
}

void VKX_AICarController::Steer(vec3 aim) {
  lastTargetAngleDeg = AngleTo(FlatDirection(aim - Position(), transform->Forward(), 0.05f));
  const float angle = lastTargetAngleDeg;
  const float steer =
      std::abs(angle) < straightAngle ? 0 : glm::clamp(angle / fullLockAngle * steeringSensitivity, -1.f, 1.f);
  const bool bendNeedsMore = steer * rayInput > 0 && std::abs(steer) > std::abs(rayInput);
  const float urgency = _wallAvoidUrgency;
  if (carController->direction == -1)
    steerInputTarget = -SignOf(std::abs(angle) > minAngleInReverse ? angle : steerInputTarget);
  else if (ignoreWaypointNow)  // a wall on the outside of a bend must not reduce the steering
    steerInputTarget = bendNeedsMore ? steer : Lerp(steer, rayInput, wallWeightWithoutCourse);
  else if (urgency > wallBlendFrom && steer * rayInput < 0)
    steerInputTarget = Lerp(steer, rayInput, Clamp01(urgency * wallWeightPerUrgency));
  else
    steerInputTarget = steer + (addedWallShare + addedShareByUrgency * Clamp01(urgency)) * rayInput;
  steerInputTarget = glm::clamp(steerInputTarget, -1.f, 1.f);
  if (smoothedSteer)
    SteerTowards(steerInputTarget, urgency > fastSteeringFrom ? wheelRateAtWalls : wheelRate);
  else
    steerInput = steerInputTarget;
}

float VKX_AICarController::ComputeUnifiedCornerMaxSpeedMs(vec3 in, vec3 corner, vec3 out, float grip) {
  const vec3 a = Flat(corner - in), b = Flat(out - corner), chord = a + b;
  const float lengthIn = glm::length(a), lengthOut = glm::length(b), turn = ComputeDeflectionRad(in, corner, out);
  if (lengthIn < 0.5f || lengthOut < 0.5f || turn < 0.05f) return noLimit;
  // The circle through the three points. At a sharp corner it is no wider than the arc that rounds the corner off.
  float radius =
      lengthIn * lengthOut * glm::length(chord) / std::max(2 * std::abs(CrossFlat(a, chord)), 0.01f) + laneFreedom;
  if (lengthIn >= longLeg && lengthOut >= longLeg && turn >= sharpTurn) {
    const float beforeCorner = std::min({arcBegins, arcFraction * lengthIn, arcFraction * lengthOut});
    radius = std::min(radius, beforeCorner / std::max(std::tan(turn / 2), 0.02f) + cornerFreedom);
  }
  return std::sqrt(std::max(grip, minGrip) * radius);
}

float VKX_AICarController::SampleLiveLateralGripMs2() const {
  const float down = std::abs(Physics::gravity.y), g = down < 1 ? 9.81f : down;
  float friction = usualFriction, slip = 0;
  if (const VKX_WheelCollider* wheel = carController->FrontLeftWheelCollider.Get()) {
    const FrictionCurve& curve = wheel->wheelCollider().sideways;
    friction = glm::clamp(curve.extremumValue * curve.stiffness * frictionOfCurve, minFriction, maxFriction);
    if (wheel->wheelCollider().Grounded()) slip = std::abs(wheel->GroundHit().sidewaysSlip);
  }
  const float aid = carController->steerHelperLinearVelStrength > 0.05f ? steeringAid : 1;
  const float sliding = 1 - slidingLoss * Clamp01((slip - slidingFrom) * 2);
  return g * friction * aid * sliding * glm::clamp(cornerSpeedGripFactor, minGripFactor, maxGripFactor);
}

float VKX_AICarController::SampleLiveBrakeDecelMs2() const {
  constexpr float defaultWheelRadius = 0.34f, minWheelRadius = 0.2f;  // metres, of a wheel
  constexpr float minTorque = 1500, minMass = 800;                    // newton metres at each wheel, kilograms
  constexpr int wheels = 4;
  if (!carController || !rigid) return usualBraking;
  const VKX_WheelCollider* wheel = carController->FrontLeftWheelCollider.Get();
  const float radius = wheel ? std::max(wheel->wheelCollider().radius, minWheelRadius) : defaultWheelRadius;
  return glm::clamp(std::max(carController->brakeTorque, minTorque) * wheels / radius / std::max(rigid->mass, minMass),
                    minBraking, maxBraking);
}

// Collects the road ahead, to be checked for bends.
void VKX_AICarController::ScanRoad(const Aim& aim) {
  std::vector<vec3>& scan = _speedScanChain;
  scan.assign(1, _activeSegmentCorners[aim.segment]);
  for (size_t i = aim.segment + 1; i < _activeSegmentCorners.size(); ++i)
    if (HorizontalDist(scan.back(), _activeSegmentCorners[i]) >= scanStep) scan.push_back(_activeSegmentCorners[i]);
  for (int more = 0, index = _pathIdx; more < scanPointsBeyond && GoToNextPoint(index); ++more) {
    const vec3 next = ClearPoint(index, scan.back());
    if (HorizontalDist(scan.back(), next) >= scanStep) scan.push_back(next);
  }
}

// Returns the speed limit for the bends ahead, in m/s, or `noLimit` as long as none of them needs braking.
float VKX_AICarController::SlowestAhead(const Aim& aim, float speed) {
  const std::vector<vec3>& scan = _speedScanChain;
  float limit = noLimit;
  if (scan.size() < 3) return limit;
  const float grip = SampleLiveLateralGripMs2(), braking = SampleLiveBrakeDecelMs2(), factor = BendSpeedFactor();
  const float scanDistance = speed * speed / (2 * braking) + scanBeyondBraking;
  float distance = HorizontalDist(aim.closest, scan[1]);
  for (size_t k = 1; k + 1 < scan.size() && distance <= scanDistance; ++k) {
    const float bendSpeed = factor * ComputeUnifiedCornerMaxSpeedMs(scan[k - 1], scan[k], scan[k + 1], grip);
    const float brakingDistance = (speed * speed - bendSpeed * bendSpeed) / (2 * braking) + brakingMargin;
    if (speed > bendSpeed + 0.5f && distance <= brakingDistance) limit = std::min(limit, bendSpeed);
    distance += HorizontalDist(scan[k], scan[k + 1]);
  }
  return limit;
}

void VKX_AICarController::ControlSpeed(const Aim& aim, float speed) {
  if (inBrakeZone && maximumSpeedInBrakeZone > 1) {
    const float over = carController->speed - maximumSpeedInBrakeZone;
    gasInput = over > 0 ? 0.f : 1.f;
    brakeInput = Clamp01(over / fullBrakeInZone);
    return;
  }
  float limit = SlowestAhead(aim, speed);
  if (speed > creepsFrom && std::abs(lastTargetAngleDeg) < creepAngle && closestFrontObstacleDist < creepDistance)
    limit = std::min(limit, creepSpeed + creepGrows * Clamp01(closestFrontObstacleDist / creepDistance));
  const float excess = speed - limit;
  gasInput = 1;
  brakeInput = 0;
  if (excess > brakesFrom) {
    gasInput = 0;
    brakeInput = glm::clamp((excess - brakeStarts) / brakeGrows, minBrake, maxBrake);
  } else if (excess > liftsFrom)
    gasInput = throttleWhenLifting - throttleDropUntilBrake * excess / brakesFrom;
}

// Lifts off the throttle just above the pace, and brakes if the car is faster still.
void VKX_AICarController::KeepPace(float speed) {
  const float over = speed - pace;
  if (over <= 0 || carController->direction != 1) return;
  gasInput = std::min(gasInput, Clamp01(1 - over / paceThrottleClosedAt));
  if (over > paceBrakeFrom)
    brakeInput =
        std::max(brakeInput, glm::clamp((over - paceBrakeFrom) / paceBrakeGrows, minBrakeForPace, maxBrakeForPace));
}
