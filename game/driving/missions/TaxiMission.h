#pragma once
#include "game/driving/missions/PassengerMission.h"

// A ride on a taxi tour, where several passengers wait at the same time.
class TaxiMission : public PassengerMission {
 public:
  TaxiMission(Pickup* start, Dropoff* goal, int coins);
  void DroppedOff() override;
};
