/*
 * Registers Passenger, which adds no members of its own to Component.
 */
#include "game/gameplay/passengers/Passenger.h"

REGISTER(Passenger)
