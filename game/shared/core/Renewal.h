#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// Decides when something is renewed: deals, emotes, the free basket, the wheel, sales. The owner stores the last time:
//
//   if (Renewal{deals.startTime, TimeSpan::perDay}.Due()) DrawNewDeals();
//
// Nothing is due until the time is trusted, because the player may have changed the device's clock. A stored start in
// the future can't be right, and would block the renewal until then, so it counts as due.
struct Renewal {
  int64_t begin = 0;   // UTC ticks
  int64_t length = 0;  // ticks until the next renewal

  // For owners that store the end. `longest` is the longest possible time until then.
  static Renewal Until(int64_t end, int64_t longest) { return {end - longest, longest}; }
  // Renewed at 0:00 UTC.
  static Renewal NextDay(int64_t lastRenewal) { return {DateTime(lastRenewal).Date().Ticks(), TimeSpan::perDay}; }

  bool Due() const;
  TimeSpan Left() const;            // for display: from 0 to `length`
  static std::string WhenOnline();  // the text to show while the time isn't trusted
};
