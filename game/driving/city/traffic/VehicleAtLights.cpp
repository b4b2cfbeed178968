// How a traffic car behaves at junctions with traffic lights.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/TrafficSystemIntersection.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

using DriveSide = TrafficSystem::DriveSide;
using Status = TrafficSystemTrafficLight::Status;

// Accepts only one light at a time, and no other for a while, since all lights of a junction are close together.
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

// A car that has to stop on a junction would block the traffic from the other sides.
bool TrafficSystemVehicle::HasRoomBehindJunction() const {
  constexpr float roomNeeded = 7;     // metres along the lane, before and behind `exit`
  constexpr float laneHalfWidth = 2;  // metres to the side
  const TrafficSystemNode* exit = m_nextNode.Get();
  if (IsTurning())  // skip the nodes of the turn
    while (exit && exit->Parent == m_nextNode->Parent)
      exit = exit->IsConnected() ? exit->m_connectedNodes.front().Get() : nullptr;
  if (exit && !exit->m_connectedChangeLaneNodes.empty()) return true;  // the car hasn't chosen its direction yet
  const TrafficSystemNode* next = exit && exit->IsConnected() ? exit->m_connectedNodes.front().Get() : nullptr;
  if (!next) return true;
  const vec3 start = exit->transform->WorldPosition();
  const vec3 direction = ground::Unit(next->transform->WorldPosition() - start);
  return std::ranges::none_of(_allVehicles, [&](const auto& other) {
    if (!other || other == this || !other->IsStopped()) return false;
    const vec3 there = other->transform->WorldPosition() - start;
    const float along = glm::dot(there, direction);
    return std::abs(along) < roomNeeded && ground::FlatLength(there - direction * along) < laneHalfWidth;
  });
}

bool TrafficSystemVehicle::MayEnterJunction() const {
  if (TrafficLight->m_status == Status::RED || !HasRoomBehindJunction()) return false;
  constexpr bool onlyStationary = false;
  return TrafficLight->IgnoreCanFitAcrossIntersectionCheck() ||
         (!CanSeeVehicleViaSphere(onlyStationary) && CanFitAcrossIntersection());
}

// Whether the car turns left while oncoming traffic has green, too.
bool TrafficSystemVehicle::MustGiveWay() const {
  const TrafficSystemIntersection* junction = TrafficLight->m_intersection.Get();
  return IsTurningIntoIncomingTraffic() && junction &&
         junction->m_intersectionSystem == TrafficSystemIntersection::IntersectionSystem::DUAL;
}

void TrafficSystemVehicle::MoveThroughIntersection() {
  const TrafficSystemTrafficLight& light = *TrafficLight;
  VehicleHit = nullptr;  // the car would have stopped already if one were directly in front
  if (!MayEnterJunction()) {
    StopMoving = true;
    return;
  }
  const float toLine = light.DistanceToLine(transform->WorldPosition());
  if (light.m_status == Status::GREEN) {
    // In a queue, the light may change before the car gets there, so it keeps checking up to the stop line.
    constexpr float leadTime = 0.3f, tolerance = 0.5f;  // seconds, metres
    if (toLine <= m_velocity * leadTime + tolerance || MustGiveWay()) DriveThroughLights();
    return;
  }
  // If the car entered late in the yellow phase, or slowly, it would still be on the junction when the others start.
  m_trafficLightYellowEnterDurationTimer += Time::delta;
  const float yellowTime = std::max(m_trafficLightYellowEnterDurationTimer, light.SecondsInStatus());
  const bool inTime =
      !light.m_intersection || toLine <= m_velocity * (light.m_intersection->m_yellowDuration - yellowTime);
  if (inTime && yellowTime <= m_trafficLightYellowEnterDuration)
    DriveThroughLights();
  else
    StopMoving = true;
}

void TrafficSystemVehicle::DriveThroughLights() {
  m_trafficLightYellowEnterDurationTimer = 0;
  TrafficSystemIntersection* junction = TrafficLight->m_intersection.Get();
  if (!junction)
    return LogWarning(
        "Traffic System Traffic Light is missing a parent intersection! See the example traffic system intersection "
        "and the structure setup as this is what you need to mimic");
  StopMoving = MustGiveWay();
  if (StopMoving)
    junction->AddToPriorityLightQueue(TrafficLight.Get());  // queues again, since the car may have missed its phase
  else
    TrafficLight = nullptr;
}
