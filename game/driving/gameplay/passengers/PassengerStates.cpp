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

// From behind, the car would hide who gets in.
constexpr float boardingSeen = 62;  // degrees
void LookAside(float degrees) {
  VKX_Camera* camera = CarManager::Instance()->carCam.Get();
  if (camera && camera->cameraMode == CameraMode::TPS) camera->orbitX = degrees;
}

constexpr float hasLeft = 2;  // m² to where he runs from the car

// To the rear door on his side, round a corner of the car if he stands before or behind it.
std::vector<vec3> WayToDoor(vec3 here, const Transform& car) {
  constexpr float door = 1.2f, behind = -0.7f, clear = 1.6f, corner = 2.6f;  // metres from the car's middle
  const vec3 from = glm::inverse(car.WorldRotation()) * (here - car.WorldPosition());
  const float side = from.x < 0 ? -1 : 1;
  std::vector<vec3> way{here};
  const auto add = [&](float aside, float ahead) {
    const vec3 place = car.WorldPosition() + car.WorldRotation() * vec3(side * aside, 0, ahead);
    way.emplace_back(place.x, here.y, place.z);
  };
  if (std::abs(from.z) > corner && std::abs(from.x) < std::abs(from.z)) add(clear, std::copysign(corner, from.z));
  add(door, behind);
  return way;
}

// Along the car until he is past it: whoever has a dog has it between himself and the car.
std::vector<vec3> WayFromDoor(vec3 here, vec3 ends, const Transform& car) {
  constexpr float past = 3.2f;  // metres ahead of the car's middle
  const vec3 ahead = Flat(car.Forward());
  return {here, here + ahead * (past - glm::dot(here - car.WorldPosition(), ahead)), ends};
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

Transform* PassengerRunning::Body() const {
  for (const auto& body : passenger->passengerMeshes)
    if (body && body->Active()) return body->transform;
  return nullptr;
}

void PassengerRunning::SetOff(const std::vector<vec3>& round) {
  way = Spline(round);
  distance = glm::distance(passenger->transform->WorldPosition(), targetPos);
  if (VKX_Camera* camera = CarManager::Instance()->carCam.Get()) camera->companion = Body();
}

bool PassengerRunning::Arrives(float metres, float within) {
  const vec3 before = passenger->transform->WorldPosition(), left = before - targetPos;
  StepTo(targetPos, metres);
  const bool arrived = glm::dot(left, left) < within;
  Transform* body = Body();
  if (!body) return arrived;
  const vec3 here = passenger->transform->WorldPosition();
  const float run = distance - glm::distance(here, targetPos), all = distance - std::sqrt(within);
  const float done = way.Length() * Clamp01(run / std::max(all, 0.01f));
  const vec3 ahead = way.Direction(done);
  if (arrived || way.Length() <= 0)
    body->SetWorldPose(here, passenger->transform->WorldRotation());
  else
    body->SetWorldPose(way.At(done), LookRotation({ahead.x, 0, ahead.z}));
  return arrived;
}

void PassengerRiding::Enter() {
  if (!passenger->carTransform) return;
  ChangeAnimation(AnimState::Running);
  const vec3 here = passenger->transform->WorldPosition(), car = passenger->carTransform->WorldPosition();
  targetPos = {car.x, here.y, car.z};
  Face(targetPos);
  const vec3 beside = glm::inverse(passenger->carTransform->WorldRotation()) * (here - car);
  LookAside(beside.x > 0 ? -boardingSeen : boardingSeen);
  SetOff(WayToDoor(here, *passenger->carTransform));
  Log("Car is in {0}, passenger is in {1}, direction for {2}", ground::PlaceText(car), ground::PlaceText(here),
      ground::PlaceText(targetPos - here));
}

void PassengerRiding::Execute() {
  constexpr float aboard = 1.2f;  // m² to the car's middle
  if (!isApproaching || !Arrives(speed * Time::delta, aboard)) return;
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
  const vec3 ends = targetPos + glm::normalize(here - targetPos) * std::sqrt(hasLeft);
  SetOff(WayFromDoor(here, ends, *passenger->carTransform));
}

void PassengerLeaving::Execute() {
  constexpr float celebration = 4;  // seconds
  if (!isLeaving || !Arrives(speed * Time::delta, hasLeft)) return;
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
