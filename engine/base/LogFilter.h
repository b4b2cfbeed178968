#pragma once
#include <span>

#include "engine/base/Log.h"

namespace engine {

// Sets the lowest level that is shown in the terminal. Log hooks still get all lines.
void SetMinLogLevel(LogLevel lowest);

// The names of the functions at the addresses of a call stack, one per line.
std::string NamesOfFrames(std::span<void* const> frames);

}  // namespace engine
