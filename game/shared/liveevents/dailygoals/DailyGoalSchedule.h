#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

namespace StandardModules::DailyGoals {

// Determines the current event and the day of its goals. Days, weeks and months begin at the reset hour, in UTC.
struct DailyGoalSchedule {
  // One run of an event, with its own points and levels.
  struct Instance {
    std::string Id;  // empty if no event is running
    DateTime StartUtc, EndUtc;
    bool IsValid() const { return !Id.empty(); }
  };
  static Instance GetActiveInstance(DateTime utcNow);

  static std::string GetGoalDate(DateTime utcNow);    // "20250309"
  static DateTime ResetAlignedDate(DateTime utcNow);  // time of the last reset
  static DateTime GetNextDailyReset(DateTime utcNow) { return ResetAlignedDate(utcNow).AddDays(1); }
};

}  // namespace StandardModules::DailyGoals
