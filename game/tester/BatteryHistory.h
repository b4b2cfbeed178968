#pragma once
#include <array>
#include <deque>

// How much of the battery went in the last quarter of an hour, half hour, hour and hour and a half. A sample every ten
// seconds; while it charges, the sums shrink.
class BatteryHistory {
 public:
  static constexpr std::array<float, 4> windows = {900, 1800, 3600, 5400};  // seconds
  bool Add(double now, float level);                                        // 0 to 1; false: it is not yet due
  std::array<float, 4> Used(double now) const;                              // shares of the whole battery

 private:
  static constexpr double interval = 10;                                     // seconds
  static constexpr size_t most = size_t(double(windows.back()) / interval);  // of the longest window
  struct Sample {
    double time;
    float level;
  };
  std::deque<Sample> samples;
  double last = 0;
};
