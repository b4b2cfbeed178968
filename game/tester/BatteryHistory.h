#pragma once
#include <array>
#include <deque>

// Measures how much battery was used in the last 15, 30, 60 and 90 minutes, with a sample every ten seconds. Charging
// reduces the sums.
class BatteryHistory {
 public:
  static constexpr std::array<float, 4> windows = {900, 1800, 3600, 5400};  // seconds
  bool Add(double now, float level);  // `level`: 0 to 1; returns false if the last sample is less than ten seconds old
  std::array<float, 4> Used(double now) const;  // fractions of a full battery, one for each of `windows`

 private:
  static constexpr double sampleInterval = 10;                                           // seconds
  static constexpr size_t maxSamples = size_t(double(windows.back()) / sampleInterval);  // for the longest window
  struct Sample {
    double time;
    float level;
  };
  std::deque<Sample> samples;
  double lastSampleTime = 0;
};
