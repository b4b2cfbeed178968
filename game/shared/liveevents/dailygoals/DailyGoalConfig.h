#pragma once
#include "engine/base/Members.h"
#include "game/Game.h"

namespace StandardModules::DailyGoals {

enum class DailyGoalSelectionMode { Random, CategoryQuota };
// The sum of all rounds, or the best one. Stored with each goal as a number: a new one comes last.
enum class DailyGoalProgressMode { Increment, Highest };
enum class DailyGoalTargetSource { Fixed, PersonalPercentile };
enum class DailyGoalScheduleMode { Continuous, ExplicitRanges, Weekly, Monthly };
// With the numbers of DateTime::DayOfWeek(), from which DailyGoalSchedule.cpp counts days.
enum class Weekday { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

// FIELDS only name numbers, texts and switches. A choice, a colour, a list or a record is read by a line of its own in
// DailyGoalConfig.cpp, or it keeps its default.

struct DailyGoalCategoryData {
  std::string category;
  Colour color{1, 1, 1, 1};
};

struct DailyGoalCategoryQuota {
  std::string category;
  int count = 0;
};
FIELDS(DailyGoalCategoryQuota, category, count)

// One goal of the pool.
struct DailyGoalDefinition {
  std::string goalId, goalHook;            // the hook names the player's action that counts
  int goalCountMin = 0, goalCountMax = 0;  // a fixed target lies between them
  std::string goalDescription, goalName, goalCategory;
  int pointRewardMin = 0, pointRewardMax = 0;
  bool singleRound = false;        // counts what is done within one round
  int tier = 0;                    // of engagement
  int minLevel = 0, maxLevel = 0;  // 0: no bound
  DailyGoalProgressMode progressMode = DailyGoalProgressMode::Increment;
  DailyGoalTargetSource targetSource = DailyGoalTargetSource::Fixed;
  // A personal target is what the player's own rounds reached: a percentile of this metric, 1 to 99.
  int percentile = 0;
  std::string historyMetric;
  int minHistoryRuns = 0;      // rounds needed first; 0: the general number
  std::string fallbackGoalId;  // given until there are that many
  std::string requiredMode;    // of the game
};
FIELDS(DailyGoalDefinition, goalId, goalHook, goalCountMin, goalCountMax, goalDescription, goalName, goalCategory,
       pointRewardMin, pointRewardMax, singleRound, tier, minLevel, maxLevel, percentile, historyMetric, minHistoryRuns,
       fallbackGoalId, requiredMode)

struct DailyGoalRewardData {
  std::string id;
  int amount = 0;
};
FIELDS(DailyGoalRewardData, id, amount)

struct DailyGoalLevelReward {
  int level = 0;
  std::vector<DailyGoalRewardData> rewards;
};
FIELDS(DailyGoalLevelReward, level)

// What a level costs: (basePoints + increment for each one before it) × multiplier for each one before it.
struct DailyGoalLevelCurveData {
  int basePoints = 100, increment = 0;
  float multiplier = 1;
};
FIELDS(DailyGoalLevelCurveData, basePoints, increment, multiplier)

struct EngagementConfigData {
  float medianSessions = 3, medianSessionLength = 480;  // a day; seconds
  std::map<int, float> tierThresholds;                  // score that a tier requires, 0 to 1
};
FIELDS(EngagementConfigData, medianSessions, medianSessionLength)

// The event is known by its start: if that is changed while it runs, everybody begins anew.
struct DailyGoalScheduleRange {
  int64_t startTicks = 0, endTicks = 0;
};

struct DailyGoalSchedulingData {
  DailyGoalScheduleMode mode = DailyGoalScheduleMode::Continuous;
  std::vector<DailyGoalScheduleRange> ranges;
  Weekday startDay = Weekday::Monday, endDay = Weekday::Sunday;
};

struct DailyGoalConfigData {
  int version = 1, goalsPerDay = 3;
  DailyGoalSelectionMode selectionMode = DailyGoalSelectionMode::Random;
  std::vector<DailyGoalCategoryQuota> categoryQuotas;
  int maxPendingEvents = 100;
  int dailyResetHourUtc = 0;
  int allGoalsBonusPoints = 0;
  int minHistoryRuns = 10, runHistoryWindow = 50;
  std::vector<DailyGoalCategoryData> goalCategories;
  std::vector<DailyGoalDefinition> goalPool;
  EngagementConfigData engagementConfig;
  DailyGoalLevelCurveData levelCurve;
  std::vector<DailyGoalLevelReward> levelRewards;
  DailyGoalSchedulingData scheduling;
};
FIELDS(DailyGoalConfigData, version, goalsPerDay, maxPendingEvents, dailyResetHourUtc, allGoalsBonusPoints,
       minHistoryRuns, runHistoryWindow)

// The configuration of the daily goals. A text with a fault in a number is refused as a whole, so that no goal is
// offered half defined.
class DailyGoalConfig {
 public:
  static const DailyGoalConfigData& Config() { return config; }
  static bool IsLoaded() { return loaded; }
  static void LoadFromJson(const std::string& json);
  static void Reset();
  static inline Event<> OnConfigReloaded;

  static int MinHistoryRunsFor(const DailyGoalDefinition& definition);
  static std::optional<Colour> CategoryColor(const std::string& category);
  static const DailyGoalDefinition* GetDefinition(const std::string& goalId);
  static int GetLevelCost(int level);       // points from the level before; −1 for a level below 1
  static int GetPointsForLevel(int level);  // all points up to there

 private:
  static inline DailyGoalConfigData config;
  static inline bool loaded = false;
};

}  // namespace StandardModules::DailyGoals
