#include "game/cards/windows/Instantiate.h"

REGISTER(Instantiate)
