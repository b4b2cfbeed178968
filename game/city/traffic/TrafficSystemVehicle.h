#pragma once
#include "game/Game.h"

class TrafficSystemNode;

// Whoever drives when the update manager lets him.
class TrafficAgent;

// A car of the city's traffic.
class TrafficSystemVehicle : public Component {
 public:
  enum class VehicleState { NoNodeAssigned, Moving };
  VehicleState vehicleState = VehicleState::NoNodeAssigned;

  void SetNextNode(TrafficSystemNode* node);
  void Stop();
  void Kill();

  MEMBERS(TrafficSystemVehicle, Component)
};

class TrafficAgent {
 public:
  virtual ~TrafficAgent() = default;
  virtual void CommonUpdate() = 0;
  virtual TrafficSystemVehicle::VehicleState GetVehicleState() const = 0;
  virtual SceneObject* GetGameObject() const = 0;
};
