#pragma once
#include "game/Game.h"

namespace Qv::Utils::Performance {

// Writes changed values of QvPrefs to disk without blocking the frame: those of the device, and those in the player's
// save data. Returns false if the device's preferences couldn't be written; the next call tries again.
Task<bool> FlushPreferences();

}  // namespace Qv::Utils::Performance
