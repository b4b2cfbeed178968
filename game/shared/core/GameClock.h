#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// The current time. As soon as a time server has answered, it comes from a clock that the player can't change. Days,
// seasons, cooldowns and offers depend on it. Unless `applyAdvanceDays` is false, it is `advancingDays` ahead: the
// number of days that were skipped in the debug panel.
struct GameClock {
  static DateTime UtcNow(bool applyAdvanceDays = true);
  static int64_t UtcNowTicks(bool applyAdvanceDays = true) { return UtcNow(applyAdvanceDays).Ticks(); }

  // False until a time server confirms the time. Always true if NetworkInfo::networkedTime is off.
  static bool IsTrusted();

  static inline int advancingDays = 0;
};
