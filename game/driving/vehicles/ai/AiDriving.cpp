#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

// Where the computer driver looks: the faster he drives, the farther ahead.
constexpr float aimNearest = 8.5f, aimFarthest = 23;  // metres
constexpr float aimSeconds = 0.48f;
constexpr int aimPointsBeyond = 4;  // points of the course after the next one
constexpr float aimRoom = 0.45f;    // metres to each side of the way to the aim that have to be free of walls
constexpr float aimStep = 0.25f;    // share of the way back to the corner by which he draws it in

// Steering
constexpr float fullLockAngle = 27;    // degrees to the aim, at a sensitivity of 1
constexpr float straightAngle = 0.7f;  // degrees: below, he leaves the wheel alone
constexpr float wheelRate = 15;        // share of the way to the wanted steering in a second
constexpr float wheelRateAtWalls = 22;
constexpr float pressingWall = 0.15f;  // urgency from which keeping off a wall counts more than the course
constexpr float hurryingWall = 0.25f;  // urgency from which he turns the wheel faster
constexpr float wallInBend = 0.92f;    // share of the steering that walls decide where the course is ignored
constexpr float wallWhenClose = 1.4f;  // the same share elsewhere, for each unit of urgency
constexpr float wallAdds = 0.6f;       // share of their steering that is added where it does not oppose the course
constexpr float wallAddsMore = 0.4f;   // and so much more at full urgency
constexpr float turnsInReverse = 3;    // degrees to the aim: below, he changes sides each step and backs out straight

// Speed in bends
constexpr float noLimit = 999;           // m/s
constexpr float scanStep = 6.5f;         // metres between the points of the road that he judges
constexpr int scanPointsBeyond = 6;      // points of the course after the next one
constexpr float scanBeyondBraking = 32;  // metres that he looks beyond the way that he needs to stop
constexpr float brakesEarly = 4.5f;      // metres
constexpr float leastGrip = 12;          // m/s²
constexpr float laneFreedom = 4.5f;      // metres that the road's width adds to the radius of a bend
constexpr float sharpTurn = 0.72f;       // radians; between long legs such a corner is rounded off
constexpr float longLeg = 28;            // metres
constexpr float arcBegins = 13.5f;       // metres before such a corner, at most
constexpr float arcShare = 0.45f;        // of each leg, at most
constexpr float cornerFreedom = 5.5f;    // metres that the road's width adds to the arc's radius

// What he assumes about his car
constexpr float leastFriction = 1.8f, mostFriction = 2.45f, usualFriction = 1.95f;
constexpr float frictionOfCurve = 1.85f;                          // friction for each unit of the tyre's curve
constexpr float steeringAid = 1.15f;                              // more grip by the steering helper
constexpr float slidingFrom = 0.35f, slidingLoss = 0.18f;         // sideways slip, share of the grip
constexpr float leastGripFactor = 0.88f, mostGripFactor = 1.25f;  // bounds for `cornerSpeedGripFactor`
constexpr float leastBraking = 14, mostBraking = 19.5f, usualBraking = 15;  // m/s²

// Gas and brake by the speed above the limit, m/s
constexpr float liftsFrom = 0.2f, brakesFrom = 3;
constexpr float gasWhenLifting = 0.78f, gasLostUntilBrake = 0.53f;  // shares: at the limit, and from there to the brake
constexpr float brakeStarts = 2.5f, brakeGrows = 13;                // none at the first, all when so much more
constexpr float leastBrake = 0.12f, mostBrake = 0.85f;
constexpr float fullBrakeInZone = 35;  // km/h above the speed of a brake zone

constexpr float rollsFrom = 0.5f, brakesForPace = 1;  // m/s above his pace
constexpr float paceBrakeGrows = 6;                   // m/s more until he would brake fully
constexpr float leastBrakeForPace = 0.1f, mostBrakeForPace = 0.6f;

// Obstacles ahead
constexpr float creepsFrom = 13;                   // m/s; a slower driver is careful enough
constexpr float creepSpeed = 11, creepGrows = 13;  // m/s right before them, and so much more at `creepDistance`
constexpr float creepDistance = 7.5f;              // metres
constexpr float creepAngle = 16;                   // degrees to the aim: beyond, it is the wall outside a bend

float WayOf(float x) { return x < 0 ? -1.f : 1.f; }
float CrossFlat(vec3 a, vec3 b) { return a.x * b.z - a.z * b.x; }

}  // namespace

float VKX_AICarController::AngleTo(vec3 direction) const {
  const vec3 local = glm::inverse(transform->WorldRotation()) * direction;
  return glm::degrees(std::atan2(local.x, local.z));
}

void VKX_AICarController::SteerTowards(float target, float rate) {
  steerInput = Lerp(steerInput, target, Clamp01(Time::fixedStep * rate));
}

