#include "game/shared/ui/controls/TouchAreas.h"

REGISTER(Touchable)
REGISTER(Clickable)
