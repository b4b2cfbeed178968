#include "game/missions/TaxiMission.h"

#include "game/missions/Pickup.h"

TaxiMission::TaxiMission(Pickup* start, Dropoff* goal, int gold) : PassengerMission(start, goal, gold) {}
void TaxiMission::DroppedOff() { NotBuilt("TaxiMission::DroppedOff"); }
