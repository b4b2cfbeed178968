#pragma once
#include "game/Game.h"

namespace Qv::Utils::Performance {

// Writes changed values of QvPrefs to the disk without holding up the frame: those of the device, and the player's,
// which lie in his save. Returns false when the device's store could not be written; the next call tries again.
Task<bool> FlushPreferences();

}  // namespace Qv::Utils::Performance
