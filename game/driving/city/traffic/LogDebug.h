#pragma once
#include "engine/base/Log.h"

// Messages for debugging the traffic: only debug builds log them.
template <class... A>
void LogDebug([[maybe_unused]] fmt::format_string<A...> format, [[maybe_unused]] A&&... args) {
#ifndef NDEBUG
  engine::Log(format, std::forward<A>(args)...);
#endif
}
