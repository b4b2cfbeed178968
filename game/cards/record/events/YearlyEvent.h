#pragma once
#include <cstdint>

// Moves events that come back every year. The content only has the dates of the first year.
struct YearlyEvent {
  static int YearsToNext(int64_t end);  // from a run that ends at these ticks to the current run, or the next one
  static void Move(int64_t& ticks, int years);
};
