#pragma once
#include "game/Game.h"

namespace Qv::Utils::Performance {

// Brings changed values of QvPrefs to the disk without holding up the frame: those of the device, and the player's,
// which lie in his save. Gives false when the device's store could not be written; the values stay to be written.
Task<bool> FlushPreferences();

}  // namespace Qv::Utils::Performance
