#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

class ParkedCars;
class RacingTrack;
class VKX_CarControllerV3;

// An automatic player: drives a car along a way at a share of what its tyres allow, without any of the computer
// drivers' aids. He knows before each bend how fast it can be taken, goes past slower cars, and backs out of what he
// has run into. Scripts play the game with him, and races are measured with him.
//
//   PaceDriver driver(car, PaceDriver::Course(track, car), 0.9f);
//   driver.Drive(Time::fixedStep).Press(car);
class PaceDriver {
 public:
  struct Pedals {
    float steer = 0, gas = 0, brake = 0;  // steering from −1, left, to 1
    void Press(VKX_CarControllerV3& in) const;
  };
  struct Way {
    Spline line;
    bool circuit = false;
    bool street = false;  // where cars are parked beside the line; courses keep clear of them
  };

  PaceDriver(VKX_CarControllerV3& car, Way way, float pace);
  static Way Course(const RacingTrack& track, const VKX_CarControllerV3& car);   // from where the car stands
  static Way Onwards(const RacingTrack& track, const VKX_CarControllerV3& car);  // once the race is over
  Pedals Drive(float seconds);  // what to do now, `seconds` after the last call
  bool Astray() const;          // too far from his way to find back by himself, or stuck on it again and again

 private:
  struct Other {
    float ahead, aside, speed;  // metres along his way, metres to the right of it, m/s along it
    bool traffic;               // does not race
  };
  static Way Through(const RacingTrack& track, const VKX_CarControllerV3& car, size_t passed, float gone);
  std::vector<Other> OthersAhead(vec3 here) const;
  void ChooseLane(vec3 here, float seconds);

  Ref<VKX_CarControllerV3> car;
  CoursePlan plan;
  float pace;
  Ref<ParkedCars> parked;
  float along = 0, lane = 0;          // metres along his way; metres to the right of it
  float behindSomebody = INFINITY;    // m/s: no faster, since he can't pass the car ahead
  float standing = 0, backwards = 0;  // seconds
  int backedOut = 0;                  // times
};
