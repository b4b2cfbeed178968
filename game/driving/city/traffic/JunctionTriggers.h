#pragma once
#include "game/Game.h"

// Not used so far.

class TrafficSystemVehicle;

// For junctions without traffic lights: a car that enters one of these triggers waits while another car stands in it,
// or in a linked one. Two things have to change before the city can use them. They have to set `WaitingForTraffic`,
// because each update resets `StopMoving` (TrafficSystemVehicle::Drive). And a car that leaves has to be removed from
// the list before the first one may go.
class TrafficSystemAwarenessTrigger : public Component {
 public:
  std::vector<Ref<TrafficSystemAwarenessTrigger>> m_linkedTriggers;
  std::vector<Ref<TrafficSystemVehicle>> m_vehiclesInTrigger;

  void ClearAwarenessTriggers() { m_linkedTriggers.clear(); }
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(TrafficSystemAwarenessTrigger, Component, m_linkedTriggers)

 private:
  bool HoldsStopped(const TrafficSystemVehicle* except) const;
};

// The entry of a roundabout: an arriving car waits until no others are driving past.
class TrafficSystemRoundaboutTrigger : public Component {
 public:
  float m_timeToWaitBetweenCheckes = 1;  // seconds
  float m_checkRadius = 5;               // metres around `m_checkPos`
  Ref<Transform> m_checkPos;
  bool m_checkStarted = false;

  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TrafficSystemRoundaboutTrigger, Component, m_timeToWaitBetweenCheckes, m_checkRadius, m_checkPos)

 private:
  Routine HoldUntilFree(Ref<TrafficSystemVehicle> vehicle);
  bool IsFree(const TrafficSystemVehicle* except) const;
};
