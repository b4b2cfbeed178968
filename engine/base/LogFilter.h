#pragma once
#include <span>

#include "engine/base/Log.h"

namespace engine {

// The terminal shows lines from this level on; hooks hear them all.
void ShowLogFrom(LogLevel lowest);

// The functions that addresses of a call stack lie in, a line each.
std::string NamesOfFrames(std::span<void* const> frames);

}  // namespace engine
