#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// A driver that pushes against something backs out of it.
constexpr float stalledSpeed = 6;                        // km/h
constexpr float stalledForward = 1.2f;                   // m/s forwards
constexpr float stalledFor = 1.15f;                      // seconds
constexpr float minReverse = 0.65f, maxReverse = 1.45f;  // seconds
constexpr float reverseThrottle = 0.85f;
constexpr float reverseSpeed = 22;  // km/h; at this speed it drives forward again
constexpr float freeAngle = 32;     // degrees to the aim, below which the car can drive forward again
constexpr float freeDistance = 6;   // metres without an obstacle ahead that it needs for that

// A car that comes no nearer to the next point of the course respawns.
constexpr double giveUpAfter = 6;   // seconds
constexpr float minProgress = 9;    // metres that count as progress; a car that scrapes along a wall gains less
constexpr float dropHeight = 0.6f;  // metres above the road
constexpr float freeAround = 5;     // metres around the place without another car
constexpr float freeBehind = 14;    // metres: radius of the free area behind it, so that no car runs into this one
constexpr int placesTried = 4;      // points of the course, backwards

// Slides and spins at speed are damped.
constexpr float steadyFrom = 18;    // km/h
constexpr float slideFrom = 2.8f;   // m/s sideways
constexpr float slideRange = 8.2f;  // additional m/s at which `slideCut` applies in full
constexpr float slideCut = 0.18f;   // fraction of the sideways speed that is lost per step
constexpr float spinFrom = 1.25f;   // radians per second
constexpr float spinKept = 0.84f;   // fraction of the spin that is kept per step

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

// Gets a stuck car going again: it reverses for a moment, and respawns if it still makes no progress.
void VKX_AICarController::Resetting() {
  if (!startFollowingWayPoints || _completedSprintRunThrough || isDragRace || !rigid) return;
  if (!IsMakingProgress()) RespawnOnCourse();
  int& direction = carController->direction;
  if (direction == 1) {
    const float forward = (glm::inverse(transform->WorldRotation()) * rigid->Velocity()).z;
    const bool stalled = carController->speed <= stalledSpeed && forward < stalledForward && gasInput > 0.2f;
    resetTime = stalled || _isBlocked ? resetTime + Time::fixedStep : std::max(resetTime - 2 * Time::fixedStep, 0.f);
    if (resetTime >= stalledFor) {
      direction = -1;
      resetTime = 0;
    }
    return;
  }
  brakeInput = 0;
  // Navigation() sets both pedals again before the car gets them. But RaceSpeed.cpp reads them too, and doesn't pull a
  // car forward that is backing out.
  gasInput = reverseThrottle;
  resetTime += Time::fixedStep;
  const bool free =
      resetTime >= minReverse && std::abs(lastTargetAngleDeg) < freeAngle && closestFrontObstacleDist > freeDistance;
  if (resetTime >= maxReverse || free || carController->speed >= reverseSpeed) {
    direction = 1;
    resetTime = 0;
  }
}

// Returns false if the car hasn't come nearer to the next point of the course for too long. Long legs, slow cars and
// detours are no reason: only a car that gets nowhere needs help.
bool VKX_AICarController::IsMakingProgress() {
  if (_distanceToNext < _nearestSoFar - minProgress) {
    _nearestSoFar = _distanceToNext;
    _lastProgress = Time::fixedNow;
  }
  return Time::fixedNow - _lastProgress < giveUpAfter;
}

// Respawns the car at the last point of the course that it passed, or at an earlier one, where no other car is near or
// comes from behind. If that hasn't helped before, something is in the way, and it respawns at the next point.
void VKX_AICarController::RespawnOnCourse() {
  const auto taken = [&](vec3 centre, float radius) {
    Collider* there[16];
    const int found = Physics::OverlapSphere(centre, radius, there, AllCars());
    return std::any_of(there, there + found, [&](Collider* part) { return part->Body() != rigid; });
  };
  int first = _pathIdx;
  const bool alreadyTried = _returnedTowards == _pathIdx;
  if (alreadyTried && (isCircuitLoop || first + 1 < int(_racePath.size()))) first = (first + 1) % int(_racePath.size());
  for (int i = 0, index = first; i < placesTried; ++i, --index) {
    if (index < 0) index = isCircuitLoop ? int(_racePath.size()) - 1 : 0;
    const vec3 position = GetPrevPathPoint(index);
    const vec3 way = FlatDirection(_racePath[index] - position, transform->Forward());
    if (taken(position, freeAround) || taken(position - way * freeBehind, freeBehind)) continue;
    carController->teleportedThisUpdate = true;
    transform->SetWorldPose(position + vec3(0, dropHeight, 0), LookRotation(way));
    rigid->Halt();
    carController->direction = 1;
    resetTime = _lane = 0;
    _lastNavPathIdx = -1;
    _nearestSoFar = INFINITY;
    _lastProgress = Time::fixedNow;
    _returnedTowards = _pathIdx;
    ++respawns;
    return;
  }
}
