#include "game/driving/city/traffic/JunctionTriggers.h"

#include "engine/physics/Physics.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

REGISTER(TrafficSystemAwarenessTrigger)
REGISTER(TrafficSystemRoundaboutTrigger)

bool TrafficSystemAwarenessTrigger::HasStoppedCar(const TrafficSystemVehicle* except) const {
  return std::ranges::any_of(m_vehiclesInTrigger,
                             [&](const auto& vehicle) { return vehicle && vehicle != except && vehicle->IsStopped(); });
}

void TrafficSystemAwarenessTrigger::OnTriggerEnter(Collider& other) {
  TrafficSystemVehicle* vehicle = other.object->Get<TrafficSystemVehicle>();
  if (!vehicle) return;
  const auto blocked = [&](const auto& trigger) { return trigger && trigger->HasStoppedCar(vehicle); };
  if (HasStoppedCar(vehicle) || std::ranges::any_of(m_linkedTriggers, blocked)) vehicle->StopMoving = true;
  m_vehiclesInTrigger.push_back(vehicle);
}

// Lets the first car in each linked trigger drive on. If they are all empty, lets the first one here drive on.
void TrafficSystemAwarenessTrigger::OnTriggerExit(Collider& other) {
  TrafficSystemVehicle* vehicle = other.object->Get<TrafficSystemVehicle>();
  if (!vehicle || m_vehiclesInTrigger.empty()) return;
  const auto letFirstGo = [](const TrafficSystemAwarenessTrigger& trigger) {
    if (trigger.m_vehiclesInTrigger.empty()) return false;
    if (const auto& first = trigger.m_vehiclesInTrigger.front()) first->StopMoving = false;
    return true;
  };
  bool released = false;
  for (const auto& trigger : m_linkedTriggers) released |= trigger && letFirstGo(*trigger);
  if (!released) letFirstGo(*this);
  std::erase_if(m_vehiclesInTrigger, [&](const auto& inside) { return !inside || inside == vehicle; });
}

void TrafficSystemRoundaboutTrigger::OnTriggerEnter(Collider& other) {
  TrafficSystemVehicle* vehicle = other.object->Get<TrafficSystemVehicle>();
  if (!vehicle || m_checkStarted) return;
  m_checkStarted = true;
  Run(HoldUntilFree(vehicle));
}

bool TrafficSystemRoundaboutTrigger::IsFree(const TrafficSystemVehicle* except) const {
  if (!m_checkPos) return true;
  Collider* found[32];
  const int count = Physics::OverlapSphere(m_checkPos->WorldPosition(), m_checkRadius, found);
  return std::none_of(found, found + count, [&](const Collider* collider) {
    const auto* vehicle = collider->object->GetInParents<TrafficSystemVehicle>();
    return vehicle && vehicle != except;
  });
}

Routine TrafficSystemRoundaboutTrigger::HoldUntilFree(Ref<TrafficSystemVehicle> vehicle) {
  while (vehicle && !IsFree(vehicle.Get())) {
    vehicle->WaitingForTraffic = true;
    co_await Seconds(m_timeToWaitBetweenCheckes);
  }
  if (vehicle) vehicle->WaitingForTraffic = false;
  co_await NextFrame();
  m_checkStarted = false;
}
