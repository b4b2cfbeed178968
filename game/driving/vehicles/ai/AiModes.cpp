#include "engine/navigation/Navigation.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

// After the finish
constexpr float rollsBrake = 0.35f;  // of the pedal
constexpr float standsFrom = 15;     // km/h, below which he brakes fully

// Steering. Full lock is for an angle to the aim, in degrees; the rate is the share of the way to it in a second.
constexpr float parkingLock = 15, parkingRate = 15, straightensRate = 8;
constexpr float dragLock = 35, dragRate = 10;
constexpr float chaseLock = 30, chaseRate = 12;

// At the side of the road behind the finish
constexpr float kerbDistance = 1.2f;  // metres from the edge of the road
constexpr float parkingSight = 50;    // metres that he looks for a free place
constexpr float parkingBraking = 15;  // m/s²
constexpr float parkingGap = 3;       // metres to the car in front
constexpr float nearEnough = 0.2f;    // metres from the line where he parks
constexpr float rollsAside = 3;       // m/s
constexpr float nose = 3.5f;          // metres before the middle of his car, where he begins to look
constexpr float lookHeight = 0.5f;    // metres above the road, where he looks
constexpr float carRadius = 0.9f;     // metres of room that he needs to each side
constexpr float widestHalf = 6;       // metres from the middle of the road within which he looks for its edge
constexpr float parkingAim = 10;      // metres ahead on the line where he parks
constexpr float parked = 0.5f;        // m/s
constexpr float gasToSide = 0.3f;     // of the pedal

// On a drag strip
constexpr float runOnBehindDrag = 30;  // metres
constexpr float dragAim = 45;          // metres ahead in his lane
constexpr float mostDragSteer = 0.1f;

}  // namespace

// Stops at the side of the road, one behind the other, so that those who finish later get past.
void VKX_AICarController::RunOut() {
  const float speed = carController->speed / 3.6f;
  gasInput = 0;
  brakeInput = carController->speed > standsFrom ? rollsBrake : 1;
  const vec3 here = Position(), end = _racePath.back();
  const vec3 way = FlatDirection(end - GetPrevPathPoint(int(_racePath.size()) - 1), transform->Forward());
  const vec3 right = RightOf(way), middle = here - right * glm::dot(here - end, right);  // of the road, beside him
  const float aside = std::max(engine::Navigation::DistanceToEdge(middle, widestHalf) - kerbDistance, 0.f);
  const auto free = [](vec3 from, vec3 along) {  // metres to the next car
    const vec3 before = from + along * nose + vec3(0, lookHeight, 0);
    const Hit hit = Physics::Sphere(before, carRadius, along, parkingSight, AllCars());
    return hit ? hit.distance : nothingAhead;
  };
  if (_parkingSide == 0 && lateralLaneOffset != 0)
    _parkingSide = std::copysign(1.f, lateralLaneOffset);  // crosses nobody's way
  if (_parkingSide == 0)
    _parkingSide = free(middle + right * aside, way) >= free(middle - right * aside, way) ? 1.f : -1.f;
  const vec3 place = middle + right * (aside * _parkingSide);
  const float room = free(here, transform->Forward());
  const bool inTheWay = HorizontalDist(here, place) > nearEnough && room > parkingGap;
  if (speed < parked && !inTheWay) return SteerTowards(0, straightensRate);
  const vec3 aim = place + way * parkingAim;
  SteerTowards(glm::clamp(AngleTo(Flat(aim - here)) / parkingLock, -1.f, 1.f), parkingRate);
  if (room < speed * speed / (2 * parkingBraking) + parkingGap) brakeInput = 1;
  if (inTheWay && speed < rollsAside) {  // he braked for the car ahead before he was at the side
    brakeInput = 0;
    gasInput = gasToSide;
  }
}

void VKX_AICarController::CaptureDragLaneFromCurrentPose() {
  _dragLaneOrigin = Position();
  _dragLaneForward = FlatDirection(transform->Forward(), {0, 0, 1});
}

void VKX_AICarController::NavigateDragLane() {
  rayInput = 0;
  ignoreWaypointNow = false;
  if (finishGoalTransform && glm::dot(Flat(Position() - finishGoalTransform->transform->WorldPosition()),
                                      _dragLaneForward) > runOnBehindDrag) {
    gasInput = steerInput = 0;
    brakeInput = carController->speed > standsFrom ? rollsBrake : 1;
    return;
  }
  const float along = std::max(glm::dot(Flat(Position() - _dragLaneOrigin), _dragLaneForward), 0.f);
  const vec3 aim = _dragLaneOrigin + _dragLaneForward * (along + dragAim);
  const float angle = AngleTo(FlatDirection(aim - Position(), _dragLaneForward, 0.01f));
  steerInputTarget = glm::clamp(angle / dragLock, -mostDragSteer, mostDragSteer);
  gasInput = 1;
  brakeInput = 0;
  SteerTowards(steerInputTarget, dragRate);

  if (_line.empty()) return;
  const float speed = carController->speed / 3.6f;
  const RoadPlace here = FindMyself();
  MindCars(here, RoomAhead(here), 0, speed);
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
  const auto nearest = std::min_element(targetsInZone.begin(), targetsInZone.end(),
                                        [&](const auto& a, const auto& b) { return away(a) < away(b); });
  return nearest == targetsInZone.end() ? nullptr : (*nearest)->object;
}
