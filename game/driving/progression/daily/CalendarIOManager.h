#pragma once
#include "game/Game.h"

// Months count from 1, days too unless something else is said.
namespace Standardmodules::QvDailyChallenge {

struct CalendarMonthData {
  int Year = 0, Month = 0, Earn = 0, Total = 0;  // medals of that month, and its days
};

struct CalendarInfoData {
  int needToNext = 0;  // medals to the next rank; 0 at the top
  int earn = 0, total = 0;
};

// The medals of all days, as small settings. Value 1 is the medal of a solved day, 0 is none.
class CalendarIOManager {
 public:
  using Ranking = std::array<int, 31>;
  static constexpr std::array<const char*, 12> monthName = {"January",   "February", "March",    "April",
                                                            "May",       "June",     "July",     "August",
                                                            "September", "October",  "November", "December"};
  static int DaysIn(int month, int year);

  static bool HasMonthRanking(int month, int year);
  static Ranking LoadMonthRanking(int month, int year);
  static void SaveMonthRanking(int month, int year, const Ranking& ranking);
  static int CountMedals(const Ranking& ranking);
  static int GetDayMedal(int day, int month, int year);
  static bool IsToday(int day, int month, int year);  // by the clock of the device

  // Medals missing for the next rank; 0 at the top. Ranks require a number of medals in each of `monthCount` months.
  static int MedalToNextType(int earn, int monthCount);

  // The months from the first with a ranking to the one before the first gap.
  static std::vector<CalendarMonthData> InitTournament();
  static CalendarMonthData CreateTournamentData(int month, int year);
  // −1 medals of −1 days when `months` lacks that month.
  static CalendarInfoData GetMonthRankingData(int month, int year, const std::vector<CalendarMonthData>& months);
};

}  // namespace Standardmodules::QvDailyChallenge

using Standardmodules::QvDailyChallenge::CalendarIOManager;
