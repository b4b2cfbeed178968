#include "game/cards/record/events/QuestTime.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

namespace {

struct TimeUnit {
  bool shown;
  int value;
  const char *tag, *english;
};

// The format of stored times, the same in every language. Save files contain it, so it must never change.
constexpr const char* storedPattern = "MM/dd/yyyy HH:mm:ss";

// "2 days, 3 hours"
std::string InWords(const std::vector<TimeUnit>& units) {
  std::string text;
  for (const TimeUnit& unit : units) {
    const bool isDays = &unit == &units.front();  // left out if there are none
    if (!unit.shown || (isDays && unit.value <= 0)) continue;
    if (!text.empty()) text += ", ";
    text += fmt::format("{} {}", unit.value, SayTagged(unit.tag, unit.english));
  }
  return text;
}

// "2:03:00": a unit that follows a shown one has two digits.
std::string AsClockText(const std::vector<TimeUnit>& units) {
  std::string text;
  for (size_t i = 0; i < units.size(); ++i) {
    if (!units[i].shown) continue;
    const bool follows = i > 0 && units[i - 1].shown;
    text += follows ? fmt::format(":{:02}", std::max(units[i].value, 0)) : std::to_string(units[i].value);
  }
  return text;
}

}  // namespace

void QuestTime::SetTimeRemaining(float seconds) {
  timeRemaining = double(seconds);
  lastCheckedTime = latestTime = GameClock::IsTrusted() ? GameClock::UtcNow() : DateTime();
}

void QuestTime::UpdateTimeRemaining() {
  if (!GameClock::IsTrusted()) return;
  const DateTime now = GameClock::UtcNow();
  // If the clock was behind until now, the time up to `latestTime` has already been counted.
  const DateTime since = now > latestTime ? latestTime : lastCheckedTime;
  if (!lastCheckedTime.Never()) timeRemaining -= std::max((now - since).TotalSeconds(), 0.);
  lastCheckedTime = now;
  latestTime = std::max(latestTime, now);
}

double QuestTime::Left() const {
  QuestTime now = *this;
  now.UpdateTimeRemaining();
  return std::max(now.timeRemaining, 0.);
}

std::string QuestTime::DisplayTimeRemaining(bool textFormat, bool returnDays, bool returnHours, bool returnMinutes,
                                            bool returnSeconds, bool returnMilliseconds) const {
  constexpr double day = 86400, hour = 3600, minute = 60;
  const double left = timeRemaining;
  const std::vector<TimeUnit> units{
      {returnDays, int(left / day), "txtDays", "days"},
      {returnHours, int((returnDays ? std::fmod(left, day) : left) / hour), "txtHours", "hours"},
      {returnMinutes, int(std::fmod(left, hour) / minute), "txtMinutes", "minutes"},
      {returnSeconds, int(std::fmod(left, minute)), "txtSeconds", "seconds"},
      {returnMilliseconds, std::max(int(std::fmod(left, 1.) * 100), 0), "txtMilliseconds", "milliseconds"}};
  return textFormat ? InWords(units) : AsClockText(units);
}

void QuestTime::SetTimeString() { timeString = lastCheckedTime.Text(storedPattern); }

void QuestTime::ReadTimeString() {
  const auto read = DateTime::Parse(timeString, storedPattern);
  if (!read) LogWarning("Could not read time string for quest: {}", timeString);
  lastCheckedTime = latestTime = read.value_or(GameClock::UtcNow());
}

void QuestTime::ReadJson(const Json& json, ReadContext&) {
  timeRemaining = json.value("timeRemaining", 0.);
  timeString = json.value("timeString", "");
  ReadTimeString();
  const auto latest = DateTime::Parse(json.value("latestTime", ""), storedPattern);
  latestTime = std::max(latest.value_or(lastCheckedTime), lastCheckedTime);
}

// The text only has whole seconds, so save the time that was left at that full second.
Json QuestTime::WriteJson() const {
  QuestTime written = *this;
  written.SetTimeString();
  if (timeRemaining > 0)
    written.timeRemaining += double(lastCheckedTime.Ticks() % TimeSpan::perSecond) / TimeSpan::perSecond;
  Json json{{"timeRemaining", written.timeRemaining}, {"timeString", written.timeString}};
  if (latestTime > lastCheckedTime) json["latestTime"] = latestTime.Text(storedPattern);
  return json;
}
