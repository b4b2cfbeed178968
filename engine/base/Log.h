#pragma once
#include <fmt/format.h>

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// From harmless to serious: levels are compared by their order.
enum class LogLevel { Log, Warning, Error, Exception };

// The log of the program. Lines begin with the bracketed tag of the class that writes them: Log("[Garage] {} cars", n).
namespace log_detail {
void Write(LogLevel level, std::string_view text);
}
template <class... A>
void Log(fmt::format_string<A...> format, A&&... args) {
  log_detail::Write(LogLevel::Log, fmt::format(format, std::forward<A>(args)...));
}
template <class... A>
void LogWarning(fmt::format_string<A...> format, A&&... args) {
  log_detail::Write(LogLevel::Warning, fmt::format(format, std::forward<A>(args)...));
}
template <class... A>
void LogError(fmt::format_string<A...> format, A&&... args) {
  log_detail::Write(LogLevel::Error, fmt::format(format, std::forward<A>(args)...));
}
void LogException(std::string_view where, const std::exception& error);

// The functions that led here, innermost first, one on each line.
std::string CallStack();

// Hooks are called for every line: with `anyThread` on the thread that wrote it, else on the main thread. `trace` is
// the call stack of an error. Lines that a hook writes reach no hook.
using LogHook = std::function<void(LogLevel, const std::string& text, const std::string& trace)>;
int AddLogHook(LogHook hook, bool anyThread = false);  // gives the number for RemoveLogHook
void RemoveLogHook(int number);

// Runs `body`; a failure is logged with `where` and goes no further. Tells whether it succeeded.
template <class F>
bool Guard(std::string_view where, F&& body) {
  try {
    body();
    return true;
  } catch (const std::exception& error) {
    LogException(where, error);
  } catch (...) {
    log_detail::Write(LogLevel::Exception, fmt::format("{}: unknown failure", where));
  }
  return false;
}

}  // namespace engine
