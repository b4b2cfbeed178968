#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

namespace StandardModule::Utils {

// The time as public servers tell it, for everything that must not depend on a clock that the player can set. The
// fetches block their thread: they belong in a Task.
class QvTime {
 public:
  // "Never" when no server answered.
  static DateTime GetTimeFromNtpServer(const std::vector<std::string>& servers, uint16_t port = 123);
  static DateTime GetTimeFromNistServer(const std::vector<std::string>& servers, uint16_t port = 13);
  static DateTime GetTimeFromHttp(const std::string& url);  // throws without an answer

  static DateTime GetDateTimeFromNtpResponse(std::string_view ntpData);  // throws for one that is no time
  static DateTime GetDateTimeFromNistResponse(std::string_view nistResponse);
  static DateTime GetTimeFromUtcMillis(int64_t millis) { return DateTime::FromUnixMilliseconds(millis); }
  static bool CanDailyReset(const DateTime& lastReset, const DateTime& now) { return lastReset.Date() != now.Date(); }
  static std::vector<int> GetUniqueRandomNumber(int maxNumExclusive, int size);  // all different, in the order drawn
};

}  // namespace StandardModule::Utils

using StandardModule::Utils::QvTime;
