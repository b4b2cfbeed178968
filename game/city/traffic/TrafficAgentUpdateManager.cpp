#include "game/city/traffic/TrafficAgentUpdateManager.h"

REGISTER(TrafficAgentUpdateManager)
TrafficAgentUpdateManager* TrafficAgentUpdateManager::Instance() {
  NotBuilt("TrafficAgentUpdateManager::Instance");
  return {};
}
void TrafficAgentUpdateManager::SetIsgameStarted(bool) { NotBuilt("TrafficAgentUpdateManager::SetIsgameStarted"); }
void TrafficAgentUpdateManager::AddAgent(TrafficAgent*) { NotBuilt("TrafficAgentUpdateManager::AddAgent"); }
void TrafficAgentUpdateManager::RemoveAgent(TrafficAgent*) { NotBuilt("TrafficAgentUpdateManager::RemoveAgent"); }
void TrafficAgentUpdateManager::DeactivateAllAgents() { NotBuilt("TrafficAgentUpdateManager::DeactivateAllAgents"); }
void TrafficAgentUpdateManager::ClearAgentsNearPosition(vec3, float) {
  NotBuilt("TrafficAgentUpdateManager::ClearAgentsNearPosition");
}
void TrafficAgentUpdateManager::InitAllTrafficVehicles() {
  NotBuilt("TrafficAgentUpdateManager::InitAllTrafficVehicles");
}
void TrafficAgentUpdateManager::SpawnTrafficForMission(SceneObject*, const std::vector<Ref<SceneObject>>&,
                                                       std::optional<vec3>, float, float) {
  NotBuilt("TrafficAgentUpdateManager::SpawnTrafficForMission");
}
