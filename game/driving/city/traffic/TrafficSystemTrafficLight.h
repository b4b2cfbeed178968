#pragma once
#include "game/Game.h"

class TrafficSystemIntersection;

// The light for cars that approach a junction on one street. Its object is beyond the junction and faces in their
// direction of travel. Its trigger covers their lanes, before the stop line.
class TrafficSystemTrafficLight : public Component {
 public:
  enum class Status { GREEN, YELLOW, RED };
  Status m_status = Status::GREEN;
  float m_greenDuration = 5;  // seconds; if several lights are green together, the first one's value counts
  Ref<SceneObject> m_lightRed, m_lightYellow, m_lightGreen;
  Ref<SceneObject> m_lightRedArrow, m_lightYellowArrow, m_lightGreenArrow;  // for left turns in a separate phase
  Ref<TrafficSystemIntersection> m_intersection;                            // if not set, found in its parents
  float m_timeSinceGreen = 0;                                               // 0 while it is not green
  bool m_turnLeftAnytime = false;                                           // no separate phase for left turns
  float line = 0;  // metres from the light back to the middle of the first waiting car

  void SetStatus(Status a_status, bool a_useLightArrows);
  bool IgnoreCanFitAcrossIntersectionCheck() const;
  float DistanceToLine(vec3 position) const;  // along the street
  float SecondsInStatus() const { return float(Time::now - changedAt); }

  void OnCreate() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TrafficSystemTrafficLight, Component, m_greenDuration, m_lightRed, m_lightYellow, m_lightGreen,
          m_lightRedArrow, m_lightYellowArrow, m_lightGreenArrow, m_intersection, m_turnLeftAnytime, line)

 private:
  double changedAt = 0;
};
