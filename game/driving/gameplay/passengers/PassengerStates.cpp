#include "game/driving/gameplay/passengers/PassengerStates.h"

#include "engine/physics/Collider.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"

REGISTER(PassengerWaiting)
REGISTER(PassengerRunning)
REGISTER(PassengerRiding)
REGISTER(PassengerLeaving)
REGISTER(PassengerDodging)

namespace {

constexpr float boardingAngle = 62;  // degrees
// Moves the camera to the side. From behind, the car would hide a passenger who is getting in.
void LookAside(float degrees) {
  VKX_Camera* camera = CarManager::Instance()->carCam.Get();
  if (camera && camera->cameraMode == CameraMode::TPS) camera->orbitX = degrees;
}

constexpr float squaredLeavingRange = 2;  // m²; a passenger this close to the target has left the car

// Leads to the rear door on the passenger's side, if necessary around a corner of the car.
std::vector<vec3> PathToDoor(vec3 here, const Transform& car) {
  constexpr float doorAside = 1.2f;   // metres to the side of the car's centre
  constexpr float doorAhead = -0.7f;  // metres ahead of the car's centre; the rear door is behind it
  constexpr float clearAside = 1.6f;  // metres to the side, with room to run past the car
  constexpr float corner = 2.6f;      // metres from the centre to the front or rear corners
  const vec3 inCarSpace = glm::inverse(car.WorldRotation()) * (here - car.WorldPosition());
  const float side = inCarSpace.x < 0 ? -1 : 1;
  std::vector<vec3> path{here};
  const auto add = [&](float aside, float ahead) {
    const vec3 worldPoint = car.WorldPosition() + car.WorldRotation() * vec3(side * aside, 0, ahead);
    path.emplace_back(worldPoint.x, here.y, worldPoint.z);
  };
  if (std::abs(inCarSpace.z) > corner && std::abs(inCarSpace.x) < std::abs(inCarSpace.z))
    add(clearAside, std::copysign(corner, inCarSpace.z));
  add(doorAside, doorAhead);
  return path;
}

// Leads straight along the car until the passenger is past it. Otherwise the passenger's dog would run through the car.
std::vector<vec3> PathFromDoor(vec3 here, vec3 end, const Transform& car) {
  constexpr float past = 3.2f;  // metres ahead of the car's centre
  const vec3 ahead = Flat(car.Forward());
  return {here, here + ahead * (past - glm::dot(here - car.WorldPosition(), ahead)), end};
}

}  // namespace

void PassengerWaiting::Enter() { nextGesture = Time::now; }

// Not a routine, because that would end when the passenger is hidden during another ride.
void PassengerWaiting::Execute() {
  constexpr float gestureTime = 2;  // seconds
  if (Time::now < nextGesture) return;
  nextGesture = Time::now + gestureTime;
  ChangeAnimation(Random::Chance(0.5f) ? AnimState::Idle : AnimState::Waving);
}

void PassengerWaiting::OnTriggerEnter(Collider& other) {
  if (IsPlayersCar(other) && passenger && passenger->State() == PassengerState::Waiting)
    ChangeState(PassengerState::Dodging);
}

Transform* PassengerRunning::Body() const {
  for (const auto& body : passenger->passengerMeshes)
    if (body && body->Active()) return body->transform;
  return nullptr;
}

void PassengerRunning::StartRunning(const std::vector<vec3>& bodyPath) {
  path = Spline(bodyPath);
  distance = glm::distance(passenger->transform->WorldPosition(), targetPos);
  if (VKX_Camera* camera = CarManager::Instance()->carCam.Get()) camera->companion = Body();
}

bool PassengerRunning::AdvanceToTarget(float metres, float squaredRange) {
  const vec3 before = passenger->transform->WorldPosition(), fromTarget = before - targetPos;
  StepTo(targetPos, metres);
  const bool arrived = glm::dot(fromTarget, fromTarget) < squaredRange;
  Transform* body = Body();
  if (!body) return arrived;
  const vec3 here = passenger->transform->WorldPosition();
  const float covered = distance - glm::distance(here, targetPos), total = distance - std::sqrt(squaredRange);
  const float bodyDistance = path.Length() * Clamp01(covered / std::max(total, 0.01f));
  const vec3 ahead = path.Direction(bodyDistance);
  if (arrived || path.Length() <= 0)
    body->SetWorldPose(here, passenger->transform->WorldRotation());
  else
    body->SetWorldPose(path.At(bodyDistance), LookRotation({ahead.x, 0, ahead.z}));
  return arrived;
}

void PassengerRiding::Enter() {
  if (!passenger->carTransform) return;
  ChangeAnimation(AnimState::Running);
  const vec3 here = passenger->transform->WorldPosition(), car = passenger->carTransform->WorldPosition();
  targetPos = {car.x, here.y, car.z};
  Face(targetPos);
  const vec3 offsetInCar = glm::inverse(passenger->carTransform->WorldRotation()) * (here - car);
  LookAside(offsetInCar.x > 0 ? -boardingAngle : boardingAngle);
  StartRunning(PathToDoor(here, *passenger->carTransform));
  Log("Car is in {0}, passenger is in {1}, direction for {2}", ground::PositionText(car), ground::PositionText(here),
      ground::PositionText(targetPos - here));
}

void PassengerRiding::Execute() {
  constexpr float squaredBoardingRange = 1.2f;  // squared distance to the car's centre, in m²
  if (!isApproaching) return;
  isApproaching = !AdvanceToTarget(speed * Time::delta, squaredBoardingRange);
  if (isApproaching) return;
  LookAside(0);
  GameplayManager::Instance()->MissionStart();
  passenger->object->SetActive(false);
}

void PassengerLeaving::Enter() {
  constexpr float ahead = 7.071068f;  // metres
  if (!passenger->carTransform) return;
  const vec3 here = passenger->transform->WorldPosition();
  carPos = passenger->carTransform->WorldPosition();
  targetPos = carPos + passenger->carTransform->Forward() * ahead;
  targetPos.y = here.y;  // stay on the road
  Log("Car is in {0}, passenger is in {1}, heading for {2}", ground::PositionText(carPos), ground::PositionText(here),
      ground::PositionText(targetPos));
  Face(targetPos);
  ChangeAnimation(AnimState::Running);
  const vec3 end = targetPos + glm::normalize(here - targetPos) * std::sqrt(squaredLeavingRange);
  StartRunning(PathFromDoor(here, end, *passenger->carTransform));
}

void PassengerLeaving::Execute() {
  constexpr float celebration = 4;  // seconds
  if (!isLeaving) return;
  isLeaving = !AdvanceToTarget(speed * Time::delta, squaredLeavingRange);
  if (isLeaving) return;
  Face(carPos);
  ChangeAnimation(AnimState::Celebrating);
  Destroy(passenger->object, celebration);
}

void PassengerDodging::Enter() { ChangeAnimation(AnimState::Dodging1); }

void PassengerDodging::Execute() {
  constexpr float aside = 10;  // metres to the car's right
  if (!carTransform) return;
  const vec3 here = passenger->transform->WorldPosition(), right = carTransform->Right();
  const vec3 target(here.x + aside * right.x, here.y, here.z + aside * right.z);
  Face(target);
  StepTo(target, speed * Time::delta);
}

void PassengerDodging::OnTriggerStay(Collider& other) {
  if (IsPlayersCar(other)) carTransform = other.object->transform;
}

void PassengerDodging::OnTriggerExit(Collider& other) {
  if (IsPlayersCar(other) && passenger && passenger->State() == PassengerState::Dodging)
    ChangeState(PassengerState::Waiting);
}
