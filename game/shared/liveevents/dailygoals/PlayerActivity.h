#pragma once
#include "game/Game.h"

namespace StandardModules::DailyGoals {

// The results of the latest rounds, by metric. No game stores any so far: each round should append a number to the list
// under MetricKey(). Until then, only the fallbacks of personal goals are offered.
struct DailyGoalRunHistory {
  static constexpr const char* file = "RunHistory";
  static std::string MetricKey(const std::string& metric) { return "metric_" + metric; }
  static std::vector<int> GetValues(const std::string& metric);
  static int GetSampleCount(const std::string& metric) { return int(GetValues(metric).size()); }
  // The value that `percentile` percent (1 to 99) of the rounds didn't exceed. Empty below `minSamples` rounds.
  static std::optional<int> TryGetPercentile(const std::string& metric, int percentile, int minSamples);
};

// Measures how much the player plays, compared with others: 0.5 is the median player. A break of half an hour ends a
// session.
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
  static inline int64_t foregroundStartTicks = 0;  // 0 = in the background
};

}  // namespace StandardModules::DailyGoals
