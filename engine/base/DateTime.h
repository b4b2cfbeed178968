#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Json.h"

namespace engine {

class ReadContext;

// A duration, in ticks of 100 ns.
struct TimeSpan {
  static constexpr int64_t perSecond = 10'000'000, perMinute = 60 * perSecond, perHour = 60 * perMinute,
                           perDay = 24 * perHour;
  int64_t ticks = 0;

  static TimeSpan Days(double days) { return {int64_t(days * perDay)}; }
  static TimeSpan Hours(double hours) { return {int64_t(hours * perHour)}; }
  static TimeSpan Minutes(double minutes) { return {int64_t(minutes * perMinute)}; }
  static TimeSpan Seconds(double seconds) { return {int64_t(seconds * perSecond)}; }

  double TotalDays() const { return double(ticks) / perDay; }
  double TotalHours() const { return double(ticks) / perHour; }
  double TotalMinutes() const { return double(ticks) / perMinute; }
  double TotalSeconds() const { return double(ticks) / perSecond; }
  // The parts, as on a clock: for 25 hours, Hours() is 1.
  int Days() const { return int(ticks / perDay); }
  int Hours() const { return int(ticks / perHour % 24); }
  int Minutes() const { return int(ticks / perMinute % 60); }
  int Seconds() const { return int(ticks / perSecond % 60); }
  // Formats days, hours, minutes, seconds and their fraction with the letters d, h, m, s and f, repeated for the number
  // of digits: "hh\\:mm\\:ss". Without d, 25 hours are "01:00:00". There is no minus sign, so a countdown that has
  // expired would count up again.
  std::string Text(std::string_view pattern) const;

  auto operator<=>(const TimeSpan&) const = default;
  TimeSpan operator+(TimeSpan other) const { return {ticks + other.ticks}; }
  TimeSpan operator-(TimeSpan other) const { return {ticks - other.ticks}; }
  TimeSpan operator-() const { return {-ticks}; }
};

enum class TimeKind { Unspecified, Utc, Local };

// A date and time: ticks of 100 ns since the beginning of year 1, and the clock that they belong to. 0 ticks mean
// "never". Comparisons only look at the ticks. Texts don't depend on the language of the device.
class DateTime {
 public:
  DateTime() = default;
  explicit DateTime(int64_t ticks, TimeKind kind = TimeKind::Unspecified);  // clamped to the years 1 to 9999
  // Throws std::out_of_range for a date that does not exist.
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
           TimeKind kind = TimeKind::Unspecified);

  static DateTime UtcNow();  // by the device's clock, or the fake one in tests and scripts
  static DateTime Now();     // the same, in the device's time zone
  static DateTime FromUnixSeconds(double seconds);
  static DateTime FromUnixMilliseconds(int64_t milliseconds);

  int64_t Ticks() const { return ticks; }
  TimeKind Kind() const { return kind; }
  bool Never() const { return ticks == 0; }
  int Year() const;
  int Month() const;
  int Day() const;
  int DayOfYear() const;
  int DayOfWeek() const;  // 0 is Sunday
  int Hour() const { return TimeOfDay().Hours(); }
  int Minute() const { return TimeOfDay().Minutes(); }
  int Second() const { return TimeOfDay().Seconds(); }
  TimeSpan TimeOfDay() const { return {ticks % TimeSpan::perDay}; }
  DateTime Date() const { return DateTime(ticks - ticks % TimeSpan::perDay, kind); }  // midnight of that day
  double UnixSeconds() const;

  DateTime AddSeconds(double seconds) const { return *this + TimeSpan::Seconds(seconds); }
  DateTime AddMinutes(double minutes) const { return *this + TimeSpan::Minutes(minutes); }
  DateTime AddHours(double hours) const { return *this + TimeSpan::Hours(hours); }
  DateTime AddDays(double days) const { return *this + TimeSpan::Days(days); }
  DateTime AddMonths(int months) const;  // 31 January plus one month is the last day of February
  DateTime operator+(TimeSpan span) const { return DateTime(ticks + span.ticks, kind); }
  DateTime operator-(TimeSpan span) const { return DateTime(ticks - span.ticks, kind); }
  TimeSpan operator-(const DateTime& other) const { return {ticks - other.ticks}; }
  bool operator==(const DateTime& other) const { return ticks == other.ticks; }
  auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }

  DateTime ToUtc() const;                                               // an unspecified kind counts as local
  DateTime ToLocal() const;                                             // an unspecified kind counts as UTC
  DateTime As(TimeKind other) const { return DateTime(ticks, other); }  // same ticks, different clock

  // Formats with the letters y, M, d, H, h, m, s and f, repeated for the number of digits, and tt for AM or PM. MMM and
  // MMMM are the English month, ddd and dddd the weekday; \x and 'text' are copied. "s" alone means
  // yyyy-MM-ddTHH:mm:ss.
  std::string Text(std::string_view pattern = "MM/dd/yyyy HH:mm:ss") const;
  // Reads ISO 8601, the default format of Text(), or that of HTTP headers.
  static std::optional<DateTime> Parse(std::string_view text);
  static std::optional<DateTime> Parse(std::string_view text, std::string_view pattern);

  // A single number, with the ticks in the lower 62 bits and the kind above them.
  int64_t Packed() const { return int64_t(uint64_t(ticks) | uint64_t(kind) << 62); }
  static DateTime FromPacked(int64_t packed);

  // ISO 8601 in JSON; also reads ticks. Local times are read back as Unspecified.
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const;

 private:
  int64_t ticks = 0;
  TimeKind kind = TimeKind::Unspecified;
};

}  // namespace engine
