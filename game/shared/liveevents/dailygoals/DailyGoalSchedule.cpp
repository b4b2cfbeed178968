#include "game/shared/liveevents/dailygoals/DailyGoalSchedule.h"

#include "engine/base/Format.h"
#include "game/shared/liveevents/dailygoals/DailyGoalConfig.h"

namespace StandardModules::DailyGoals {
namespace {

using Instance = DailyGoalSchedule::Instance;

constexpr int daysPerWeek = 7;
int DaysFrom(int from, int to) { return ((to - from) % daysPerWeek + daysPerWeek) % daysPerWeek; }

Instance ExplicitRange(DateTime now) {
  for (const auto& [start, end] : DailyGoalConfig::Config().scheduling.ranges)
    if (start <= now.Ticks() && now.Ticks() < end)
      return {fmt::format("range_{}", start), DateTime(start, TimeKind::Utc), DateTime(end, TimeKind::Utc)};
  return {};
}

Instance Week(DateTime now) {
  const DailyGoalSchedulingData& scheduling = DailyGoalConfig::Config().scheduling;
  const int startDay = int(scheduling.startDay);
  const DateTime today = DailyGoalSchedule::ResetAlignedDate(now);
  const DateTime start = today.AddDays(-DaysFrom(startDay, today.DayOfWeek()));
  const DateTime end = start.AddDays(DaysFrom(startDay, int(scheduling.endDay)) + 1);
  return now < end ? Instance{"week_" + start.Text("yyyyMMdd"), start, end} : Instance{};
}

Instance Month(DateTime now) {
  const DateTime today = DailyGoalSchedule::ResetAlignedDate(now);
  const DateTime start = today.AddDays(1 - today.Day());
  return {"month_" + start.Text("yyyyMM"), start, start.AddMonths(1)};
}

}  // namespace

// The ids are part of the keys under which the player's points and level are saved: changing them resets both.
Instance DailyGoalSchedule::GetActiveInstance(DateTime utcNow) {
  switch (DailyGoalConfig::Config().scheduling.mode) {
    case DailyGoalScheduleMode::Continuous:
      return {"continuous", DateTime(0, TimeKind::Utc),
              DateTime(std::numeric_limits<int64_t>::max(), TimeKind::Utc)};  // the latest possible time
    case DailyGoalScheduleMode::ExplicitRanges:
      return ExplicitRange(utcNow);
    case DailyGoalScheduleMode::Weekly:
      return Week(utcNow);
    case DailyGoalScheduleMode::Monthly:
      return Month(utcNow);
  }
  return {};
}

std::string DailyGoalSchedule::GetGoalDate(DateTime utcNow) { return ResetAlignedDate(utcNow).Text("yyyyMMdd"); }

DateTime DailyGoalSchedule::ResetAlignedDate(DateTime utcNow) {
  const int resetHour = DailyGoalConfig::Config().dailyResetHourUtc;
  return utcNow.AddHours(-resetHour).Date().AddHours(resetHour);
}

}  // namespace StandardModules::DailyGoals
