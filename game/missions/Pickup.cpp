/*
 * Registers the sensor and its two kinds. Their missionSuccess overrides stand in place of the
 * sensor's empty one and call NotBuilt.
 */
#include "game/missions/Pickup.h"

#include "game/gameplay/passengers/Passenger.h"

REGISTER(RangeSensor)

REGISTER(Pickup)
void Pickup::PickupPassenger() { NotBuilt("Pickup::PickupPassenger"); }
void Pickup::missionSuccess(SceneObject*) { NotBuilt("Pickup::missionSuccess"); }

REGISTER(Dropoff)
void Dropoff::DropOffPassenger() { NotBuilt("Dropoff::DropOffPassenger"); }
void Dropoff::missionSuccess(SceneObject*) { NotBuilt("Dropoff::missionSuccess"); }
