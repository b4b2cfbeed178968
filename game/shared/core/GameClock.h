#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// What time it is by a clock that the player cannot move. Days, seasons, cooldowns and offers all go by it.
// `applyAdvanceDays` adds the days that the debug panel has moved on.
struct GameClock {
  static DateTime UtcNow(bool applyAdvanceDays = true);
  static int64_t UtcNowTicks(bool applyAdvanceDays = true) { return UtcNow(applyAdvanceDays).Ticks(); }

  static bool IsTrusted();  // false while only the device's own clock is known

  static inline int advancingDays = 0;
};
