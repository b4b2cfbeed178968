#include "engine/navigation/Navigation.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// After the finish
constexpr float runOutBrake = 0.35f;  // brake input
constexpr float fullBrakeBelow = 15;  // km/h; below, the car brakes fully

// Steering: the angle to the aim that needs full lock, in degrees, and the rate, which is multiplied by the missing
// steering per second.
constexpr float parkingLock = 15, parkingRate = 15, straightensRate = 8;
constexpr float dragLock = 35, dragRate = 10;
constexpr float chaseLock = 30, chaseRate = 12;

// Parking at the side of the road after the finish
constexpr float kerbDistance = 1.2f;  // metres from the edge of the road
constexpr float parkingSight = 50;    // metres that are checked for free road
constexpr float parkingBraking = 15;  // m/s²
constexpr float parkingGap = 3;       // metres to the car in front
constexpr float nearEnough = 0.2f;    // metres from the parking line
constexpr float sidewaysSpeed = 3;    // m/s
constexpr float nose = 3.5f;          // metres from the middle of the car to where the check begins
constexpr float lookHeight = 0.5f;    // metres above the road
constexpr float carRadius = 0.9f;     // metres of room that a car needs to each side
constexpr float widestHalf = 6;       // metres from the middle of the road within which its edge is searched for
constexpr float parkingAim = 10;      // metres ahead on the parking line
constexpr float parkedBelow = 0.5f;   // m/s
constexpr float throttleToSide = 0.3f;

// On a drag strip
constexpr float dragRunOut = 30;  // metres beyond the finish, after which the driver brakes
constexpr float dragAim = 45;     // metres ahead in the lane
constexpr float maxDragSteer = 0.1f;

}  // namespace

// Parks at the side of the road, one car behind the other, so that later finishers get past.
void VKX_AICarController::ParkAfterFinish() {
  const float speed = carController->speed / 3.6f;
  gasInput = 0;
  brakeInput = carController->speed > fullBrakeBelow ? runOutBrake : 1;
  const vec3 here = Position(), end = _racePath.back();
  const vec3 way = FlatDirection(end - GetPrevPathPoint(int(_racePath.size()) - 1), transform->Forward());
  const vec3 right = RightOf(way), middle = here - right * glm::dot(here - end, right);  // of the road, beside the car
  const float aside = std::max(engine::Navigation::DistanceToEdge(middle, widestHalf) - kerbDistance, 0.f);
  const auto metresToNextCar = [](vec3 from, vec3 along) {
    const vec3 start = from + along * nose + vec3(0, lookHeight, 0);
    const Hit hit = Physics::Sphere(start, carRadius, along, parkingSight, AllCars());
    return hit ? hit.distance : nothingAhead;
  };
  // Parks on its own side of the road, so that it crosses no other car's path, or else on the emptier one.
  if (_parkingSide == 0 && lateralLaneOffset != 0) _parkingSide = std::copysign(1.f, lateralLaneOffset);
  if (_parkingSide == 0) {
    const float roomRight = metresToNextCar(middle + right * aside, way);
    _parkingSide = roomRight >= metresToNextCar(middle - right * aside, way) ? 1.f : -1.f;
  }
  const vec3 position = middle + right * (aside * _parkingSide);
  const float room = metresToNextCar(here, transform->Forward());
  const bool inTheWay = HorizontalDist(here, position) > nearEnough && room > parkingGap;
  if (speed < parkedBelow && !inTheWay) return SteerTowards(0, straightensRate);
  const vec3 aim = position + way * parkingAim;
  SteerTowards(glm::clamp(AngleTo(Flat(aim - here)) / parkingLock, -1.f, 1.f), parkingRate);
  if (room < speed * speed / (2 * parkingBraking) + parkingGap) brakeInput = 1;
  if (inTheWay && speed < sidewaysSpeed) {  // it braked for the car ahead before it reached the side
    brakeInput = 0;
    gasInput = throttleToSide;
  }
}

void VKX_AICarController::CaptureDragLaneFromCurrentPose() {
  _dragLaneOrigin = Position();
  _dragLaneForward = FlatDirection(transform->Forward(), {0, 0, 1});
}

void VKX_AICarController::NavigateDragLane() {
  rayInput = 0;
  ignoreWaypointNow = false;
  if (finishGoalTransform &&
      glm::dot(Flat(Position() - finishGoalTransform->transform->WorldPosition()), _dragLaneForward) > dragRunOut) {
    gasInput = steerInput = 0;
    brakeInput = carController->speed > fullBrakeBelow ? runOutBrake : 1;
    return;
  }
  const float along = std::max(glm::dot(Flat(Position() - _dragLaneOrigin), _dragLaneForward), 0.f);
  const vec3 aim = _dragLaneOrigin + _dragLaneForward * (along + dragAim);
  const float angle = AngleTo(FlatDirection(aim - Position(), _dragLaneForward, 0.01f));
  steerInputTarget = glm::clamp(angle / dragLock, -maxDragSteer, maxDragSteer);
  gasInput = 1;
  brakeInput = 0;
  SteerTowards(steerInputTarget, dragRate);

  if (_line.empty()) return;
  const float speed = carController->speed / 3.6f;
  const RoadPlace here = FindSelf();
  ReactToCars(here, RoomAhead(here), speed);
  KeepPace(speed);
  KeepDistance(speed);
}

void VKX_AICarController::NavigateChaseTarget() {
  if (!targetChase) return Stop(false);
  const vec3 way = targetChase->transform->WorldPosition() - Position();
  gasInput = 1;
  brakeInput = 0;
  const float angle = AngleTo(FlatDirection(way, transform->Forward(), 0.05f));
  SteerTowards(glm::clamp(angle / chaseLock, -1.f, 1.f), chaseRate);
}

SceneObject* VKX_AICarController::GetClosestEnemy() {
  const auto away = [&](const Ref<VKX_CarControllerV3>& car) {
    return glm::distance(car->transform->WorldPosition(), Position());
  };
  std::erase_if(targetsInZone, [&](const Ref<VKX_CarControllerV3>& car) {
    return !car || !car->object->Active() || away(car) > 1.25f * detectorRadius;
  });
  const auto nearest = std::ranges::min_element(targetsInZone, {}, away);
  return nearest == targetsInZone.end() ? nullptr : (*nearest)->object;
}
