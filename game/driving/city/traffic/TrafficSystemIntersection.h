#pragma once
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"

class PedestrianNode;

// A crossing whose lights change: either one light after the other is green, or two groups take turns. Cars that turn
// left across the others get a phase of their own when they ask for it, and now and then people may cross.
class TrafficSystemIntersection : public Component {
 public:
  using Lights = std::vector<Ref<TrafficSystemTrafficLight>>;
  using Status = TrafficSystemTrafficLight::Status;
  enum class IntersectionSystem { SINGLE, DUAL };
  // A DUAL one counts as SINGLE while cars that turn left have their phase.
  IntersectionSystem m_intersectionSystem = IntersectionSystem::SINGLE;
  bool m_automatic = true;                            // goes on for ever, else once each time it is activated
  bool m_activateOnStart = true, m_active = false;    // active: its lights are changing
  Lights m_lights;                                    // all below it
  Lights m_lightsA, m_lightsB;                        // the two groups
  Lights m_priorityLightQueue;                        // where somebody waits to turn left
  bool m_lightsAGreen = true;                         // whose turn it is
  int m_lightIndex = 0;                               // the same, for lights one by one
  float m_yellowDuration = 2, m_redDuration = 2;      // seconds; all are red after each yellow
  bool m_ignoreCanFitAcrossIntersectionCheck = true;  // cars enter even where they may not get across

  std::vector<Ref<PedestrianNode>> m_pedestrianNodes;     // where people wait to cross
  float m_walkDuration = 6, m_dontWalkPercentage = 0.4f;  // seconds for them, and the share in which they may set off
  int m_walkSequenceMax = 4, m_walkSequence = 0;          // phases of cars between two of theirs

  void FindAllLights();
  void Refresh() { FindAllLights(); }
  void ActivateLights();
  void AddToPriorityLightQueue(TrafficSystemTrafficLight* a_light);
  void Walk();
  void DontWalk();

  void OnCreate() override { FindAllLights(); }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(TrafficSystemIntersection, Component, m_intersectionSystem, m_automatic, m_activateOnStart, m_lightsA,
          m_lightsB, m_lightsAGreen, m_lightIndex, m_yellowDuration, m_redDuration,
          m_ignoreCanFitAcrossIntersectionCheck, m_pedestrianNodes, m_walkDuration, m_dontWalkPercentage,
          m_walkSequenceMax)

 private:
  Routine ActivateLightsAuto();
  Routine ActivateLightsManually();
  Routine LetGo(Lights lights, bool arrows);
  Routine SinglePhase();
  Routine DualPhase();
  Routine PriorityPhase();
  Routine PedestrianPhase();
  void CountVehiclePhase();
  bool WalkIsDue() const;
  RoutineHandle changing;
};
