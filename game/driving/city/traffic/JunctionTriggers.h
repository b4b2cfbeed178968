#pragma once
#include "game/Game.h"

// Not used so far.

class TrafficSystemVehicle;

// For crossings without lights: a car that drives into one of these waits as long as another one stands in it, or in
// one that is linked to it. So far it only stops for one update, since each of them begins with a new `StopMoving`
// (TrafficSystemVehicle::Drive): whoever puts these into the city has to set `WaitingForTraffic` instead, and to take a
// car that leaves off the list before the first one may go.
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

// The way into a roundabout: a car that arrives waits as long as others drive past.
class TrafficSystemRoundaboutTrigger : public Component {
 public:
  float m_timeToWaitBetweenCheckes = 1;  // seconds
  float m_checkRadius = 5;               // metres around `m_checkPos`
  Ref<Transform> m_checkPos;
  bool m_checkStarted = false;

  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TrafficSystemRoundaboutTrigger, Component, m_timeToWaitBetweenCheckes, m_checkRadius, m_checkPos)

 private:
  Routine LetIn(Ref<TrafficSystemVehicle> vehicle);
  bool IsFree(const TrafficSystemVehicle* except) const;
};
