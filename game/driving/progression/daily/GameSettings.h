#pragma once
#include "game/Game.h"

// The settings of the daily challenges, from the built-in resource "GameSettings", and the day selected in the
// calendar.
struct GameSettings {
  int startDay = 0, startMonth = 0, startYear = 0;  // the first day with a challenge
  std::vector<int> calendarRankLevelUp;             // medals per month needed for each rank, in ascending order

  int calendarGameDay = 0, calendarGameMonth = 0, calendarGameYear = 0;  // all 0 = none selected
  int GetGameDay() const;                                                // defaults to DailyChallengeController's day
  int GetGameMonth() const;
  int GetGameYear() const;
  void SetGameDate(int day, int month, int year);
  std::string GetCurrentDailyChallengeDate() const;  // "20250305"

  static GameSettings& Instance();  // throws if the resource is missing
};
FIELDS(GameSettings, startDay, startMonth, startYear, calendarRankLevelUp)
