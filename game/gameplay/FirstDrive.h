#pragma once
#include "game/vehicles/CarManager.h"

// Opens the city for a first drive: the player's car on the grid of the park loop, four rivals beside it. The mission
// flow takes its place.
class FirstDrive : public Component {
 public:
  int carId = 20;
  std::vector<int> rivals{112, 110, 111, 120};
  int track = 1;

  void OnStart() override;
  MEMBERS(FirstDrive, Component, carId, rivals, track)

 private:
  Routine Begin();
};
