#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// A season of the card game is a calendar month. Seasons are counted from 1, the month of the setting "season.first";
// earlier months belong to season 1 as well.
struct SeasonCalendar {
  static int SeasonAt(DateTime time);
  static int CurrentSeason();   // by the trusted time
  static bool TimeIsTrusted();  // false while only the device's own clock is known
  static DateTime Start(int season);
  static DateTime End(int season) { return Start(season + 1); }
  static int64_t CurrentSeasonEndTicks() { return End(CurrentSeason()).Ticks(); }

  // There are enough passes and banners for about a year. After the last one they start again with the first.
  static int PassNumber(int season);
  static int NextSeasonWithPass(int pass);  // the current season, or the next one with this pass
  static std::string Name(int season);      // in the player's language

  static TimeSpan TimeLeft();          // of the season
  static std::string TimeLeftToday();  // until the next day begins, by UTC: "3h 07m"
};
