#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// A driver who pushes against something backs out of it.
constexpr float stalledSpeed = 6, stalledForward = 1.2f;    // km/h; m/s
constexpr float stalledFor = 1.15f;                         // seconds
constexpr float leastReverse = 0.65f, mostReverse = 1.45f;  // seconds
constexpr float reverseGas = 0.85f;                         // of the pedal
constexpr float reverseSpeed = 22;                          // km/h, fast enough
constexpr float freeAngle = 32, freeDistance = 6;           // degrees to the aim and metres ahead that let him drive on

// A driver who comes no nearer to the next point of the course is put back.
constexpr double helpless = 6;      // seconds
constexpr float nearer = 9;         // metres that count: a driver who scrapes along a wall gains less
constexpr float dropHeight = 0.6f;  // metres above the road
constexpr float freePlace = 5;      // metres without another car
constexpr float freeBehind = 14;    // metres, as radius, in which nobody comes from behind
constexpr int placesTried = 4;      // points of the course, backwards

// Slides and spins at speed lose their edge.
constexpr float steadyFrom = 18;                                        // km/h
constexpr float slideFrom = 2.8f, slideRange = 8.2f, slideCut = 0.18f;  // m/s; share in each step
constexpr float spinFrom = 1.25f, spinKept = 0.84f;                     // radians per second; share in each step

}  // namespace

void VKX_AICarController::StabilizeAIChassis() {
  if (!startFollowingWayPoints || !rigid || !carController) return;
  carController->ABS = true;
  if (carController->direction != 1 || carController->speed < steadyFrom) return;
  const quat rotation = transform->WorldRotation(), back = glm::inverse(rotation);
  vec3 velocity = back * rigid->Velocity(), spin = back * rigid->AngularVelocity();
  const float aside = std::abs(velocity.x);
  if (aside > slideFrom) {
    velocity.x *= 1 - slideCut * Clamp01((aside - slideFrom) / slideRange);
    rigid->SetVelocity(rotation * velocity);
  }
  if (std::abs(spin.y) > spinFrom) {
    spin.y *= spinKept;
    rigid->SetAngularVelocity(rotation * spin);
  }
}

void VKX_AICarController::Resetting() {
  if (!startFollowingWayPoints || _completedSprintRunThrough || isDragRace || !rigid) return;
  if (!ComesNearer()) ReturnToCourse();
  int& direction = carController->direction;
  if (direction == 1) {
    const float forward = (glm::inverse(transform->WorldRotation()) * rigid->Velocity()).z;
    const bool stalled = carController->speed <= stalledSpeed && forward < stalledForward && gasInput > 0.2f;
    resetTime = stalled || _pushes ? resetTime + Time::fixedStep : std::max(resetTime - 2 * Time::fixedStep, 0.f);
    if (resetTime >= stalledFor) {
      direction = -1;
      resetTime = 0;
    }
    return;
  }
  brakeInput = 0;
  // Navigation writes both pedals anew before the car gets them, so this share has no effect.
  gasInput = reverseGas;
  resetTime += Time::fixedStep;
  const bool free =
      resetTime >= leastReverse && std::abs(lastTargetAngleDeg) < freeAngle && closestFrontObstacleDist > freeDistance;
  if (resetTime >= mostReverse || free || carController->speed >= reverseSpeed) {
    direction = 1;
    resetTime = 0;
  }
}

// False once he has not come nearer to the next point of the course for too long. A long leg, a slow car or a way round
// the block are no reason: only a driver who gets nowhere needs help.
bool VKX_AICarController::ComesNearer() {
  if (_toNextPoint < _nearest - nearer) {
    _nearest = _toNextPoint;
    _nearerAt = Time::fixedNow;
  }
  return Time::fixedNow - _nearerAt < helpless;
}

// Puts the car back on the last point of the course, or one before it, where no car stands or comes from behind. When
// that has not helped, it goes to the next point: something is in the way.
void VKX_AICarController::ReturnToCourse() {
  const auto taken = [&](vec3 centre, float radius) {
    Collider* there[16];
    const int found = Physics::OverlapSphere(centre, radius, there, AllCars());
    return std::any_of(there, there + found, [&](Collider* part) { return part->Body() != rigid; });
  };
  int first = _pathIdx;
  const bool inVain = std::exchange(_returnedTowards, _pathIdx) == _pathIdx;
  if (inVain && (isCircuitLoop || first + 1 < int(_racePath.size()))) first = (first + 1) % int(_racePath.size());
  for (int i = 0, index = first; i < placesTried; ++i, --index) {
    if (index < 0) index = isCircuitLoop ? int(_racePath.size()) - 1 : 0;
    const vec3 place = GetPrevPathPoint(index);
    const vec3 way = FlatDirection(_racePath[size_t(index)] - place, transform->Forward());
    if (taken(place, freePlace) || taken(place - way * freeBehind, freeBehind)) continue;
    carController->teleportedThisUpdate = true;
    transform->SetWorldPose(place + vec3(0, dropHeight, 0), LookRotation(way));
    rigid->Halt();
    carController->direction = 1;
    resetTime = _lane = 0;
    _lastNavPathIdx = -1;
    _nearest = INFINITY;
    _nearerAt = Time::fixedNow;
    ++returns;
    return;
  }
}
