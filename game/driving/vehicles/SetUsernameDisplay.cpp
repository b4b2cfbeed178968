#include "game/driving/vehicles/SetUsernameDisplay.h"

REGISTER(SetUsernameDisplay)
