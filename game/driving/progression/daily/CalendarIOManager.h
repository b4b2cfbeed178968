#pragma once
#include "game/Game.h"

// Months and days start at 1, unless stated otherwise.
namespace Standardmodules::QvDailyChallenge {

struct CalendarMonthData {
  int Year = 0, Month = 0;
  int Earn = 0, Total = 0;  // medals won in that month, and its number of days
};

struct CalendarInfoData {
  int needToNext = 0;  // medals missing for the next rank; 0 at the top
  int earn = 0, total = 0;
};

// Saves the medals of all days as preferences. 1 is the medal of a solved day, 0 is none.
class CalendarIOManager {
 public:
  // The medals of one month, by day. The index starts at 0.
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
  static bool IsToday(int day, int month, int year);  // by the device's clock

  // Medals missing for the next rank; 0 at the top. A rank needs a number of medals per month, for `monthCount` months.
  static int MedalToNextType(int earn, int monthCount);

  // All months from the first one with a ranking up to the first gap.
  static std::vector<CalendarMonthData> InitTournament();
  static CalendarMonthData CreateTournamentData(int month, int year);
  // Returns −1 medals and −1 days if `months` doesn't contain that month.
  static CalendarInfoData GetMonthRankingData(int month, int year, const std::vector<CalendarMonthData>& months);
};

}  // namespace Standardmodules::QvDailyChallenge

using Standardmodules::QvDailyChallenge::CalendarIOManager;
