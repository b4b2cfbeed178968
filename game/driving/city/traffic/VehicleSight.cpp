// How a traffic car detects other traffic cars.
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/traffic/TrafficSystemNode.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

namespace {

constexpr float aheadCosine = 0.7f;  // cosine of the largest angle from the heading that still counts as ahead

}  // namespace

void TrafficSystemVehicle::WatchAllVehicles() {
  _allVehicles.clear();
  for (TrafficSystemVehicle* vehicle : FindAll<TrafficSystemVehicle>()) _allVehicles.push_back(vehicle);
}

bool TrafficSystemVehicle::IsInFront(vec3 originPoint, vec3 pointToCheck, float maxDistance, vec3 direction,
                                     float directionThreshold) const {
  const vec3 offset = pointToCheck - originPoint;
  const float distance = glm::length(offset);
  return distance <= maxDistance && glm::dot(offset, direction) >= directionThreshold * distance;
}

bool TrafficSystemVehicle::IsAhead(const TrafficSystemVehicle& other, float reach) const {
  const vec3 from = transform->WorldPosition() + m_vehicleCheckOffset, there = other.transform->WorldPosition();
  // Each car checks all others, and most are far away. For those, Forward() would take too long.
  return glm::distance(from, there) <= reach && IsInFront(from, there, reach, transform->Forward(), aheadCosine);
}

bool TrafficSystemVehicle::VehicleIsOnSameSide(const TrafficSystemVehicle* a_vehicle) const {
  return a_vehicle && a_vehicle->m_nextNode && m_nextNode && a_vehicle->side == side;
}

void TrafficSystemVehicle::CheckAhead() {
  const TrafficSystemNode& next = *m_nextNode;
  const bool mayOvertake = next.IsHighway() && next.IsHighwayChangeLaneAccepted() && m_vehicleCheckOvertakeOnHighway &&
                           m_nodeHighwaySearch != m_nextNode;
  if (mayOvertake)
    HandleOnHighway();
  else
    HandleNotOnHighway(m_vehicleCheckDist);
  if (!VehicleHit && m_enableVehicleCheckMid)  // a second check, which only finds more if its range is longer
    HandleNotOnHighway(m_vehicleCheckRadius * m_vehicleCheckRadiusMid + m_vehicleCheckDist - m_vehicleCheckDistMid);
}

// Stops for a car directly in front, and checks again after a moment.
void TrafficSystemVehicle::HandleNotOnHighway(float reach) {
  VehicleHit = nullptr;
  for (const auto& other : _allVehicles) {
    if (!other || other == this || other->VehicleHit == this || !IsAhead(*other, reach)) continue;
    StopMoving = true;
    VehicleHit = other;
    m_waitTimer = 0;
    m_velocityMax = other->m_velocityMax;
    m_waitTime = Random::Range(m_waitTimeMin, m_waitTimeMax);
  }
}

// Decides at random, once for each car ahead, whether to overtake it.
void TrafficSystemVehicle::HandleOnHighway() {
  VehicleHit = nullptr;
  static const uint32_t layer = Layers::Mask({"TrafficSystem"});
  const Hit hit =
      Physics::Sphere(transform->WorldPosition() + m_vehicleCheckOffset, m_vehicleCheckRadiusOvertakeHighwayOnly,
                      transform->Forward(), m_vehicleCheckDistOvertakeHighwayOnly, layer);
  TrafficSystemVehicle* ahead = hit ? hit.collider->object->Get<TrafficSystemVehicle>() : nullptr;
  if (ahead && ahead != this && ahead->VehicleHit != this && m_previousVehicleToTryOvertaking != ahead) {
    m_previousVehicleToTryOvertaking = ahead;
    if (Random::Value() <= m_randomChanceToOvertake)
      if (TrafficSystemNode* faster = m_nextNode->GetNextNodeHighway()) {
        SetNextNode(faster);
        m_nodeHighwaySearch = m_nextNode;
      }
  }
  HandleNotOnHighway(m_vehicleCheckDist);  // stops if a car is still too close
}

TrafficSystemVehicle* TrafficSystemVehicle::CanSeeVehicleViaRay(bool a_checkVehicleIsMoving) const {
  if (m_trafficLightDetection != TrafficLightDetection::RAY_TRACE &&
      m_trafficLightDetection != TrafficLightDetection::RAY_AND_CAPSULE)
    return nullptr;
  for (const auto& other : _allVehicles)
    if (other && other != this && other->object->Active() && VehicleIsOnSameSide(other.Get()) &&
        IsAhead(*other, m_vehicleCheckDistRay) && (!a_checkVehicleIsMoving || other->IsStopped()))
      return other.Get();
  return nullptr;
}

bool TrafficSystemVehicle::CanSeeVehicleViaSphere(bool a_checkVehicleIsMoving) const {
  if (m_trafficLightDetection != TrafficLightDetection::CAPSULE_CAST &&
      m_trafficLightDetection != TrafficLightDetection::RAY_AND_CAPSULE)
    return false;
  for (const auto& other : _allVehicles)
    if (other && other != this && other->object->Active() && other->VehicleHit != this &&
        IsAhead(*other, m_vehicleCheckDistAtLightsCapsule))
      return !a_checkVehicleIsMoving || other->IsStopped();
  return false;
}

bool TrafficSystemVehicle::CanFitAcrossIntersection() const {
  if (m_trafficLightDetection == TrafficLightDetection::NONE ||
      m_trafficLightDetection == TrafficLightDetection::CAPSULE_CAST)
    return true;
  return std::none_of(_allVehicles.begin(), _allVehicles.end(), [this](const auto& other) {
    return other && other != this && other->VehicleHit != this && other->IsStopped() &&
           VehicleIsOnSameSide(other.Get()) && IsAhead(*other, m_vehicleCheckDistAtLightsCapsule);
  });
}
