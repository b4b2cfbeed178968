#include "game/driving/missions/TaxiMission.h"

#include "game/driving/missions/Pickup.h"
#include "game/shared/core/text/Say.h"

TaxiMission::TaxiMission(Pickup* start, Dropoff* goal, int coins) : PassengerMission(start, goal, coins) {
  MissionObjective = Say("Drive to the <color=#46A8EE>Pickup Point</color>");
}

void TaxiMission::DroppedOff() {
  PassengerMission::DroppedOff();
  MissionObjective.clear();
}
