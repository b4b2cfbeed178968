#pragma once
#include <fmt/format.h>

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// Ordered by severity, since levels are compared.
enum class LogLevel { Log, Warning, Error, Exception };

namespace log_detail {
void Write(LogLevel level, std::string_view text);
}

// Writes to the log. Begin each line with the class that writes it, in brackets: Log("[Garage] {} cars", n).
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

// The functions on the call stack, innermost first, one per line.
std::string CallStack();

// Hooks are called for every line: on the thread that wrote it if `anyThread` is set, otherwise on the main thread.
// `trace` is the call stack; it is empty unless the line is an error. Lines that a hook writes aren't passed to hooks.
using LogHook = std::function<void(LogLevel, const std::string& text, const std::string& trace)>;
int AddLogHook(LogHook hook, bool anyThread = false);  // returns the number for RemoveLogHook
void RemoveLogHook(int number);

// Runs `body`, and logs any exception with `where` instead of passing it on. Returns whether `body` succeeded.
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
