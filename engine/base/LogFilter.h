#pragma once
#include "engine/base/Log.h"

namespace engine {

// The terminal shows lines from this level on; hooks hear them all.
void ShowLogFrom(LogLevel lowest);

}  // namespace engine
