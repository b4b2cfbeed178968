#include "game/driving/progression/statistics/StatManager.h"

#include "engine/platform/Files.h"
#include "game/shared/save/SaveGrabber.h"

REGISTER(StandardModules::QvStats::StatManager)

namespace StandardModules::QvStats {

void StatManager::OnCreate() {
  const auto file = Files::DataFolder() / "PlayerStats.bytes";
  if (!_database) _database = std::make_unique<StatDatabase>(file);
  SaveGrabber::RegisterSavePath(file);
  StrictSingleton::OnCreate();
}
void StatManager::OnDisable() {
  if (_database) _database->Finish();
}

void StatManager::OnStatListUpdated(const StatListDelegate& handler) {
  for (const auto& [type, list] : _statCache) handler(type, *list);
  _onStatListUpdated.Add(handler);
}
void StatManager::Announce(std::type_index type) {
  _onStatListUpdated.Raise(type, *_statCache[type]);
  OnStatsRecalculated.Raise();
}
void StatManager::UpdateOldestStat(int64_t ticks) {
  oldestStatTicks = std::min(ticks, oldestStatTicks.value_or(ticks));
}

int64_t StatManager::GetStartDateTicks(int64_t end, StatPeriod period) {
  const auto daysBefore = [end](int days) { return end - days * TimeSpan::perDay; };
  switch (period) {
    case StatPeriod::Daily:
      return daysBefore(1);
    case StatPeriod::Weekly:
      return daysBefore(7);
    case StatPeriod::Monthly:
      return daysBefore(30);
    case StatPeriod::HalfYear:
      return daysBefore(180);
    case StatPeriod::AllTime:
      return oldestStatTicks.value_or(daysBefore(30));
  }
  return end;
}

StatManager::GroupSize StatManager::GetGroupSizeForPeriod(StatPeriod period) {
  if (period == StatPeriod::AllTime) return GroupSize::Month;
  return period == StatPeriod::HalfYear ? GroupSize::Week : GroupSize::Day;
}

int StatManager::GetGroupDifference(GroupSize size, int64_t start, int64_t end) {
  const DateTime from(start), to(end);
  switch (size) {
    case GroupSize::Hour:
      return int((end - start) / TimeSpan::perHour);
    case GroupSize::Day:
      return int((end - start) / TimeSpan::perDay);
    case GroupSize::Week:
      return int((end - start) / TimeSpan::perDay) / 7;
    case GroupSize::Month:
      return (to.Year() - from.Year()) * 12 + to.Month() - from.Month();
  }
  return 0;
}

int StatManager::GetGroupCount(GroupSize size, int64_t start, int64_t end) {
  if (size == GroupSize::Week) return int(std::ceil(double(end - start) / double(TimeSpan::perDay * 7)));
  return GetGroupDifference(size, start, end) + (size == GroupSize::Month ? 1 : 0);
}

}  // namespace StandardModules::QvStats
