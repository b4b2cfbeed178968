#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// The current time, from a clock that the player can't change. Days, seasons, cooldowns and offers depend on it.
// `applyAdvanceDays` adds the days that were skipped in the debug panel.
struct GameClock {
  static DateTime UtcNow(bool applyAdvanceDays = true);
  static int64_t UtcNowTicks(bool applyAdvanceDays = true) { return UtcNow(applyAdvanceDays).Ticks(); }

  static bool IsTrusted();  // false while only the device's own clock is known

  static inline int advancingDays = 0;
};
