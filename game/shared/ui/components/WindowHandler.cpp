#include "game/shared/ui/components/WindowHandler.h"

REGISTER(WindowHandler)
