// A traffic car at a crossing with lights.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/TrafficSystemIntersection.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

using DriveSide = TrafficSystem::DriveSide;
using Status = TrafficSystemTrafficLight::Status;

// One light at a time, and none for a while after it: the lights of the same crossing are all around.
void TrafficSystemVehicle::AssignTrafficLight(TrafficSystemTrafficLight* a_trafficLight) {
  if (m_trafficLightCoolDown > m_trafficLightCoolDownMax) TrafficLight = a_trafficLight;
  m_trafficLightCoolDown = 0;
}

bool TrafficSystemVehicle::IsTurning() const {
  return m_nextNode && m_nextNode->m_roadType == TrafficSystem::RoadType::CHANGE_LANE;
}
bool TrafficSystemVehicle::IsTurningLeft() const { return IsTurning() && m_nextNode->m_driveSide == DriveSide::LEFT; }
bool TrafficSystemVehicle::IsTurningRight() const { return IsTurning() && m_nextNode->m_driveSide == DriveSide::RIGHT; }
bool TrafficSystemVehicle::IsTurningIntoIncomingTraffic() const {
  return TrafficLight && IsTurningLeft() && !TrafficLight->m_turnLeftAnytime;
}

// A car that has to stop on a crossing holds up those that come from its other sides.
bool TrafficSystemVehicle::HasRoomBehindCrossing() const {
  constexpr float room = 7, lane = 2;  // metres
  const TrafficSystemNode* first = m_nextNode.Get();
  if (IsTurning())
    while (first && first->Parent == m_nextNode->Parent)
      first = first->IsConnected() ? first->m_connectedNodes.front().Get() : nullptr;
  if (first && !first->m_connectedChangeLaneNodes.empty()) return true;  // it has not chosen yet
  const TrafficSystemNode* second = first && first->IsConnected() ? first->m_connectedNodes.front().Get() : nullptr;
  if (!second) return true;
  const vec3 begins = first->transform->WorldPosition();
  const vec3 way = ground::Unit(second->transform->WorldPosition() - begins);
  return std::ranges::none_of(_allVehicles, [&](const auto& other) {
    if (!other || other == this || !other->IsStopped()) return false;
    const vec3 there = other->transform->WorldPosition() - begins;
    const float along = glm::dot(there, way);
    return std::abs(along) < room && ground::FlatLength(there - way * along) < lane;
  });
}

void TrafficSystemVehicle::MoveThroughIntersection() {
  const TrafficSystemTrafficLight& light = *TrafficLight;
  const bool always = light.IgnoreCanFitAcrossIntersectionCheck();
  const bool blocked = CanSeeVehicleViaSphere(false);  // asked in any case: it also forgets `VehicleHit`
  if (light.m_status == Status::RED || !HasRoomBehindCrossing() ||
      (!always && (blocked || !CanFitAcrossIntersection()))) {
    StopMoving = true;
    return;
  }
  const float toLine = light.DistanceToLine(transform->WorldPosition());
  if (light.m_status == Status::GREEN) {
    // In a queue the light may change before the car gets there, so it watches the light up to the line.
    constexpr float shortly = 0.3f, atLine = 0.5f;  // seconds, metres
    const bool givesWay =
        IsTurningIntoIncomingTraffic() && light.m_intersection &&
        light.m_intersection->m_intersectionSystem == TrafficSystemIntersection::IntersectionSystem::DUAL;
    if (toLine <= m_velocity * shortly + atLine || givesWay) DriveThroughLights();
    return;
  }
  // A car that comes late in the yellow, or slowly, would be on the crossing when the others start.
  m_trafficLightYellowEnterDurationTimer += Time::delta;
  const float yellowFor = std::max(m_trafficLightYellowEnterDurationTimer, light.SecondsInStatus());
  const bool inTime =
      !light.m_intersection || toLine <= m_velocity * (light.m_intersection->m_yellowDuration - yellowFor);
  if (inTime && yellowFor <= m_trafficLightYellowEnterDuration)
    DriveThroughLights();
  else
    StopMoving = true;
}

void TrafficSystemVehicle::DriveThroughLights() {
  m_trafficLightYellowEnterDurationTimer = 0;
  TrafficSystemIntersection* crossing = TrafficLight->m_intersection.Get();
  if (!crossing)
    return LogWarning(
        "Traffic System Traffic Light is missing a parent intersection! See the example traffic system intersection "
        "and the structure setup as this is what you need to mimic");
  if (crossing->m_intersectionSystem == TrafficSystemIntersection::IntersectionSystem::DUAL &&
      IsTurningIntoIncomingTraffic()) {
    StopMoving = true;
    crossing->AddToPriorityLightQueue(TrafficLight.Get());  // again: the car may have missed its phase
    return;
  }
  TrafficLight = nullptr;
  StopMoving = false;
}
