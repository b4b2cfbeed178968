#include "game/shared/ui/components/TopBar.h"

REGISTER(TopBar)
