#pragma once
#include <string_view>

namespace services {

// What a crash report would carry: facts by key, the last lines, and reports of failures that were survived. The local
// version is the readable file crash.log in the data folder; callers must leave secrets out of the facts.
class CrashLog {
 public:
  static void SetKey(std::string_view key, std::string_view value);
  static void Line(std::string_view text);
  static void Report(std::string_view text);
};

}  // namespace services
