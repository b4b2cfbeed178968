#pragma once
#include "game/Game.h"

// What the daily challenges are set to, from the built-in resource of that name, and the day chosen in the calendar.
struct GameSettings {
  int startDay = 0, startMonth = 0, startYear = 0;  // the first day with a challenge
  std::vector<int> calendarRankLevelUp;             // medals of a month for each rank, rising

  int calendarGameDay = 0, calendarGameMonth = 0, calendarGameYear = 0;  // all 0: none is chosen
  int GetGameDay() const;  // without a choice, those of the day that the controller has
  int GetGameMonth() const;
  int GetGameYear() const;
  void SetGameDate(int day, int month, int year);
  std::string GetCurrentDailyChallengeDate() const;  // "20250305"

  static GameSettings& Instance();  // throws when there is no such resource
};
FIELDS(GameSettings, startDay, startMonth, startYear, calendarRankLevelUp)
