#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// A countdown that goes on while the game is closed. Nothing ticks: who wants to know first brings it up to date.
struct QuestTime {
  double timeRemaining = 0;  // seconds; elapsed at 0 and below
  std::string timeString;    // `lastCheckedTime` as stored
  DateTime lastCheckedTime;

  QuestTime() = default;
  explicit QuestTime(float seconds) { SetTimeRemaining(seconds); }  // from now on

  void SetTimeRemaining(float seconds);
  void UpdateTimeRemaining();  // a clock that went back takes nothing away
  void SetTimeString();        // before each save
  void ReadTimeString();       // after each load
  std::string DisplayTimeRemaining(bool textFormat, bool returnDays, bool returnHours, bool returnMinutes,
                                   bool returnSeconds, bool returnMilliseconds) const;
};
FIELDS(QuestTime, timeRemaining, timeString)
