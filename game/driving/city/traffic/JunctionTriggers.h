#pragma once
#include "game/Game.h"

// Triggers that hold back traffic cars at roundabouts and at junctions without lights. Not used so far.

class TrafficSystemVehicle;

// At a junction: a car that enters this trigger waits while another one stands in it, or in a linked one. Doesn't work
// yet: each update resets `StopMoving`, so it has to set `WaitingForTraffic` instead. And when a car leaves, that car
// may be the one that is told to drive on.
class TrafficSystemAwarenessTrigger : public Component {
 public:
  std::vector<Ref<TrafficSystemAwarenessTrigger>> m_linkedTriggers;
  std::vector<Ref<TrafficSystemVehicle>> m_vehiclesInTrigger;

  void ClearAwarenessTriggers() { m_linkedTriggers.clear(); }
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(TrafficSystemAwarenessTrigger, Component, m_linkedTriggers)

 private:
  bool HasStoppedCar(const TrafficSystemVehicle* except) const;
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
