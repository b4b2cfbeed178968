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

constexpr float aboard = 1.2f;  // m² to the car's middle

// Round a corner of the car if he stands before or behind it.
Spline WayToDoor(vec3 here, const Transform& car) {
  constexpr float door = 1.2f, clear = 1.6f, corner = 2.6f;  // metres from the car's middle
  const vec3 from = glm::inverse(car.WorldRotation()) * (here - car.WorldPosition());
  const float side = from.x < 0 ? -1 : 1;
  std::vector<vec3> way{here};
  const auto add = [&](float aside, float ahead) {
    const vec3 place = car.WorldPosition() + car.WorldRotation() * vec3(side * aside, 0, ahead);
    way.emplace_back(place.x, here.y, place.z);
  };
  if (std::abs(from.z) > corner && std::abs(from.x) < std::abs(from.z)) add(clear, std::copysign(corner, from.z));
  add(door, 0);
  return Spline(way);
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

void PassengerRiding::ShowBodyAt(vec3 place, quat heading) {
  for (const auto& body : passenger->passengerMeshes)
    if (body && body->Active()) body->transform->SetWorldPose(place, heading);
}

void PassengerRiding::ShowOnWay() {
  if (way.Length() <= 0) return;
  const float left = glm::distance(passenger->transform->WorldPosition(), targetPos);
  const float done = way.Length() * Clamp01((distance - left) / std::max(distance - std::sqrt(aboard), 0.01f));
  const vec3 ahead = way.Direction(done);
  ShowBodyAt(way.At(done), LookRotation({ahead.x, 0, ahead.z}));
}

void PassengerRiding::Enter() {
  if (!passenger->carTransform) return;
  ChangeAnimation(AnimState::Running);
  const vec3 here = passenger->transform->WorldPosition(), car = passenger->carTransform->WorldPosition();
  targetPos = {car.x, here.y, car.z};
  Face(targetPos);
  const vec3 beside = glm::inverse(passenger->carTransform->WorldRotation()) * (here - car);
  LookAside(beside.x > 0 ? -boardingSeen : boardingSeen);
  way = WayToDoor(here, *passenger->carTransform);
  distance = glm::distance(here, targetPos);
  Log("Car is in {0}, passenger is in {1}, direction for {2}", ground::PlaceText(car), ground::PlaceText(here),
      ground::PlaceText(targetPos - here));
}

void PassengerRiding::Execute() {
  if (!isApproaching) return;
  const vec3 before = passenger->transform->WorldPosition();
  StepTo(targetPos, speed * Time::delta);
  if (SquaredApart(before, targetPos) >= aboard) return ShowOnWay();
  isApproaching = false;
  ShowBodyAt(passenger->transform->WorldPosition(), passenger->transform->WorldRotation());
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
