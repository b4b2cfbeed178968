#pragma once
#include <set>

#include "game/shared/liveevents/dailygoals/DailyGoalConfig.h"

namespace StandardModules::DailyGoals {

// One of today's goals, as it is saved.
struct ActiveDailyGoal {
  std::string uniqueId, goalId, goalHook, goalCategory, goalDate;
  int tier = 0, targetCount = 0;
  int totalCount = 0;  // the sum of all rounds, or the best one: see progressMode
  int roundCount = 0;  // the latest round, or the best one
  int pointReward = 0;
  bool singleRound = false, completed = false;
  DailyGoalProgressMode progressMode = DailyGoalProgressMode::Increment;
  std::string requiredMode;

  int CountedProgress() const { return singleRound ? roundCount : totalCount; }
  float NormalizedProgress() const;  // 0 to 1
};
FIELDS(ActiveDailyGoal, uniqueId, goalId, goalHook, goalCategory, goalDate, tier, targetCount, totalCount, roundCount,
       pointReward, singleRound, completed, progressMode, requiredMode)

// The player's actions that the game can report. Only goals that count one of them are offered.
struct DailyGoalEventDispatcher {
  static inline std::set<std::string> RegisteredHooks;
  static inline std::string CurrentMode;  // not used so far
  static bool IsHookRegistered(const std::string& hook) { return RegisteredHooks.count(hook) && !hook.empty(); }
};

struct DailyGoalSelector {
  // The same arguments, registered hooks and earlier rounds always give the same goals.
  static std::vector<ActiveDailyGoal> SelectGoals(const DailyGoalConfigData& config, const std::string& goalDate,
                                                  int playerLevel, float engagementScore);
  static int StableSeed(const std::string& value);
};

}  // namespace StandardModules::DailyGoals
