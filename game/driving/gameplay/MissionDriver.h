#pragma once
#include "game/driving/gameplay/PaceDriver.h"

// An automatic player for missions: drives along a course, to passengers and their destinations, or to the pin on the
// map, whichever comes next.
//
//   MissionDriver driver(0.9f);
//   while (driver.FindRoute()) { if (!driver.MustWait()) driver.Drive(Time::fixedStep).Press(car); app.Step(); }
class MissionDriver {
 public:
  // Fractions of the speed that the tyres allow. In races, the higher of the two counts.
  explicit MissionDriver(float cityPace, float racePace = 0)
      : cityPace(cityPace), racePace(std::max(cityPace, racePace)) {}

  bool FindRoute();       // returns false if there is nothing left to drive
  bool MustWait() const;  // the car can't be controlled, for example while a passenger gets in
  PaceDriver::Pedals Drive(float seconds) { return driver->Drive(seconds); }
  VKX_CarControllerV3* Car() const { return car.Get(); }

 private:
  float cityPace, racePace;
  Ref<VKX_CarControllerV3> car;
  std::optional<vec3> goal;  // destination of the current ride or pin
  std::optional<PaceDriver> driver;
};
