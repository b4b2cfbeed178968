#pragma once
#include "game/Game.h"

class TrafficSystemVehicle;

// All traffic cars of the city.
class TrafficSystem : public Component {
 public:
  enum class RoadType { LANES_0, LANES_1, LANES_2, LANES_MULTI, OFFRAMP, CHANGE_LANE };
  enum class DriveSide { RIGHT, LEFT };
  static TrafficSystem* Instance();  // none while no city is loaded

  void InstantiateTrafficVehicles();
  void ClearAllRegisteredVehicle();
  void ResetTrafficVehicles();
  void ResetAndRespawnTraffic();
  void SpawnTrafficVehicles();
  void ClearTrafficNearPosition(vec3 position, float radius);

  MEMBERS(TrafficSystem, Component)
};
