#include "game/screens/FreeRoamPopup.h"

namespace UI {
REGISTER(FreeRoamPopup)
}  // namespace UI
