// How a traffic car gets past a driven car that stands in its lane: it waits a moment, honks once, and takes the lane
// to the left when that is free. If it can't, it is removed as soon as nobody looks.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

namespace {

// Metres to the lane on the left, about right for all kinds of streets: `driven` in content/city/streets.json says
// where their lanes are.
constexpr float toTheLeft = 4.5f;
constexpr float beyond = 4;  // metres from the middle of the passed car to where it may come back
// Seconds. A car that has stood for longer than `wellKnown` is passed at once.
constexpr float honksAfter = 4, passesAfter = 5, patience = 25, wellKnown = 10;

// Whether the light beyond a node where cars choose is green for a car that passes on the other lane. There the car
// misses the light's trigger, so it has to ask.
bool LetsPass(const TrafficSystemNode& chooses, vec3 ahead) {
  constexpr float before = 35, inTime = 4;  // metres, seconds of the green
  constexpr float sameWay = 0.9f;           // cosine between his way and that of the cars that the light is for
  for (const TrafficSystemTrafficLight* light : FindAll<TrafficSystemTrafficLight>()) {
    const vec3 there = light->transform->WorldPosition() - chooses.transform->WorldPosition();
    if (glm::length(there) > before || glm::dot(light->transform->Forward(), ahead) < sameWay) continue;
    return light->m_status == TrafficSystemTrafficLight::Status::GREEN && light->m_timeSinceGreen < inTime;
  }
  return true;
}

}  // namespace

// Whether it need not stop for any driven car.
bool TrafficSystemVehicle::GetsPastDrivenCar() {
  const DrivenCar* inLane = nullptr;
  if (RoomToDrivenCars(&inLane) == INFINITY) {
    heldUp = 0;
    return true;
  }
  if (!inLane || inLane->standsFor == 0 || TrafficLight || CrashDetected || !m_nextNode) return false;
  const float before = heldUp;
  heldUp += Time::delta;
  const bool stays = inLane->standsFor > wellKnown;
  if (before < honksAfter && heldUp >= honksAfter && !stays) PlaySoundHorn();
  if ((stays || heldUp > passesAfter) && BeginToPass(*inLane)) return true;
  if (heldUp > patience && !killed) Kill();
  return false;
}

// Only where its lane leads on ahead, and nobody comes along the other one.
bool TrafficSystemVehicle::BeginToPass(const DrivenCar& car) {
  constexpr float comesBack = 9, fromBehind = 12, oncoming = 45, lane = 1.9f;  // metres
  const vec3 place = transform->WorldPosition() + m_offsetPosVal, back = transform->Forward() * fromBehind;
  const float needed = glm::distance(car.place, place) + beyond + halfLength + comesBack;
  std::vector<vec3> way{place - back, place};
  std::vector<Ref<TrafficSystemNode>> nodes;
  float length = 0;
  for (TrafficSystemNode* node = m_nextNode.Get(); length < needed; node = node->m_connectedNodes.front().Get()) {
    if (!node || node->m_connectedNodes.size() != 1) return false;
    if (!node->m_connectedChangeLaneNodes.empty() && !LetsPass(*node, transform->Forward())) return false;
    length += glm::distance(node->transform->WorldPosition(), way.back());
    way.push_back(node->transform->WorldPosition());
    nodes.push_back(node);
  }
  const vec3 last = ground::Unit(way.back() - way[way.size() - 2]);
  way.back() -= last * (length - needed);
  way.push_back(way.back() + last * oncoming);

  // On the last leg, far ahead, only a car that moves matters.
  const auto inTheWay = [&](vec3 other, bool moves) {
    for (size_t i = 0; i + (moves ? 1 : 2) < way.size(); ++i) {
      const vec3 beside = ground::LeftOf(way[i + 1] - way[i]) * toTheLeft;
      const vec3 from = Flat(way[i] + beside), to = Flat(way[i + 1] + beside), place = Flat(other);
      if (glm::distance(place, Lerp(from, to, ShareOfLeg(place, from, to))) < lane) return true;
    }
    return false;
  };
  for (const auto& other : _allVehicles)
    if (other && other != this && inTheWay(other->transform->WorldPosition(), !other->IsStopped())) return false;
  for (const DrivenCar& other : drivenCars)
    if (other.id != car.id && inTheWay(other.place, other.standsFor == 0)) return false;
  pass = {car.place, place};
  m_nodeToPathToRoute = std::move(nodes);  // it does not turn off meanwhile
  m_nodeToPathToRouteIndex = 1;            // it is on the way to the first one already
  return true;
}

// The point to steer for: ahead on the other lane, then on its own.
vec3 TrafficSystemVehicle::WayPast() {
  constexpr float ahead = 3, inLane = 0.3f;  // metres
  const vec3 here = transform->WorldPosition() + m_offsetPosVal;
  vec3 node = m_nextNode->transform->WorldPosition();
  if (ground::FlatDot(node - here, node - pass->from) <= 0) {
    pass->from = node;
    if (TrafficSystemNode* next = m_nextNode->GetNextNode(*this, true)) SetNextNode(next);
    node = m_nextNode->transform->WorldPosition();
  }
  const vec3 way = ground::Unit(node - pass->from), left = ground::LeftOf(way);
  const float along = glm::dot(here - pass->from, way), aside = ground::FlatDot(here - pass->from, left);
  const bool past = ground::FlatDot(here - pass->car, way) > beyond + halfLength;
  const vec3 target = pass->from + way * (along + ahead) + left * (past ? 0 : toTheLeft);
  if (past && std::abs(aside) < inLane) pass.reset();
  return target;
}
