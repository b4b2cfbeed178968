#pragma once
#include "engine/base/Spline.h"
#include "game/Game.h"

// A course as a good driver knows it: how fast each place of it can be taken, and how long it takes to get there.
// Places are metres along the line from its beginning; on a circuit they go on with each lap.
class CoursePlan {
 public:
  CoursePlan() = default;
  CoursePlan(Spline line, bool circuit, float topSpeed, float pull = 6.5f);  // m/s; m/s² from a standstill

  bool Empty() const { return speeds.empty(); }
  float SpeedAt(float metres) const;       // m/s, by what tyres hold and by the next bend
  float SpeedReached(float metres) const;  // m/s, from a standing start: limited by the engine, too
  float SecondsTo(float metres) const;     // from a standing start
  vec3 RightAt(float metres) const;
  // Where a car is that was at `metres` a moment ago. It looks nearby first: some courses cross themselves, or end
  // where they begin.
  float Follow(float metres, vec3 here) const;

  Spline line;
  bool circuit = false;

 private:
  void PlanSpeeds(float topSpeed);
  void PlanDrive(float standingPull);

  std::vector<float> speeds;  // m/s
  struct Moment {
    float seconds = 0, speed = 0;
  };
  std::vector<Moment> drive;  // of a circuit for two laps: the first from a standing start
};
