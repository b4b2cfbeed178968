#include "game/driving/progression/daily/CalendarIOManager.h"

#include <numeric>

#include "game/driving/progression/daily/GameSettings.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"

namespace Standardmodules::QvDailyChallenge {
namespace {

constexpr int firstYear = 2019, firstMonth = 10;  // there are no older medals

// Returns "00" to "08", but then "9", without a zero. Saved keys look like this, so correcting it would lose medals.
std::string KeyPart(int number) { return (number <= 8 ? "0" : "") + std::to_string(number); }

std::string MedalKey(int dayFromZero, int month, int year) {
  return KeyPart(dayFromZero) + KeyPart(month) + std::to_string(year);
}

}  // namespace

int CalendarIOManager::DaysIn(int month, int year) {
  return (DateTime(year, month, 1).AddMonths(1) - DateTime(year, month, 1)).Days();
}

bool CalendarIOManager::HasMonthRanking(int month, int year) { return QvPrefs::HasKey(MedalKey(0, month, year)); }

CalendarIOManager::Ranking CalendarIOManager::LoadMonthRanking(int month, int year) {
  Ranking ranking{};
  for (int day = 0; day < DaysIn(month, year); ++day) ranking[day] = QvPrefs::GetInt(MedalKey(day, month, year));
  return ranking;
}

void CalendarIOManager::SaveMonthRanking(int month, int year, const Ranking& ranking) {
  for (int day = 0; day < DaysIn(month, year); ++day) QvPrefs::SetInt(MedalKey(day, month, year), ranking[day]);
}

int CalendarIOManager::CountMedals(const Ranking& ranking) {
  return std::accumulate(ranking.begin(), ranking.end(), 0);
}

int CalendarIOManager::GetDayMedal(int day, int month, int year) {
  return HasMonthRanking(month, year) ? LoadMonthRanking(month, year)[std::min(day, 31) - 1] : 0;
}

bool CalendarIOManager::IsToday(int day, int month, int year) {
  return DateTime::Now().Date() == DateTime(year, month, day);
}

int CalendarIOManager::MedalToNextType(int earn, int monthCount) {
  for (const int medals : GameSettings::Instance().calendarRankLevelUp)
    if (earn < medals * monthCount) return medals * monthCount - earn;
  return 0;
}

std::vector<CalendarMonthData> CalendarIOManager::InitTournament() {
  std::vector<CalendarMonthData> months;
  const DateTime tomorrow = GameClock::UtcNow().AddDays(1);  // has already begun in some time zones
  for (DateTime month(firstYear, firstMonth, 1); !months.empty() || month <= tomorrow; month = month.AddMonths(1)) {
    if (HasMonthRanking(month.Month(), month.Year()))
      months.push_back(CreateTournamentData(month.Month(), month.Year()));
    else if (!months.empty())
      break;
  }
  return months;
}

CalendarMonthData CalendarIOManager::CreateTournamentData(int month, int year) {
  return {
      .Year = year, .Month = month, .Earn = CountMedals(LoadMonthRanking(month, year)), .Total = DaysIn(month, year)};
}

CalendarInfoData CalendarIOManager::GetMonthRankingData(int month, int year,
                                                        const std::vector<CalendarMonthData>& months) {
  CalendarMonthData found{-1, -1, -1, -1};
  for (const CalendarMonthData& data : months)
    if (data.Year == year && data.Month == month) found = data;
  return {.needToNext = MedalToNextType(found.Earn, 1), .earn = found.Earn, .total = found.Total};
}

}  // namespace Standardmodules::QvDailyChallenge
