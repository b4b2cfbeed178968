#pragma once
#include <string>

#include "engine/base/DateTime.h"
#include "services/Answers.h"

namespace services {

// Remote values: settings, by key, that can be changed without a new version of the game. Fetched values take effect
// with Activate(), and are stored on this device. All other keys have their default values.
class RemoteConfig {
 public:
  enum class Status { Success, Failure, Pending };
  // Why a fetch failed. Invalid if none has failed, or if the reason is unknown.
  enum class Reason { Invalid, Throttled, Error };
  struct FetchInfo {
    Status status = Status::Pending;
    Reason reason = Reason::Invalid;
    engine::DateTime throttledUntil, lastFetch;
  };

  static engine::Task<> SetDefaults(engine::Json values);
  static engine::Task<> Fetch();
  static engine::Task<bool> Activate();  // returns whether new values took effect
  static const FetchInfo& Info();

  // These throw a std::runtime_error that names the key if the value has the wrong type. An unknown key returns an
  // empty text, 0 or false.
  static std::string Text(std::string_view key);
  static int64_t Whole(std::string_view key);
  static double Decimal(std::string_view key);
  static bool Flag(std::string_view key);
};

}  // namespace services
