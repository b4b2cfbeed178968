#include "game/city/traffic/TrafficSystem.h"

REGISTER(TrafficSystem)
TrafficSystem* TrafficSystem::Instance() {
  NotBuilt("TrafficSystem::Instance");
  return {};
}
void TrafficSystem::InstantiateTrafficVehicles() { NotBuilt("TrafficSystem::InstantiateTrafficVehicles"); }
void TrafficSystem::ClearAllRegisteredVehicle() { NotBuilt("TrafficSystem::ClearAllRegisteredVehicle"); }
void TrafficSystem::ResetTrafficVehicles() { NotBuilt("TrafficSystem::ResetTrafficVehicles"); }
void TrafficSystem::ResetAndRespawnTraffic() { NotBuilt("TrafficSystem::ResetAndRespawnTraffic"); }
void TrafficSystem::SpawnTrafficVehicles() { NotBuilt("TrafficSystem::SpawnTrafficVehicles"); }
void TrafficSystem::ClearTrafficNearPosition(vec3, float) { NotBuilt("TrafficSystem::ClearTrafficNearPosition"); }
