#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

namespace StandardModule::Utils {

// Gets the time from public servers, for everything that must not depend on a clock that the player can set. The
// functions that ask a server block, so run them in a Task.
class QvTime {
 public:
  // The result is Never() if no server has answered.
  static DateTime GetTimeFromNtpServer(const std::vector<std::string>& servers, uint16_t port = 123);
  static DateTime GetTimeFromNistServer(const std::vector<std::string>& servers, uint16_t port = 13);
  static DateTime GetTimeFromHttp(const std::string& url);  // throws if there is no answer

  // Both throw if the answer isn't a valid time.
  static DateTime GetDateTimeFromNtpResponse(std::string_view ntpData);
  static DateTime GetDateTimeFromNistResponse(std::string_view nistResponse);
  static DateTime GetTimeFromUtcMillis(int64_t millis) { return DateTime::FromUnixMilliseconds(millis); }
  static bool CanDailyReset(const DateTime& lastReset, const DateTime& now) { return lastReset.Date() != now.Date(); }
  static std::vector<int> GetUniqueRandomNumber(int maxNumExclusive, int size);  // all different, in random order
};

}  // namespace StandardModule::Utils

using StandardModule::Utils::QvTime;
