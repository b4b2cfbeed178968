#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// A countdown that continues while the game is closed. It doesn't update itself: call UpdateTimeRemaining() first, on
// it or on a copy. It only counts trusted time, so it doesn't start until that is known.
struct QuestTime {
  double timeRemaining = 0;  // seconds; elapsed at 0 and below
  DateTime lastCheckedTime;  // UTC; Never() until the countdown has started
  DateTime latestTime;       // the latest time of any check; later than lastCheckedTime if the clock was set back
  std::string timeString;    // lastCheckedTime as it is stored

  QuestTime() = default;
  explicit QuestTime(float seconds) { SetTimeRemaining(seconds); }  // starts now

  void SetTimeRemaining(float seconds);
  // Subtracts the time since the last check. Setting the clock back, or correcting it again, doesn't count as time.
  void UpdateTimeRemaining();
  double Left() const;  // seconds, as of now; not below 0

  // Shows the chosen units as text ("2 days, 3 hours") or like a clock ("2:03:00"). Without days, the hours go on
  // beyond 23. Minutes never go beyond 59, so show the hours, too. "Milliseconds" are hundredths of a second.
  std::string DisplayTimeRemaining(bool textFormat, bool returnDays, bool returnHours, bool returnMinutes,
                                   bool returnSeconds, bool returnMilliseconds) const;

  void SetTimeString();   // for WriteJson()
  void ReadTimeString();  // for ReadJson()
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const;
};
