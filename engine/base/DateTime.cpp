#include "engine/base/DateTime.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>
#include <span>
#include <stdexcept>
#include <vector>

#include "engine/base/Time.h"
#include "engine/base/Value.h"

namespace engine {
namespace {

// In ticks.
constexpr int64_t unixEpoch = 621'355'968'000'000'000;    // the beginning of 1970
constexpr int64_t year10000 = 3'155'378'976'000'000'000;  // the beginning of the year 10,000
constexpr std::string_view months[] = {"January", "February", "March",     "April",   "May",      "June",
                                       "July",    "August",   "September", "October", "November", "December"};
constexpr std::string_view weekdays[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
constexpr std::string_view halfDays[] = {"AM", "PM"};

struct CalendarDay {
  int year, month, day;
};

bool IsLeapYear(int year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }
int DaysIn(int year, int month) {
  constexpr int days[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  return month == 2 && IsLeapYear(year) ? 29 : days[month - 1];
}

// Save data contains Packed() values, with the kind as a number.
static_assert(int(TimeKind::Unspecified) == 0 && int(TimeKind::Utc) == 1 && int(TimeKind::Local) == 2);

// Days since 1 January of year 1. Counts years from March, so that the leap day comes last: (month * 306 + 5) / 10 is
// the number of days before a month, and March to December have 306 days. DateOf() is the inverse.
int64_t DaysOf(CalendarDay date) {
  const int64_t year = date.month > 2 ? date.year : date.year - 1, month = (date.month + 9) % 12;
  return year * 365 + year / 4 - year / 100 + year / 400 + (month * 306 + 5) / 10 + date.day - 1 - 306;
}
CalendarDay DateOf(int64_t ticks) {
  const int64_t days = ticks / TimeSpan::perDay + 306;
  int64_t year = (10'000 * days + 14'780) / 3'652'425;  // an estimate, at most one year too late
  const auto dayInYear = [&] { return days - (year * 365 + year / 4 - year / 100 + year / 400); };
  if (dayInYear() < 0) --year;
  const int64_t month = (100 * dayInYear() + 52) / 3060;
  return {int(year + (month + 2) / 12), int((month + 2) % 12 + 1), int(dayInYear() - (month * 306 + 5) / 10 + 1)};
}

std::string Digits(int64_t number, size_t count) {
  std::string text = std::to_string(number);
  return text.size() < count ? std::string(count - text.size(), '0') + text : text;
}
// MMM and ddd are the first three letters of a name, MMMM and dddd the whole name.
size_t LettersOfName(size_t count) { return count > 3 ? std::string_view::npos : 3; }

std::string Fraction(int64_t ticks, size_t count) {
  return Digits(ticks % TimeSpan::perSecond, 7).substr(0, std::min<size_t>(count, 7));
}

// A run of the same letter in a pattern, or escaped or quoted text, whose `letter` is 0.
struct PatternPart {
  char letter;
  std::string_view text;
};
std::vector<PatternPart> SplitPattern(std::string_view pattern) {
  std::vector<PatternPart> parts;
  while (!pattern.empty()) {
    const char c = pattern[0];
    size_t length;  // with the quotes or the backslash
    if (c == '\\' && pattern.size() > 1) {
      length = 2;
      parts.push_back({0, pattern.substr(1, 1)});
    } else if (c == '\'' || c == '"') {
      const size_t closingQuote = std::min(pattern.find(c, 1), pattern.size());
      length = closingQuote + 1;
      parts.push_back({0, pattern.substr(1, closingQuote - 1)});
    } else {
      length = pattern.find_first_not_of(c);
      parts.push_back({c, pattern.substr(0, length)});
    }
    pattern.remove_prefix(std::min(length, pattern.size()));
  }
  return parts;
}

// Takes values off the beginning of a text. `valid` becomes false if one of them isn't there.
struct Scanner {
  std::string_view text;
  bool valid = true;

  int Number(size_t minDigits, size_t maxDigits) {
    int number = 0;
    size_t count = 0;
    for (; count < maxDigits && !text.empty() && text[0] >= '0' && text[0] <= '9'; ++count, text.remove_prefix(1))
      number = number * 10 + (text[0] - '0');
    if (count < minDigits) valid = false;
    return number;
  }
  int64_t Ticks(size_t maxDigits) {  // the fraction of a second
    int64_t ticks = 0, unit = TimeSpan::perSecond / 10;
    for (size_t i = 0; i < maxDigits && !text.empty() && text[0] >= '0' && text[0] <= '9'; ++i, text.remove_prefix(1)) {
      ticks += (text[0] - '0') * unit;
      unit /= 10;
    }
    return ticks;
  }
  bool Take(std::string_view wanted) {
    if (!text.starts_with(wanted)) return false;
    text.remove_prefix(wanted.size());
    return true;
  }
  void Expect(std::string_view wanted) { valid &= Take(wanted); }
  int Name(std::span<const std::string_view> names, size_t letters) {
    for (size_t i = 0; i < names.size(); ++i)
      if (Take(names[i].substr(0, letters))) return int(i);
    valid = false;
    return 0;
  }
};

struct DateTimeParts {
  int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
  int64_t fraction = 0;
  TimeKind kind = TimeKind::Unspecified;

  std::optional<DateTime> Moment() const {
    try {
      return DateTime(year, month, day, hour, minute, second, kind) + TimeSpan{fraction};
    } catch (const std::out_of_range&) {
      return {};
    }
  }
};

std::optional<DateTime> ParseIso(std::string_view text) {  // 2024-03-01, 2024-03-01T12:00:00.5Z, …+02:00
  Scanner scan{text};
  DateTimeParts p;
  p.year = scan.Number(4, 4);
  scan.Expect("-");
  p.month = scan.Number(2, 2);
  scan.Expect("-");
  p.day = scan.Number(2, 2);
  if (scan.valid && (scan.Take("T") || scan.Take(" "))) {
    p.hour = scan.Number(2, 2);
    scan.Expect(":");
    p.minute = scan.Number(2, 2);
    if (scan.Take(":")) p.second = scan.Number(2, 2);
    if (scan.Take(".")) p.fraction = scan.Ticks(7);
  }
  int64_t offset = 0;
  const bool west = scan.text.starts_with('-');
  if (scan.Take("Z")) {
    p.kind = TimeKind::Utc;
  } else if (scan.Take("-") || scan.Take("+")) {
    const int hours = scan.Number(2, 2);
    scan.Take(":");
    offset = (hours * TimeSpan::perHour + scan.Number(2, 2) * TimeSpan::perMinute) * (west ? -1 : 1);
    p.kind = TimeKind::Utc;
  }
  if (!scan.valid || !scan.text.empty()) return {};
  const auto moment = p.Moment();
  if (!moment) return {};
  return *moment - TimeSpan{offset};
}

int64_t ZoneOffset(int64_t utcTicks) {
  const std::time_t seconds = (utcTicks - unixEpoch) / TimeSpan::perSecond;
  std::tm local{};
  localtime_r(&seconds, &local);
  return local.tm_gmtoff * TimeSpan::perSecond;
}

}  // namespace

std::string TimeSpan::Text(std::string_view pattern) const {
  const TimeSpan magnitude = ticks < 0 ? -*this : *this;
  std::string text;
  for (const auto& [letter, run] : SplitPattern(pattern)) {
    const size_t count = run.size();
    if (letter == 'd')
      text += Digits(magnitude.Days(), count);
    else if (letter == 'h')
      text += Digits(magnitude.Hours(), count);
    else if (letter == 'm')
      text += Digits(magnitude.Minutes(), count);
    else if (letter == 's')
      text += Digits(magnitude.Seconds(), count);
    else if (letter == 'f')
      text += Fraction(magnitude.ticks, count);
    else
      text += run;
  }
  return text;
}

DateTime::DateTime(int64_t ticks, TimeKind kind) : ticks(std::clamp<int64_t>(ticks, 0, year10000 - 1)), kind(kind) {}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, TimeKind kind) : kind(kind) {
  if (year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || day > DaysIn(year, month) || hour < 0 ||
      hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
    throw std::out_of_range("no such date");
  ticks = DaysOf({year, month, day}) * TimeSpan::perDay + hour * TimeSpan::perHour + minute * TimeSpan::perMinute +
          second * TimeSpan::perSecond;
}

DateTime DateTime::UtcNow() { return DateTime(Time::UtcNow(), TimeKind::Utc); }
DateTime DateTime::Now() { return UtcNow().ToLocal(); }
DateTime DateTime::FromUnixSeconds(double seconds) {
  return DateTime(unixEpoch + int64_t(std::llround(seconds * TimeSpan::perSecond)), TimeKind::Utc);
}
DateTime DateTime::FromUnixMilliseconds(int64_t milliseconds) {
  constexpr int64_t perMillisecond = TimeSpan::perSecond / 1000, limit = year10000 / perMillisecond;
  return DateTime(unixEpoch + std::clamp(milliseconds, -limit, limit) * perMillisecond, TimeKind::Utc);
}
DateTime DateTime::FromPacked(int64_t packed) {
  const uint64_t bits = uint64_t(packed);
  return DateTime(int64_t(bits & ~(3ull << 62)), TimeKind(std::min(bits >> 62, uint64_t(TimeKind::Local))));
}

int DateTime::Year() const { return DateOf(ticks).year; }
int DateTime::Month() const { return DateOf(ticks).month; }
int DateTime::Day() const { return DateOf(ticks).day; }
int DateTime::DayOfYear() const { return int(ticks / TimeSpan::perDay - DaysOf({Year(), 1, 1})) + 1; }
int DateTime::DayOfWeek() const { return int((ticks / TimeSpan::perDay + 1) % 7); }  // day 0 was a Monday
double DateTime::UnixSeconds() const { return double(ticks - unixEpoch) / TimeSpan::perSecond; }

DateTime DateTime::AddMonths(int count) const {
  const CalendarDay date = DateOf(ticks);
  constexpr int64_t first = 12, last = 9999 * 12 + 11;  // months since the beginning of year 0
  const int month = int(std::clamp<int64_t>(date.year * 12 + date.month - 1 + int64_t(count), first, last));
  const int year = month / 12, monthOfYear = month % 12 + 1;
  return DateTime(year, monthOfYear, std::min(date.day, DaysIn(year, monthOfYear)), 0, 0, 0, kind) + TimeOfDay();
}

DateTime DateTime::ToUtc() const {
  if (kind == TimeKind::Utc) return *this;
  // The offset depends on the time in UTC, which is only known after a first estimate.
  const int64_t guess = ticks - ZoneOffset(ticks);
  return DateTime(ticks - ZoneOffset(guess), TimeKind::Utc);
}
DateTime DateTime::ToLocal() const {
  return kind == TimeKind::Local ? *this : DateTime(ticks + ZoneOffset(ticks), TimeKind::Local);
}

std::string DateTime::Text(std::string_view pattern) const {
  if (pattern == "s") pattern = "yyyy-MM-ddTHH:mm:ss";
  const CalendarDay date = DateOf(ticks);
  const int hour12 = Hour() % 12 ? Hour() % 12 : 12;
  std::string text;
  for (const auto& [letter, run] : SplitPattern(pattern)) {
    const size_t count = run.size();
    if (letter == 'y')
      text += Digits(count > 2 ? date.year : date.year % 100, count);
    else if (letter == 'M')
      text +=
          count > 2 ? std::string(months[date.month - 1].substr(0, LettersOfName(count))) : Digits(date.month, count);
    else if (letter == 'd')
      text += count > 2 ? std::string(weekdays[DayOfWeek()].substr(0, LettersOfName(count))) : Digits(date.day, count);
    else if (letter == 'H')
      text += Digits(Hour(), count);
    else if (letter == 'h')
      text += Digits(hour12, count);
    else if (letter == 'm')
      text += Digits(Minute(), count);
    else if (letter == 's')
      text += Digits(Second(), count);
    else if (letter == 'f')
      text += Fraction(ticks, count);
    else if (letter == 't')
      text += halfDays[Hour() / 12].substr(0, count);
    else
      text += run;
  }
  return text;
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
  if (auto moment = ParseIso(text)) return moment;
  if (auto moment = Parse(text, "M/d/yyyy H:mm:ss")) return moment;
  if (auto moment = Parse(text, "M/d/yyyy")) return moment;
  const auto moment = Parse(text, "ddd, d MMM yyyy HH:mm:ss 'GMT'");  // in HTTP headers
  return moment ? std::optional(moment->As(TimeKind::Utc)) : std::nullopt;
}

std::optional<DateTime> DateTime::Parse(std::string_view text, std::string_view pattern) {
  Scanner scan{text};
  DateTimeParts p;
  std::optional<int> halfDayStart;  // 0 for AM, 12 for PM
  int halfDayHour = 0;
  for (const auto& [letter, run] : SplitPattern(pattern)) {
    const size_t count = run.size(), maxDigits = std::max<size_t>(count, 2), letters = LettersOfName(count);
    if (letter == 'y')
      p.year = scan.Number(count, count) + (count == 2 ? 2000 : 0);
    else if (letter == 'M')
      p.month = count > 2 ? scan.Name(months, letters) + 1 : scan.Number(count, maxDigits);
    else if (letter == 'd' && count > 2)
      scan.Name(weekdays, letters);  // ignored, since it follows from the date
    else if (letter == 'd')
      p.day = scan.Number(count, maxDigits);
    else if (letter == 'H')
      p.hour = scan.Number(count, maxDigits);
    else if (letter == 'h')
      p.hour = halfDayHour = scan.Number(count, maxDigits);  // used as it is if there is no AM or PM
    else if (letter == 'm')
      p.minute = scan.Number(count, maxDigits);
    else if (letter == 's')
      p.second = scan.Number(count, maxDigits);
    else if (letter == 'f')
      p.fraction = scan.Ticks(count);
    else if (letter == 't')
      halfDayStart = 12 * scan.Name(halfDays, 2);
    else
      scan.Expect(run);
  }
  if (halfDayStart) p.hour = halfDayHour % 12 + *halfDayStart;
  return scan.valid && scan.text.empty() ? p.Moment() : std::nullopt;
}

void DateTime::ReadJson(const Json& json, ReadContext&) {
  const auto moment =
      json.is_number_integer() ? DateTime(json.get<int64_t>(), TimeKind::Utc) : Parse(json.get<std::string>());
  if (!moment) throw std::runtime_error("not a date: " + json.dump());
  *this = *moment;
}
Json DateTime::WriteJson() const { return Text("yyyy-MM-ddTHH:mm:ss.fffffff") + (kind == TimeKind::Utc ? "Z" : ""); }

}  // namespace engine
