/*
 * Adds an objective text to a passenger mission.
 */
#include "game/missions/TaxiMission.h"

#include "game/core/text/Say.h"
#include "game/missions/Pickup.h"

TaxiMission::TaxiMission(Pickup* start, Dropoff* goal, int gold) : PassengerMission(start, goal, gold) {
  MissionObjective = Say("Drive to the <color=#46A8EE>Pickup Point</color>");
}

void TaxiMission::DroppedOff() {
  // The base goes first, so the objective ends up empty whatever it leaves there.
  PassengerMission::DroppedOff();
  MissionObjective.clear();
}