// The point of the course after `index`; false at the end of a sprint.
bool VKX_AICarController::MoreAhead(int& index) const {
  if (++index < int(_racePath.size())) return true;
  index = 0;
  return isCircuitLoop;
}

vec3 VKX_AICarController::ClearPoint(int index, vec3 from) {
  const vec3 point = _racePath[size_t(index)];
  if (!isCircuitLoop && index == int(_racePath.size()) - 1) return point;  // the end of a sprint stays where it is
  _clearPoints.resize(_racePath.size());
  std::optional<vec3>& clear = _clearPoints[size_t(index)];
  if (!clear) clear = EnsureStreetWallClearance(point, point - from, laneClearance);
  return *clear;
}

// Also measures the road to the next point of the course, which tells AiRecovery.cpp whether he gets on.
VKX_AICarController::Aim VKX_AICarController::FindAim(float speed) {
  const std::vector<vec3>& chain = _activeSegmentCorners;
  Aim aim;
  float nearest = INFINITY;
  for (size_t i = 0; i + 1 < chain.size(); ++i) {
    const float t = ShareOfLeg(Flat(Position()), Flat(chain[i]), Flat(chain[i + 1]));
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

  _toNextPoint = nearest + HorizontalDist(aim.closest, chain[aim.segment + 1]);
  for (size_t i = aim.segment + 1; i + 1 < chain.size(); ++i) _toNextPoint += HorizontalDist(chain[i], chain[i + 1]);

  float left = std::min(aimNearest + speed * aimSeconds, aimFarthest);
  const auto walk = [&](vec3 to) {  // true when the aim lies on this leg
    const vec3 leg = to - aim.point;
    const float length = glm::length(Flat(leg));
    if (length >= left && length > 0.05f) {
      aim.look = Flat(leg);
      aim.point += leg * (left / length);
      return true;
    }
    left -= length;
    aim.point = to;
    return false;
  };
  bool found = false;
  for (size_t i = aim.segment + 1; !found && i < chain.size(); ++i) found = walk(chain[i]);
  for (int more = 0, index = _pathIdx; !found && more < aimPointsBeyond && MoreAhead(index); ++more)
    found = walk(ClearPoint(index, aim.point));
  if (!FinalLeg())
    aim.point = ClampLookAheadToLineOfSight(chain[std::min(aim.segment + 1, chain.size() - 1)], aim.point);
  return aim;
}

// Looks only in the steps in which the sensors rest; the aim moves less than a metre in one step.
vec3 VKX_AICarController::ClampLookAheadToLineOfSight(vec3 corner, vec3 aim) {
  if (_fixedUpdateCounter > 0)
    for (_aimDrawnBack = 0; _aimDrawnBack < 1; _aimDrawnBack += aimStep)
      if (!HitsRealWallObstacle(Position(), Lerp(aim, corner, _aimDrawnBack), aimRoom)) break;
  return Lerp(aim, corner, _aimDrawnBack);
}

void VKX_AICarController::Steer(vec3 aim) {
  lastTargetAngleDeg = AngleTo(FlatDirection(aim - Position(), transform->Forward(), 0.05f));
  const float angle = lastTargetAngleDeg;
  const float steer =
      std::abs(angle) < straightAngle ? 0 : glm::clamp(angle / fullLockAngle * steeringSensitivity, -1.f, 1.f);
  const float urgency = _wallAvoidUrgency;
  if (carController->direction == -1)
    steerInputTarget = -WayOf(std::abs(angle) > turnsInReverse ? angle : steerInputTarget);
  else if (ignoreWaypointNow)  // a wall on the outside of a bend must not reduce the steering
    steerInputTarget =
        steer * rayInput > 0 && std::abs(steer) > std::abs(rayInput) ? steer : Lerp(steer, rayInput, wallInBend);
  else if (urgency > pressingWall && steer * rayInput < 0)
    steerInputTarget = Lerp(steer, rayInput, Clamp01(urgency * wallWhenClose));
  else
    steerInputTarget = steer + (wallAdds + wallAddsMore * Clamp01(urgency)) * rayInput;
  steerInputTarget = glm::clamp(steerInputTarget, -1.f, 1.f);
  if (smoothedSteer)
    SteerTowards(steerInputTarget, urgency > hurryingWall ? wheelRateAtWalls : wheelRate);
  else
    steerInput = steerInputTarget;
}

float VKX_AICarController::ComputeUnifiedCornerMaxSpeedMs(vec3 in, vec3 corner, vec3 out, float grip) {
  const vec3 a = Flat(corner - in), b = Flat(out - corner), whole = a + b;
  const float la = glm::length(a), lb = glm::length(b), turn = ComputeDeflectionRad(in, corner, out);
  if (la < 0.5f || lb < 0.5f || turn < 0.05f) return noLimit;
  // The circle through the three points; at a sharp corner not wider than the arc that rounds it off.
  float radius = la * lb * glm::length(whole) / std::max(2 * std::abs(CrossFlat(a, whole)), 0.01f) + laneFreedom;
  if (la >= longLeg && lb >= longLeg && turn >= sharpTurn)
    radius =
        std::min(radius, std::min({arcBegins, arcShare * la, arcShare * lb}) / std::max(std::tan(turn / 2), 0.02f) +
                             cornerFreedom);
  return std::sqrt(std::max(grip, leastGrip) * radius);
}

float VKX_AICarController::SampleLiveLateralGripMs2() const {
  const float down = std::abs(Physics::gravity.y), g = down < 1 ? 9.81f : down;
  float friction = usualFriction, slip = 0;
  if (const VKX_WheelCollider* wheel = carController->FrontLeftWheelCollider.Get()) {
    const FrictionCurve& curve = wheel->wheelCollider().sideways;
    friction = glm::clamp(curve.extremumValue * curve.stiffness * frictionOfCurve, leastFriction, mostFriction);
    if (wheel->wheelCollider().Grounded()) slip = std::abs(wheel->GroundHit().sidewaysSlip);
  }
  const float aid = carController->steerHelperLinearVelStrength > 0.05f ? steeringAid : 1;
  const float sliding = 1 - slidingLoss * Clamp01((slip - slidingFrom) * 2);
  return g * friction * aid * sliding * glm::clamp(cornerSpeedGripFactor, leastGripFactor, mostGripFactor);
}

float VKX_AICarController::SampleLiveBrakeDecelMs2() const {
  constexpr float usualRadius = 0.34f, leastRadius = 0.2f;  // metres, of a wheel
  constexpr float leastTorque = 1500, leastMass = 800;      // newton metres at each wheel, kilograms
  constexpr int wheels = 4;
  if (!carController || !rigid) return usualBraking;
  const VKX_WheelCollider* wheel = carController->FrontLeftWheelCollider.Get();
  const float radius = wheel ? std::max(wheel->wheelCollider().radius, leastRadius) : usualRadius;
  return glm::clamp(
      std::max(carController->brakeTorque, leastTorque) * wheels / radius / std::max(rigid->mass, leastMass),
      leastBraking, mostBraking);
}

// The road from where he is, by which he judges bends.
void VKX_AICarController::ScanRoad(const Aim& aim) {
  std::vector<vec3>& scan = _speedScanChain;
  scan.assign(1, _activeSegmentCorners[aim.segment]);
  for (size_t i = aim.segment + 1; i < _activeSegmentCorners.size(); ++i)
    if (HorizontalDist(scan.back(), _activeSegmentCorners[i]) >= scanStep) scan.push_back(_activeSegmentCorners[i]);
  for (int more = 0, index = _pathIdx; more < scanPointsBeyond && MoreAhead(index); ++more) {
    const vec3 next = ClearPoint(index, scan.back());
    if (HorizontalDist(scan.back(), next) >= scanStep) scan.push_back(next);
  }
}

// Looks along the road for bends that need braking now.
float VKX_AICarController::SlowestAhead(const Aim& aim, float speed) {
  const std::vector<vec3>& scan = _speedScanChain;
  float limit = noLimit;
  if (scan.size() < 3) return limit;
  const float grip = SampleLiveLateralGripMs2(), braking = SampleLiveBrakeDecelMs2(), share = BendShare();
  float distance = HorizontalDist(aim.closest, scan[1]);
  for (size_t k = 1; k + 1 < scan.size() && distance <= speed * speed / (2 * braking) + scanBeyondBraking; ++k) {
    const float most = share * ComputeUnifiedCornerMaxSpeedMs(scan[k - 1], scan[k], scan[k + 1], grip);
    if (speed > most + 0.5f && distance <= (speed * speed - most * most) / (2 * braking) + brakesEarly)
      limit = std::min(limit, most);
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
    brakeInput = glm::clamp((excess - brakeStarts) / brakeGrows, leastBrake, mostBrake);
  } else if (excess > liftsFrom)
    gasInput = gasWhenLifting - gasLostUntilBrake * excess / brakesFrom;
}

// A little above his pace he takes his foot off the gas, and far above it he brakes.
void VKX_AICarController::KeepPace(float speed) {
  const float over = speed - pace;
  if (over <= 0 || carController->direction != 1) return;
  gasInput = std::min(gasInput, Clamp01(1 - over / rollsFrom));
  if (over > brakesForPace)
    brakeInput =
        std::max(brakeInput, glm::clamp((over - brakesForPace) / paceBrakeGrows, leastBrakeForPace, mostBrakeForPace));
}
