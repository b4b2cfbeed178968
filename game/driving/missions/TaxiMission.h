#pragma once
#include "game/driving/missions/PassengerMission.h"

// A ride for one of several people who wave at the same time.
class TaxiMission : public PassengerMission {
 public:
  TaxiMission(Pickup* start, Dropoff* goal, int gold);
  void DroppedOff() override;
};
