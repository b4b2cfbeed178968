#pragma once
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"

class PedestrianNode;

// A junction with traffic lights. Either one light after the other is green, or two groups of lights take turns. Cars
// that turn left across oncoming traffic get a separate phase on demand, and every few phases pedestrians may cross.
class TrafficSystemIntersection : public Component {
 public:
  using Lights = std::vector<Ref<TrafficSystemTrafficLight>>;
  using Status = TrafficSystemTrafficLight::Status;
  enum class IntersectionSystem { SINGLE, DUAL };
  // On a DUAL junction, this is SINGLE during the phase for left turns.
  IntersectionSystem m_intersectionSystem = IntersectionSystem::SINGLE;
  bool m_automatic = true;  // repeats its phases; otherwise there is one per activation
  bool m_activateOnStart = true;
  bool m_active = false;                              // its lights are changing
  Lights m_lights;                                    // in all its child objects
  Lights m_lightsA, m_lightsB;                        // the two groups
  Lights m_priorityLightQueue;                        // lights where cars wait to turn left
  bool m_lightsAGreen = true;                         // whether it is group A's turn
  int m_lightIndex = 0;                               // the light whose turn it is, on a SINGLE junction
  float m_yellowDuration = 2, m_redDuration = 2;      // seconds; all lights are red after each yellow phase
  bool m_ignoreCanFitAcrossIntersectionCheck = true;  // cars only check whether there is room behind the junction

  std::vector<Ref<PedestrianNode>> m_pedestrianNodes;  // where pedestrians wait to cross
  float m_walkDuration = 6;                            // seconds that pedestrians have to cross
  float m_dontWalkPercentage = 0.4f;                   // despite its name, the fraction in which they may start
  int m_walkSequenceMax = 4;                           // number of phases for cars between two for pedestrians
  int m_walkSequence = 0;                              // phases for cars since the last one for pedestrians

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
  Routine GreenPhase(Lights lights, bool arrows = false);
  Routine SinglePhase();
  Routine DualPhase();
  Routine PriorityPhase();
  Routine PedestrianPhase();
  void CountVehiclePhase();
  bool WalkIsDue() const;
  RoutineHandle changing;
};
