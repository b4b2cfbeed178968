#pragma once
#include <cstdint>

// Moves events that come back every year. The content only has the dates of the first year.
struct YearlyEvent {
  // How many years to move a run that ended at `end` (ticks), to get the current run or, if there is none, the next
  // one. Returns 0 while that run isn't over.
  static int YearsToNext(int64_t end);
  static void Move(int64_t& ticks, int years);
};
