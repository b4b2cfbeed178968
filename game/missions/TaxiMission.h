#pragma once
#include "game/missions/PassengerMission.h"

// One of several who wave at the same time.
class TaxiMission : public PassengerMission {
 public:
  TaxiMission(Pickup* start, Dropoff* goal, int gold);
  void DroppedOff() override;
};
