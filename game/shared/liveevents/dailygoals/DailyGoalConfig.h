#pragma once
#include "engine/base/Members.h"
#include "game/Game.h"

namespace StandardModules::DailyGoals {

enum class DailyGoalSelectionMode { Random, CategoryQuota };
// Whether progress is the sum of all rounds or the best one. Stored as a number, so add new modes at the end.
enum class DailyGoalProgressMode { Increment, Highest };
enum class DailyGoalTargetSource { Fixed, PersonalPercentile };
enum class DailyGoalScheduleMode { Continuous, ExplicitRanges, Weekly, Monthly };
// Numbered like DateTime::DayOfWeek(), which DailyGoalSchedule.cpp relies on.
enum class Weekday { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

// FIELDS can only list numbers, strings and flags here. DailyGoalConfig.cpp has to read everything else itself.

struct DailyGoalCategoryData {
  std::string category;
  Colour color{1, 1, 1, 1};
};

struct DailyGoalCategoryQuota {
  std::string category;
  int count = 0;
};
FIELDS(DailyGoalCategoryQuota, category, count)

// A goal that can be offered.
struct DailyGoalDefinition {
  std::string goalId, goalHook;            // the hook names the player's action that counts
  int goalCountMin = 0, goalCountMax = 0;  // range of a fixed target
  std::string goalDescription, goalName, goalCategory;
  int pointRewardMin = 0, pointRewardMax = 0;
  bool singleRound = false;        // only progress within one round counts
  int tier = 0;                    // engagement tier: tierThresholds says how much the player has to play
  int minLevel = 0, maxLevel = 0;  // 0 = no limit
  DailyGoalProgressMode progressMode = DailyGoalProgressMode::Increment;
  DailyGoalTargetSource targetSource = DailyGoalTargetSource::Fixed;
  // A personal target is this percentile (1 to 99) of a metric in the player's own earlier rounds.
  int percentile = 0;
  std::string historyMetric;
  int minHistoryRuns = 0;      // rounds needed for that; 0 = as in DailyGoalConfigData
  std::string fallbackGoalId;  // offered until there are that many
  std::string requiredMode;    // game mode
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

// The points that a level costs: (basePoints + increment × n) × multiplier ^ n, with n levels before it.
struct DailyGoalLevelCurveData {
  int basePoints = 100, increment = 0;
  float multiplier = 1;
};
FIELDS(DailyGoalLevelCurveData, basePoints, increment, multiplier)

struct EngagementConfigData {
  float medianSessions = 3;             // per day
  float medianSessionLength = 480;      // seconds
  std::map<int, float> tierThresholds;  // engagement score that a tier requires, 0 to 1
};
FIELDS(EngagementConfigData, medianSessions, medianSessionLength)

// The start identifies the event: changing it while the event runs resets everybody's progress.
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
  int minHistoryRuns = 10;    // rounds that a personal goal needs
  int runHistoryWindow = 50;  // rounds that a game should store
  std::vector<DailyGoalCategoryData> goalCategories;
  std::vector<DailyGoalDefinition> goalPool;
  EngagementConfigData engagementConfig;
  DailyGoalLevelCurveData levelCurve;
  std::vector<DailyGoalLevelReward> levelRewards;
  DailyGoalSchedulingData scheduling;
};
FIELDS(DailyGoalConfigData, version, goalsPerDay, maxPendingEvents, dailyResetHourUtc, allGoalsBonusPoints,
       minHistoryRuns, runHistoryWindow)

// If a number of a goal is invalid, the whole configuration is rejected, so that no half-defined goal is offered.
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
  static int GetLevelCost(int level);       // points needed on top of the previous level; −1 for levels below 1
  static int GetPointsForLevel(int level);  // total points needed

 private:
  static inline DailyGoalConfigData config;
  static inline bool loaded = false;
};

}  // namespace StandardModules::DailyGoals
