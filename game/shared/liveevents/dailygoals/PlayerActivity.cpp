#include "game/shared/liveevents/dailygoals/PlayerActivity.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/liveevents/dailygoals/DailyGoalConfig.h"
#include "game/shared/save/SaveFileManager.h"

namespace StandardModules::DailyGoals {
namespace {

constexpr int lowestPercentile = 1, highestPercentile = 99;
constexpr int64_t sessionBreak = 30 * TimeSpan::perMinute;

constexpr const char *firstSeenKey = "engagementFirstSeenTicks", *sessionsKey = "engagementTotalSessions",
                     *foregroundKey = "engagementForegroundSeconds", *activityKey = "engagementLastActivityTicks";

SaveFile& EngagementFile() { return SaveFileManager::GetSaveFile("Engagement"); }

}  // namespace

std::vector<int> DailyGoalRunHistory::GetValues(const std::string& metric) {
  if (metric.empty()) return {};
  return SaveFileManager::GetSaveFile(file).Get<std::vector<int>>(MetricKey(metric));
}

std::optional<int> DailyGoalRunHistory::TryGetPercentile(const std::string& metric, int percentile, int minSamples) {
  if (percentile < lowestPercentile || percentile > highestPercentile) {
    LogError("[DailyGoals] Percentile must be between {} and {}, got {}.", lowestPercentile, highestPercentile,
             percentile);
    return {};
  }
  std::vector<int> values = GetValues(metric);
  const int count = int(values.size());
  if (count == 0 || count < minSamples) return {};
  std::sort(values.begin(), values.end());
  // Keep single precision: it can affect the rank.
  const int rank = int(std::ceil(float(percentile) / 100 * float(count)));
  return values[std::clamp(rank, 1, count) - 1];
}

int EngagementTracker::TotalSessions() { return EngagementFile().Get<int>(sessionsKey); }
double EngagementTracker::TotalForegroundSeconds() { return EngagementFile().Get<double>(foregroundKey); }

void EngagementTracker::BeginForeground() {
  const int64_t now = GameClock::UtcNowTicks();
  foregroundStartTicks = now;
  SaveFile& file = EngagementFile();
  const int64_t firstSeen = file.Get<int64_t>(firstSeenKey);
  // A time in the future was stored while the clock was wrong.
  if (firstSeen == 0 || firstSeen > now) file.Set(firstSeenKey, now);
  const int64_t lastActivity = file.Get<int64_t>(activityKey);
  if (lastActivity == 0 || now - lastActivity >= sessionBreak) file.Set(sessionsKey, TotalSessions() + 1);
  file.Set(activityKey, now);
}

void EngagementTracker::EndForeground() {
  if (foregroundStartTicks == 0) return;
  const int64_t now = GameClock::UtcNowTicks();
  SaveFile& file = EngagementFile();
  const int64_t played = std::max<int64_t>(0, now - foregroundStartTicks);  // the clock may have been put back
  file.Set(foregroundKey, TotalForegroundSeconds() + TimeSpan{played}.TotalSeconds());
  file.Set(activityKey, now);
  foregroundStartTicks = 0;
}

float EngagementTracker::DaysTracked() {
  const int64_t firstSeen = EngagementFile().Get<int64_t>(firstSeenKey);
  if (firstSeen == 0) return 1;
  return std::max(1.f, float(TimeSpan{GameClock::UtcNowTicks() - firstSeen}.TotalDays()));
}

float EngagementTracker::SessionsPerDay() { return float(TotalSessions()) / DaysTracked(); }

float EngagementTracker::AverageSessionLengthSeconds() {
  const int sessions = TotalSessions();
  return sessions == 0 ? 0 : float(TotalForegroundSeconds() / sessions);
}

// 0.5 at the median, 1 at twice the median or more.
float EngagementTracker::NormalizeAgainstMedian(float value, float median) {
  return median <= 0 ? 0 : std::clamp(value / median * 0.5f, 0.f, 1.f);
}

float EngagementTracker::Score() {
  if (TotalSessions() == 0) return 0;
  const EngagementConfigData& medians = DailyGoalConfig::Config().engagementConfig;
  return (NormalizeAgainstMedian(SessionsPerDay(), medians.medianSessions) +
          NormalizeAgainstMedian(AverageSessionLengthSeconds(), medians.medianSessionLength)) *
         0.5f;
}

}  // namespace StandardModules::DailyGoals
