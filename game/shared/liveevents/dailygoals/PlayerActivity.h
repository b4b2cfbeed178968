#pragma once
#include "game/Game.h"

namespace StandardModules::DailyGoals {

// What the player reached in his last rounds, by metric. No game stores any so far: each round would add a number to
// the list under MetricKey. Until then fixed goals stand in for personal ones.
struct DailyGoalRunHistory {
  static constexpr const char* file = "RunHistory";
  static std::string MetricKey(const std::string& metric) { return "metric_" + metric; }
  static std::vector<int> GetValues(const std::string& metric);
  static int GetSampleCount(const std::string& metric) { return int(GetValues(metric).size()); }
  // The value that `percentile` per cent of the rounds (1 to 99) did not exceed. None with fewer than `minSamples`.
  static std::optional<int> TryGetPercentile(const std::string& metric, int percentile, int minSamples);
};

// How much the player plays, measured against others: 0.5 is the median player. A break of half an hour ends a session.
class EngagementTracker {
 public:
  static void BeginForeground();
  static void EndForeground();

  static float DaysTracked();  // at least 1
  static float SessionsPerDay();
  static float AverageSessionLengthSeconds();
  static float Score();  // 0 to 1
  static float NormalizeAgainstMedian(float value, float median);
  static int TotalSessions();
  static double TotalForegroundSeconds();

 private:
  static inline int64_t foregroundStartTicks = 0;  // 0: in the background
};

}  // namespace StandardModules::DailyGoals
