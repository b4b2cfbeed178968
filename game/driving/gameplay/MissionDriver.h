#pragma once
#include "game/driving/gameplay/PaceDriver.h"

// An automatic player for missions: drives along a course, to passengers and their destinations, or to the pin on the
// map, whichever comes next.
//
//   MissionDriver driver(0.9f);
//   while (driver.FindRoute()) { if (!driver.MustWait()) driver.Drive(Time::fixedStep).Press(car); app.Step(); }
class MissionDriver {
 public:
  // Fractions of the speed that the tyres allow: in the city, and in races if it is higher there.
  explicit MissionDriver(float pace, float racing = 0) : pace(pace), racing(std::max(pace, racing)) {}

  bool FindRoute();       // returns false if there is nothing left to drive
  bool MustWait() const;  // the car can't be controlled, for example while a passenger gets in
  PaceDriver::Pedals Drive(float seconds) { return driver->Drive(seconds); }
  VKX_CarControllerV3* Car() const { return car.Get(); }

 private:
  float pace, racing;
  Ref<VKX_CarControllerV3> car;
  std::optional<vec3> goal;  // destination of the current ride or pin
  std::optional<PaceDriver> driver;
};
