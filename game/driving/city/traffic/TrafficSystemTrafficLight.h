#pragma once
#include "game/Game.h"

class TrafficSystemIntersection;

// The light for those who come along one street to a crossing. Its object stands beyond the crossing and looks the way
// they drive; its trigger lies on their lanes, before the line where they stop.
class TrafficSystemTrafficLight : public Component {
 public:
  enum class Status { GREEN, YELLOW, RED };
  Status m_status = Status::GREEN;
  float m_greenDuration = 5;  // seconds; where several are green together, that of the first one counts
  Ref<SceneObject> m_lightRed, m_lightYellow, m_lightGreen;
  Ref<SceneObject> m_lightRedArrow, m_lightYellowArrow, m_lightGreenArrow;  // for those who turn, in their own phase
  Ref<TrafficSystemIntersection> m_intersection;                            // found above it
  float m_timeSinceGreen = 0;                                               // 0 while it is not green
  bool m_turnLeftAnytime = false;                                           // no separate phase for left turns
  float line = 0;  // metres from it back to where the middle of the first car stands

  void SetStatus(Status a_status, bool a_useLightArrows);
  bool IgnoreCanFitAcrossIntersectionCheck() const;
  float DistanceToLine(vec3 place) const;  // along the street
  float SecondsInStatus() const { return float(Time::now - changedAt); }

  void OnCreate() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TrafficSystemTrafficLight, Component, m_greenDuration, m_lightRed, m_lightYellow, m_lightGreen,
          m_lightRedArrow, m_lightYellowArrow, m_lightGreenArrow, m_intersection, m_turnLeftAnytime, line)

 private:
  double changedAt = 0;
};
