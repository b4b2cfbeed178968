#pragma once
#include "game/city/traffic/TrafficSystemVehicle.h"

// Lets traffic cars drive, only those near the player, so that their number costs little.
class TrafficAgentUpdateManager : public Component {
 public:
  static TrafficAgentUpdateManager* Instance();  // none while no city is loaded

  bool IsgameStarted() const { return isgameStarted; }
  void SetIsgameStarted(bool started);
  void AddAgent(TrafficAgent* agent);
  void RemoveAgent(TrafficAgent* agent);
  void DeactivateAllAgents();
  void ClearAgentsNearPosition(vec3 position, float radius);
  void InitAllTrafficVehicles();
  void SpawnTrafficForMission(SceneObject* car, const std::vector<Ref<SceneObject>>& waypoints,
                              std::optional<vec3> goal, float clearStartRadius, float density);

  MEMBERS(TrafficAgentUpdateManager, Component)

 private:
  bool isgameStarted = false;
};
