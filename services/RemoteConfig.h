#pragma once
#include <string>

#include "engine/base/DateTime.h"
#include "services/Answers.h"

namespace services {

// Values that can be changed without a new version of the game, by key. What was fetched takes effect once activated
// and stays in force on this device; below it lie the defaults.
class RemoteConfig {
 public:
  enum class Status { Success, Failure, Pending };
  enum class Reason { Invalid, Throttled, Error };  // of a failure; Invalid: there was none, or nobody knows
  struct FetchInfo {
    Status status = Status::Pending;
    Reason reason = Reason::Invalid;
    engine::DateTime throttledUntil, lastFetch;
  };

  static engine::Task<> SetDefaults(engine::Json values);
  static engine::Task<> Fetch();
  static engine::Task<bool> Activate();  // true when new values took effect
  static const FetchInfo& Info();

  // A value that cannot be read as its type throws std::runtime_error naming the key; an unknown key reads as empty, 0
  // and false.
  static std::string Text(std::string_view key);
  static int64_t Whole(std::string_view key);
  static double Decimal(std::string_view key);
  static bool Flag(std::string_view key);
};

}  // namespace services
