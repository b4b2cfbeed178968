#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// What is renewed after a while: deals, emotes, the free basket, the wheel, sales. Its owner stores when it began:
//
//   if (Renewal{deals.startTime, TimeSpan::perDay}.Due()) DrawNewDeals();
//
// Nothing becomes due while only the device's own clock is known, for the player may have set that. A stored beginning
// in the future can't be right, and would block the renewal until then: what has not begun yet is due.
struct Renewal {
  int64_t begin = 0, length = 0;  // UTC ticks, ticks

  static Renewal Until(int64_t end, int64_t longest) { return {end - longest, longest}; }
  static Renewal NextDay(int64_t last) { return {DateTime(last).Date().Ticks(), TimeSpan::perDay}; }  // at 0:00 UTC

  bool Due() const;
  TimeSpan Left() const;            // to show: from 0 to `length`
  static std::string WhenOnline();  // instead, while nobody knows how long it takes
};
