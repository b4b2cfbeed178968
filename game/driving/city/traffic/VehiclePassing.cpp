// How a traffic car passes a stationary drivable car in its lane: it waits a moment, sounds its horn once, and uses the
// lane to the left as soon as that is free. If it can't pass, it is removed when the player can't notice. At a traffic
// light it only waits.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

namespace {

// Metres to the lane on the left. This suits all streets well enough: `driven` in content/city/streets.json has the
// exact positions of their lanes.
constexpr float leftLaneOffset = 4.5f;
constexpr float returnDistance = 4;  // metres from the centre of the passed car to where it may return to its lane
// Seconds. A car that has stood still for longer than `parkedAfter` is passed at once.
constexpr float honkAfter = 4, passAfter = 5, removeAfter = 25, parkedAfter = 10;

// Whether the traffic light beyond a junction node has turned green recently enough for a car that is passing on the
// other lane. Such a car misses the trigger of the light, so this has to be checked in advance.
bool IsLightGreen(const TrafficSystemNode& junctionNode, vec3 ahead) {
  constexpr float maxDistance = 35;      // metres from the node to the light
  constexpr float maxGreenTime = 4;      // seconds since it turned green
  constexpr float sameDirection = 0.9f;  // cosine between the car's direction and that of the light
  for (const TrafficSystemTrafficLight* light : FindAll<TrafficSystemTrafficLight>()) {
    const vec3 there = light->transform->WorldPosition() - junctionNode.transform->WorldPosition();
    if (glm::length(there) > maxDistance || glm::dot(light->transform->Forward(), ahead) < sameDirection) continue;
    return light->m_status == TrafficSystemTrafficLight::Status::GREEN && light->m_timeSinceGreen < maxGreenTime;
  }
  return true;
}

}  // namespace

// Waits behind a drivable car that has stopped, and then starts to pass it. Returns whether the way is free.
bool TrafficSystemVehicle::PassWhenHeldUp() {
  const DrivableCar* car = FindDrivableCarAhead().car;
  if (!car) {
    heldUp = 0;
    return true;
  }
  if (car->stoppedFor == 0 || TrafficLight || CrashDetected || !m_nextNode) return false;
  const float previousTime = heldUp;
  heldUp += Time::delta;
  const bool isParked = car->stoppedFor > parkedAfter;
  if (previousTime < honkAfter && heldUp >= honkAfter && !isParked) PlaySoundHorn();  // only once
  if ((isParked || heldUp > passAfter) && TryPassing(*car)) return true;
  if (heldUp > removeAfter && !killPending) Kill();
  return false;
}

// Only starts if the lane continues ahead and the other lane is free.
bool TrafficSystemVehicle::TryPassing(const DrivableCar& car) {
  constexpr float returnLength = 9;  // metres in which the car returns to its lane
  constexpr float fromBehind = 12;   // metres behind the car that must be free, too
  constexpr float oncoming = 45;     // metres after its return, where only moving cars matter
  const vec3 position = transform->WorldPosition() + m_offsetPosVal, back = transform->Forward() * fromBehind;
  const float needed = glm::distance(car.position, position) + returnDistance + halfLength + returnLength;
  std::vector<vec3> way{position - back, position};
  std::vector<Ref<TrafficSystemNode>> nodes;
  float length = 0;
  for (TrafficSystemNode* node = m_nextNode.Get(); length < needed; node = node->m_connectedNodes.front().Get()) {
    if (!node || node->m_connectedNodes.size() != 1) return false;
    if (!node->m_connectedChangeLaneNodes.empty() && !IsLightGreen(*node, transform->Forward())) return false;
    length += glm::distance(node->transform->WorldPosition(), way.back());
    way.push_back(node->transform->WorldPosition());
    nodes.push_back(node);
  }
  const vec3 direction = ground::Unit(way.back() - way[way.size() - 2]);
  way.back() -= direction * (length - needed);  // where the car is back in its lane
  way.push_back(way.back() + direction * oncoming);
  if (!IsLeftLaneFree(way)) return false;
  pass = {car.position, position};
  m_nodeToPathToRoute = std::move(nodes);  // so that the car doesn't turn off while it is passing
  m_nodeToPathToRouteIndex = 1;            // it is already on the way to the first node
  return true;
}

// Whether nobody is on the lane to the left of `way`. On its last leg, far ahead, only moving cars matter.
bool TrafficSystemVehicle::IsLeftLaneFree(const std::vector<vec3>& way) const {
  constexpr float laneHalfWidth = 1.9f;  // metres
  const auto isOnLane = [&](vec3 point, bool moves) {
    const size_t legs = way.size() - (moves ? 1 : 2);
    for (size_t i = 0; i < legs; ++i) {
      const vec3 beside = ground::LeftOf(way[i + 1] - way[i]) * leftLaneOffset;
      const vec3 from = Flat(way[i] + beside), to = Flat(way[i + 1] + beside), position = Flat(point);
      if (glm::distance(position, Lerp(from, to, FractionAlong(position, from, to))) < laneHalfWidth) return true;
    }
    return false;
  };
  for (const auto& other : _allVehicles)
    if (other && other != this && isOnLane(other->transform->WorldPosition(), !other->IsStopped())) return false;
  for (const DrivableCar& other : drivableCars)
    for (const float end : {-DrivableCar::extraLength, DrivableCar::extraLength})
      if (isOnLane(other.position + other.forward * end, other.stoppedFor == 0)) return false;
  return true;
}

// Returns the point to steer for: first ahead on the other lane, then on its own. Once the car is back in its lane,
// this resets `pass`.
vec3 TrafficSystemVehicle::ContinuePass() {
  constexpr float ahead = 3;      // metres from the car to the target
  constexpr float inLane = 0.3f;  // metres from the middle of its lane, within which it has returned
  const vec3 here = transform->WorldPosition() + m_offsetPosVal;
  vec3 node = m_nextNode->transform->WorldPosition();
  if (ground::FlatDot(node - here, node - pass->from) <= 0) {  // the car is past this node
    pass->from = node;
    if (TrafficSystemNode* next = m_nextNode->GetNextNode(*this, true)) SetNextNode(next);
    node = m_nextNode->transform->WorldPosition();
  }
  const vec3 way = ground::Unit(node - pass->from), left = ground::LeftOf(way);
  const float along = glm::dot(here - pass->from, way), aside = ground::FlatDot(here - pass->from, left);
  const bool past = ground::FlatDot(here - pass->car, way) > returnDistance + halfLength;
  const vec3 target = pass->from + way * (along + ahead) + left * (past ? 0 : leftLaneOffset);
  if (past && std::abs(aside) < inLane) pass.reset();
  return target;
}
