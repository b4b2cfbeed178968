#pragma once
#include "game/driving/gameplay/PaceDriver.h"

// An automatic player at his mission: drives wherever it leads now, along a course, to passengers and their goals, or
// to the pin on the map.
//
//   MissionDriver driver(0.9f);
//   while (driver.FindWay()) { if (!driver.Held()) driver.Drive(Time::fixedStep).Press(car); app.Step(); }
class MissionDriver {
 public:
  // Shares of what the tyres allow: in the city, and in races if he tries harder there.
  explicit MissionDriver(float pace, float racing = 0) : pace(pace), racing(std::max(pace, racing)) {}

  bool FindWay();     // false when there is nothing to drive, or no longer
  bool Held() const;  // somebody is getting in or out
  PaceDriver::Pedals Drive(float seconds) { return driver->Drive(seconds); }
  VKX_CarControllerV3* Car() const { return car.Get(); }

 private:
  float pace, racing;
  Ref<VKX_CarControllerV3> car;
  std::optional<vec3> goal;  // where a ride leads
  std::optional<PaceDriver> driver;
};
