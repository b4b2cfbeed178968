#include "game/driving/gameplay/passengers/PassengerStates.h"

#include "engine/physics/Collider.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"

REGISTER(PassengerWaiting)
REGISTER(PassengerRiding)
REGISTER(PassengerLeaving)
REGISTER(PassengerDodging)

namespace {

float SquaredApart(vec3 a, vec3 b) { return glm::dot(a - b, a - b); }

// From behind, the car would hide who gets in.
constexpr float boardingSeen = 62;  // degrees
void LookAside(float degrees) {
  VKX_Camera* camera = CarManager::Instance()->carCam.Get();
  if (camera && camera->cameraMode == CameraMode::TPS) camera->orbitX = degrees;
}

}  // namespace

void PassengerWaiting::Enter() {
  Run([this]() -> Routine {
    constexpr float each = 2;  // seconds
    for (;;) {
      ChangeAnimation(Random::Chance(0.5f) ? AnimState::Idle : AnimState::Waving);
      co_await Seconds(each);
    }
  });
}

void PassengerWaiting::Exit() { StopRoutines(); }

void PassengerWaiting::OnTriggerEnter(Collider& other) {
  if (IsPlayersCar(other) && passenger && passenger->State() == PassengerState::Waiting)
    ChangeState(PassengerState::Dodging);
}

void PassengerRiding::Enter() {
  if (!passenger->carTransform) return;
  ChangeAnimation(AnimState::Running);
  const vec3 here = passenger->transform->WorldPosition(), car = passenger->carTransform->WorldPosition();
  targetPos = {car.x, here.y, car.z};
  Face(targetPos);
  const vec3 beside = glm::inverse(passenger->carTransform->WorldRotation()) * (here - car);
  LookAside(beside.x > 0 ? -boardingSeen : boardingSeen);
  Log("Car is in {0}, passenger is in {1}, direction for {2}", ground::PlaceText(car), ground::PlaceText(here),
      ground::PlaceText(targetPos - here));
}

void PassengerRiding::Execute() {
  constexpr float aboard = 1.2f;  // m²
  if (!isApproaching) return;
  const vec3 before = passenger->transform->WorldPosition();
  StepTo(targetPos, speed * Time::delta);
  if (SquaredApart(before, targetPos) >= aboard) return;
  isApproaching = false;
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
  targetPos.y = here.y;  // he stays on the road
  Log("Car is in {0}, passenger is in {1}, heading for {2}", ground::PlaceText(carPos), ground::PlaceText(here),
      ground::PlaceText(targetPos));
  Face(targetPos);
  ChangeAnimation(AnimState::Running);
}

void PassengerLeaving::Execute() {
  constexpr float arrived = 2;      // m²
  constexpr float celebration = 4;  // seconds
  if (!isLeaving) return;
  const vec3 before = passenger->transform->WorldPosition();
  StepTo(targetPos, speed * Time::delta);
  if (SquaredApart(before, targetPos) >= arrived) return;
  isLeaving = false;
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
