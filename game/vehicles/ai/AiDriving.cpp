#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/vehicles/ai/VKX_AICarController.h"
#include "game/vehicles/kit/VKX_WheelCollider.h"

namespace {

constexpr float noLimit = 999;  // m/s

float Sign(float x) { return x < 0 ? -1.f : 1.f; }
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
  if (!clear) clear = EnsureStreetWallClearance(point, point - from, 3.2f);
  return *clear;
}

VKX_AICarController::Aim VKX_AICarController::FindAim(float speed) {
  const std::vector<vec3>& chain = _activeSegmentCorners;
  Aim aim;
  float nearest = INFINITY;
  for (size_t i = 0; i + 1 < chain.size(); ++i) {
    const vec3 way = Flat(chain[i + 1] - chain[i]);
    const float squared = glm::dot(way, way);
    const float t = squared > 0.02f ? Clamp01(glm::dot(Flat(Position() - chain[i]), way) / squared) : 1;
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

  float left = glm::clamp(speed * 0.48f + 8.5f, 8.5f, 23.f);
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
  for (int more = 0, index = _pathIdx; !found && more < 4 && MoreAhead(index); ++more) {
    found = walk(ClearPoint(index, aim.point));
  }
  if (!FinalLeg()) {
    aim.point = ClampLookAheadToLineOfSight(chain[std::min(aim.segment + 1, chain.size() - 1)], aim.point);
    aim.point = OffsetIntoLane(aim);
  }
  return aim;
}

// Looks in the steps between those of the sensors; the aim moves less than a metre in one.
vec3 VKX_AICarController::ClampLookAheadToLineOfSight(vec3 corner, vec3 aim) {
  if (_fixedUpdateCounter > 0)
    for (_aimDrawnBack = 0; _aimDrawnBack < 1; _aimDrawnBack += 0.25f)
      if (!HitsRealWallObstacle(Position(), Lerp(aim, corner, _aimDrawnBack), 0.8f)) break;
  return Lerp(aim, corner, _aimDrawnBack);
}

vec3 VKX_AICarController::OffsetIntoLane(const Aim& aim) const {
  if (Time::now - raceStartLoggingTime <= 4 || std::abs(lateralLaneOffset) <= 0.08f ||
      glm::dot(aim.look, aim.look) <= 0.01f)
    return aim.point;
  const vec3 here = _racePath[size_t(_pathIdx)];
  const float bend = glm::degrees(ComputeDeflectionRad(GetPrevPathPoint(_pathIdx), here, GetNextPathPoint(_pathIdx)));
  const float offset = glm::clamp(lateralLaneOffset * (1 - Clamp01(bend / 35)), -1.4f, 1.4f);
  if (std::abs(offset) <= 0.08f) return aim.point;
  const vec3 aside = aim.point + RightOf(glm::normalize(aim.look)) * offset;
  const auto road = engine::Navigation::Nearest(aside, 1.2f);
  const bool free = road && HorizontalDist(*road, aside) < 0.5f && engine::Navigation::DistanceToEdge(*road, 3) >= 2.4f;
  return free ? vec3(aside.x, aim.point.y, aside.z) : aim.point;
}

void VKX_AICarController::Steer(vec3 aim) {
  const float angle = lastTargetAngleDeg = AngleTo(FlatDirection(aim - Position(), transform->Forward(), 0.05f));
  const float steer = std::abs(angle) < 0.7f ? 0 : glm::clamp(angle / 27 * steeringSensitivity, -1.f, 1.f);
  const float urgency = _wallAvoidUrgency;
  if (carController->direction == -1)
    steerInputTarget = -Sign(std::abs(angle) > 3 ? angle : steerInputTarget);
  else if (ignoreWaypointNow)  // a wall on the outside of a bend must not take lock away
    steerInputTarget =
        steer * rayInput > 0 && std::abs(steer) > std::abs(rayInput) ? steer : Lerp(steer, rayInput, 0.92f);
  else if (urgency > 0.15f && steer * rayInput < 0)
    steerInputTarget = Lerp(steer, rayInput, Clamp01(urgency * 1.4f));
  else
    steerInputTarget = steer + (0.6f + 0.4f * Clamp01(urgency)) * rayInput;
  steerInputTarget = glm::clamp(steerInputTarget, -1.f, 1.f);
  if (smoothedSteer)
    SteerTowards(steerInputTarget, urgency > 0.25f ? 22 : 15);
  else
    steerInput = steerInputTarget;
}

float VKX_AICarController::ComputeUnifiedCornerMaxSpeedMs(vec3 in, vec3 corner, vec3 out, float grip) {
  const vec3 a = Flat(corner - in), b = Flat(out - corner), whole = a + b;
  const float la = glm::length(a), lb = glm::length(b), turn = ComputeDeflectionRad(in, corner, out);
  if (la < 0.5f || lb < 0.5f || turn < 0.05f) return noLimit;
  float radius = la * lb * glm::length(whole) / std::max(2 * std::abs(CrossFlat(a, whole)), 0.01f) + 4.5f;
  if (la >= 28 && lb >= 28 && turn >= 0.72f)
    radius = std::min(radius, std::min({13.5f, 0.45f * la, 0.45f * lb}) / std::max(std::tan(turn / 2), 0.02f) + 5.5f);
  return std::sqrt(std::max(grip, 12.f) * radius);
}

float VKX_AICarController::SampleLiveLateralGripMs2() const {
  const float down = std::abs(Physics::gravity.y), g = down < 1 ? 9.81f : down;
  float friction = 1.95f, slip = 0;
  if (const VKX_WheelCollider* wheel = carController->FrontLeftWheelCollider.Get()) {
    const FrictionCurve& curve = wheel->wheelCollider().sideways;
    friction = glm::clamp(curve.extremumValue * curve.stiffness * 1.85f, 1.8f, 2.45f);
    if (wheel->wheelCollider().Grounded()) slip = std::abs(wheel->GroundHit().sidewaysSlip);
  }
  const float aid = carController->steerHelperLinearVelStrength > 0.05f ? 1.15f : 1;
  const float sliding = 1 - 0.18f * Clamp01((slip - 0.35f) * 2);
  return g * friction * aid * sliding * glm::clamp(cornerSpeedGripFactor, 0.88f, 1.25f);
}

float VKX_AICarController::SampleLiveBrakeDecelMs2() const {
  if (!carController || !rigid) return 15;
  const VKX_WheelCollider* wheel = carController->FrontLeftWheelCollider.Get();
  const float radius = wheel ? std::max(wheel->wheelCollider().radius, 0.2f) : 0.34f;
  return glm::clamp(std::max(carController->brakeTorque, 1500.f) * 4 / radius / std::max(rigid->mass, 800.f), 14.f,
                    19.5f);
}

// Looks along the road for bends that need braking now.
float VKX_AICarController::SlowestAhead(const Aim& aim, float speed) {
  constexpr float apart = 6.5f;
  std::vector<vec3>& scan = _speedScanChain;
  scan.assign(1, _activeSegmentCorners[aim.segment]);
  for (size_t i = aim.segment + 1; i < _activeSegmentCorners.size(); ++i)
    if (HorizontalDist(scan.back(), _activeSegmentCorners[i]) >= apart) scan.push_back(_activeSegmentCorners[i]);
  for (int more = 0, index = _pathIdx; more < 6 && MoreAhead(index); ++more) {
    const vec3 next = ClearPoint(index, scan.back());
    if (HorizontalDist(scan.back(), next) >= apart) scan.push_back(next);
  }
  float limit = noLimit;
  if (scan.size() < 3) return limit;
  const float grip = SampleLiveLateralGripMs2(), braking = SampleLiveBrakeDecelMs2();
  float distance = HorizontalDist(aim.closest, scan[1]);
  for (size_t k = 1; k + 1 < scan.size() && distance <= speed * speed / (2 * braking) + 32; ++k) {
    const float most = ComputeUnifiedCornerMaxSpeedMs(scan[k - 1], scan[k], scan[k + 1], grip);
    if (speed > most + 0.5f && distance <= (speed * speed - most * most) / (2 * braking) + 4.5f)
      limit = std::min(limit, most);
    distance += HorizontalDist(scan[k], scan[k + 1]);
  }
  return limit;
}

void VKX_AICarController::ControlSpeed(const Aim& aim, float speed) {
  if (inBrakeZone && maximumSpeedInBrakeZone > 1) {
    const float over = carController->speed - maximumSpeedInBrakeZone;
    gasInput = over > 0 ? 0.f : 1.f;
    brakeInput = Clamp01(over / 35);
    return;
  }
  float limit = SlowestAhead(aim, speed);
  if (speed > 13 && std::abs(lastTargetAngleDeg) < 16 && closestFrontObstacleDist < 7.5f)
    limit = std::min(limit, 11 + 13 * Clamp01(closestFrontObstacleDist / 7.5f));
  const float excess = speed - limit;
  gasInput = excess > 3 ? 0 : excess > 0.2f ? 0.78f - 0.53f * std::min(excess / 3, 1.f) : 1;
  brakeInput = excess > 3 ? glm::clamp((excess - 2.5f) / 13, 0.12f, 0.85f) : 0;
}

// Stops at the side of the road, one behind the other, so that those who finish later get past.
void VKX_AICarController::RunOut() {
  const float speed = carController->speed / 3.6f;
  gasInput = 0;
  brakeInput = carController->speed > 15 ? 0.35f : 1;
  if (speed < 0.5f) return SteerTowards(0, 8);
  const vec3 here = Position(), end = _racePath.back(),
             way = FlatDirection(end - GetPrevPathPoint(int(_racePath.size()) - 1), transform->Forward()),
             right = RightOf(way), middle = here - right * glm::dot(here - end, right);
  const float aside = std::max(engine::Navigation::DistanceToEdge(middle, 6) - 1.2f, 0.f);
  const auto free = [](vec3 from, vec3 along) {  // metres to the next car
    static const uint32_t cars = Layers::Mask({"Car", "AiCar", "PlayerCar"});
    const Hit hit = Physics::Sphere(from + along * 3.5f + vec3(0, 0.5f, 0), 0.9f, along, 50, cars);
    return hit ? hit.distance : nothingAhead;
  };
  if (_parkingSide == 0 && lateralLaneOffset != 0) _parkingSide = Sign(lateralLaneOffset);  // crosses nobody's way
  if (_parkingSide == 0)
    _parkingSide = free(middle + right * aside, way) >= free(middle - right * aside, way) ? 1.f : -1.f;
  const vec3 aim = middle + right * (aside * _parkingSide) + way * 10.f;
  SteerTowards(glm::clamp(AngleTo(Flat(aim - here)) / 15, -1.f, 1.f), 15);
  if (free(here, transform->Forward()) < speed * speed / 30 + 3) brakeInput = 1;
}

void VKX_AICarController::CaptureDragLaneFromCurrentPose() {
  _dragLaneOrigin = Position();
  _dragLaneForward = FlatDirection(transform->Forward(), {0, 0, 1});
}

void VKX_AICarController::NavigateDragLane() {
  rayInput = 0;
  ignoreWaypointNow = false;
  if (finishGoalTransform &&
      glm::dot(Flat(Position() - finishGoalTransform->transform->WorldPosition()), _dragLaneForward) > 30) {
    gasInput = steerInput = 0;
    brakeInput = carController->speed > 15 ? 0.35f : 1;
    return;
  }
  const float along = std::max(glm::dot(Flat(Position() - _dragLaneOrigin), _dragLaneForward), 0.f);
  const vec3 aim = _dragLaneOrigin + _dragLaneForward * (along + 45);
  steerInputTarget = glm::clamp(AngleTo(FlatDirection(aim - Position(), _dragLaneForward, 0.01f)) / 35, -0.1f, 0.1f);
  gasInput = 1;
  brakeInput = 0;
  SteerTowards(steerInputTarget, 10);
}

void VKX_AICarController::NavigateChaseTarget() {
  if (!targetChase) return Stop(false);
  const vec3 way = targetChase->transform->WorldPosition() - Position();
  gasInput = 1;
  brakeInput = 0;
  SteerTowards(glm::clamp(AngleTo(FlatDirection(way, transform->Forward(), 0.05f)) / 30, -1.f, 1.f), 12);
}

SceneObject* VKX_AICarController::GetClosestEnemy() {
  const auto away = [&](const Ref<VKX_CarControllerV3>& car) {
    return glm::distance(car->transform->WorldPosition(), Position());
  };
  std::erase_if(targetsInZone, [&](const Ref<VKX_CarControllerV3>& car) {
    return !car || !car->object->Active() || away(car) > 1.25f * detectorRadius;
  });
  const auto nearest = std::min_element(targetsInZone.begin(), targetsInZone.end(),
                                        [&](const auto& a, const auto& b) { return away(a) < away(b); });
  return nearest == targetsInZone.end() ? nullptr : (*nearest)->object;
}
