#pragma once
#include <cstdint>

// Events of the calendar come again each year. Their data gives the days of the first one.
struct YearlyEvent {
  static int YearsToNext(int64_t end);  // from one that ends at these ticks to the one that runs or comes next
  static void Move(int64_t& ticks, int years);
};
