#pragma once
#include "game/Game.h"

// Something that drives through the city when the TrafficAgentUpdateManager lets it.
class TrafficAgent {
 public:
  enum class VehicleState { NoNodeAssigned, Moving };

  virtual ~TrafficAgent() = default;
  virtual void CommonUpdate() = 0;  // one step
  virtual VehicleState GetVehicleState() const = 0;
  virtual SceneObject* GetGameObject() const = 0;  // what is switched on and off; none once it is destroyed
};
