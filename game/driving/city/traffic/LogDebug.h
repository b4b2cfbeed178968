#pragma once
#include "engine/base/Log.h"

// Logs messages about the traffic, but only in debug builds.
template <class... A>
void LogDebug([[maybe_unused]] fmt::format_string<A...> format, [[maybe_unused]] A&&... args) {
#ifndef NDEBUG
  engine::Log(format, std::forward<A>(args)...);
#endif
}
