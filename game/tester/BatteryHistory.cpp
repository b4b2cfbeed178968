#include "game/tester/BatteryHistory.h"

bool BatteryHistory::Add(double now, float level) {
  if (now - lastSampleTime <= sampleInterval) return false;
  lastSampleTime = now;
  samples.push_back({now, level});
  if (samples.size() > maxSamples) samples.pop_front();
  return true;
}

std::array<float, 4> BatteryHistory::Used(double now) const {
  std::array<float, 4> used{};
  static_assert(used.size() == windows.size());
  for (size_t i = 1; i < samples.size(); ++i)
    for (size_t w = 0; w < windows.size(); ++w)
      if (now - samples[i].time <= double(windows[w])) used[w] += samples[i - 1].level - samples[i].level;
  return used;
}
