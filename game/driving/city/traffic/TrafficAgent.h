#pragma once
#include "game/Game.h"

// A vehicle that the TrafficAgentUpdateManager drives through the city.
class TrafficAgent {
 public:
  enum class VehicleState { NoNodeAssigned, Moving };

  virtual ~TrafficAgent() = default;
  virtual void CommonUpdate() = 0;  // drives one step
  virtual VehicleState GetVehicleState() const = 0;
  virtual SceneObject* GetGameObject() const = 0;  // the object to activate and deactivate; null once it is destroyed
};
