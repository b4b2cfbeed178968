#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

class ParkedCars;
class RacingTrack;
class VKX_CarControllerV3;

// An automatic player: drives a car along a path, at a fraction of the speed that its tyres allow and without the
// driving aids of the rivals. It brakes in time for each bend, overtakes slower cars, and reverses after it has run
// into something. Scripts use it to play the game, tests to measure races, and the game to steer the player's car after
// the finish.
//
//   PaceDriver driver(car, PaceDriver::Course(track, car), 0.9f);
//   driver.Drive(Time::fixedStep).Press(car);
class PaceDriver {
 public:
  struct Pedals {
    float steer = 0;  // −1 (left) to 1 (right)
    float gas = 0;    // 0 to 1
    float brake = 0;  // 0 to 1
    void Press(VKX_CarControllerV3& car) const;
  };
  struct Path {
    Spline line;
    bool circuit = false;
    bool street = false;  // cars are parked beside the line; race courses keep clear of them
  };

  PaceDriver(VKX_CarControllerV3& car, Path path, float pace);
  static Path Course(const RacingTrack& track, const VKX_CarControllerV3& car);      // starts at the car
  static Path PastFinish(const RacingTrack& track, const VKX_CarControllerV3& car);  // continues after the finish
  Pedals Drive(float seconds);  // what to do now; `seconds` since the last call
  bool IsLost() const;          // too far off the path to find back, or stuck again and again

 private:
  // Another car near this one, as seen from the path
  struct Other {
    float ahead;   // metres along the path
    float aside;   // metres to the right of the path
    float speed;   // m/s along the path
    bool traffic;  // not part of the race
  };
  static Path BuildPath(const RacingTrack& track, const VKX_CarControllerV3& car, size_t passed, float pastFinish);
  std::vector<Other> CarsAhead(vec3 here) const;
  void ChooseLane(vec3 here, float seconds);

  Ref<VKX_CarControllerV3> car;
  CoursePlan plan;
  float pace;
  Ref<ParkedCars> parked;
  float along = 0;               // metres along the path
  float lane = 0;                // metres to the right of the path
  float followSpeed = INFINITY;  // speed limit in m/s behind a car that can't be overtaken
  float standingTime = 0;        // seconds for which the car has stood still
  float reverseTimeLeft = 0;     // seconds left to reverse
  int reversals = 0;             // how often the car has reversed
};
