#include "game/garage/skins/SetUsernameDisplay.h"

REGISTER(SetUsernameDisplay)
