#pragma once
#include "engine/base/Spline.h"
#include "game/Game.h"

// How a good driver takes a course: the speed that is possible at each point, and the time it takes to get there.
// Positions are metres along the line from its start; on a circuit they keep counting up with each lap.
class CoursePlan {
 public:
  CoursePlan() = default;
  // `topSpeed` in m/s; `acceleration` from a standstill, in m/s²
  CoursePlan(Spline line, bool circuit, float topSpeed, float acceleration = 6.5f);

  bool Empty() const { return speeds.empty(); }
  float SpeedAt(float metres) const;       // m/s, limited by grip and by braking for the next bend
  float SpeedReached(float metres) const;  // m/s after a standing start, so it is limited by the engine, too
  float SecondsTo(float metres) const;     // after a standing start
  vec3 RightAt(float metres) const;
  // The new position of a car that was at `metres` a moment ago. Searches nearby first, because some courses cross
  // themselves or end where they begin.
  float Follow(float metres, vec3 here) const;

  Spline line;
  bool circuit = false;

 private:
  void PlanSpeeds(float topSpeed);
  void PlanDrive(float launchAcceleration);

  std::vector<float> speeds;  // m/s, for every planned point
  struct Moment {
    float seconds = 0, speed = 0;
  };
  std::vector<Moment> drive;  // for every planned point; on a circuit for two laps, the first from a standing start
};
