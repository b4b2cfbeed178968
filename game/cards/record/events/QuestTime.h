#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// A countdown that goes on while the game is closed. Nothing ticks: a caller first brings it, or a copy of it, up to
// date. Only the trusted time moves it; a countdown made before that time is known begins once it is.
struct QuestTime {
  double timeRemaining = 0;  // seconds; elapsed at 0 and below
  DateTime lastCheckedTime;  // UTC; never: it has not begun
  DateTime latestTime;       // at which it was ever checked; later than the last one while the clock is behind
  std::string timeString;    // the same as it is stored

  QuestTime() = default;
  explicit QuestTime(float seconds) { SetTimeRemaining(seconds); }  // from now on

  void SetTimeRemaining(float seconds);
  void UpdateTimeRemaining();  // a clock that goes back changes nothing, also when it is right again
  double Left() const;         // seconds, as of now; not below 0

  // Which units are shown: text as in "2 days, 3 hours", else as on a clock. Without days the hours go on beyond 23,
  // but minutes never beyond 59: show the hours, too. "Milliseconds" are hundredths.
  std::string DisplayTimeRemaining(bool textFormat, bool returnDays, bool returnHours, bool returnMinutes,
                                   bool returnSeconds, bool returnMilliseconds) const;

  // Reading and writing a record does both.
  void SetTimeString();
  void ReadTimeString();
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const;
};
