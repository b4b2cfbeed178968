#pragma once
#include <string_view>

namespace services {

// Collects what a crash report contains: values by key, the last log lines, and reports of errors that were handled.
// The local version writes them to crash.log in the data folder. Anybody can read that file, so callers must leave out
// secrets.
class CrashLog {
 public:
  static void SetKey(std::string_view key, std::string_view value);
  static void Line(std::string_view text);
  static void Report(std::string_view text);  // an error, together with the values of all keys
};

}  // namespace services
