#include "game/cards/record/events/SeasonCalendar.h"

#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"
#include "services/Settings.h"

namespace {

DateTime FirstMonth() {
  const std::string first = services::Settings::Text("season.first", "2027-01");
  if (const auto month = DateTime::Parse(first, "yyyy-MM")) return month->As(TimeKind::Utc);
  LogError("[SeasonCalendar] The setting season.first is no month: {}", first);
  return DateTime(2027, 1, 1, 0, 0, 0, TimeKind::Utc);
}

int PassCount() { return std::max(1, services::Settings::Get<int>("season.passes", 12)); }

}  // namespace

int SeasonCalendar::SeasonAt(DateTime time) {
  const DateTime first = FirstMonth();
  return std::max(1, (time.Year() - first.Year()) * 12 + time.Month() - first.Month() + 1);
}

int SeasonCalendar::CurrentSeason() { return SeasonAt(GameClock::UtcNow()); }

bool SeasonCalendar::TimeIsTrusted() { return GameClock::IsTrusted(); }

DateTime SeasonCalendar::Start(int season) { return FirstMonth().AddMonths(season - 1); }

int SeasonCalendar::PassNumber(int season) { return (std::max(1, season) - 1) % PassCount() + 1; }

int SeasonCalendar::NextSeasonWithPass(int pass) {
  const int now = CurrentSeason();
  return now + (pass - PassNumber(now) + PassCount()) % PassCount();
}

std::string SeasonCalendar::Name(int season) {
  return SayTagged("SeasonName" + std::to_string(PassNumber(season)), "");
}

TimeSpan SeasonCalendar::TimeLeft() { return {CurrentSeasonEndTicks() - GameClock::UtcNowTicks()}; }

std::string SeasonCalendar::TimeLeftToday() {
  const DateTime now = GameClock::UtcNow();
  return StandardModule::ExtensionMethods::ToCustomString(now.Date().AddDays(1) - now, {.showDaysAsHours = true});
}
