#pragma once
#include <array>
#include <deque>

// Measures how much battery was used in the last 15, 30, 60 and 90 minutes, with a sample every ten seconds. Charging
// reduces the sums.
class BatteryHistory {
 public:
  static constexpr std::array<float, 4> windows = {900, 1800, 3600, 5400};  // seconds
  bool Add(double now, float level);                                        // 0 to 1; returns false between samples
  std::array<float, 4> Used(double now) const;                              // fractions of a full battery

 private:
  static constexpr double interval = 10;                                           // seconds
  static constexpr size_t maxSamples = size_t(double(windows.back()) / interval);  // enough for the longest window
  struct Sample {
    double time;
    float level;
  };
  std::deque<Sample> samples;
  double last = 0;
};
