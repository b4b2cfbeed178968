#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSelector.h"

namespace StandardModules::DailyGoals {

// Stored as numbers, so add new types at the end.
enum class DailyGoalEventType { Progress, Completed, AllGoalsBonus, LevelUp };

// A change in the player's goals, points or level that hasn't been shown yet.
struct PendingGoalEvent {
  DailyGoalEventType type = DailyGoalEventType::Progress;
  std::string goalUniqueId;
  int previousCount = 0, newCount = 0, pointsAwarded = 0;
};
FIELDS(PendingGoalEvent, type, goalUniqueId, previousCount, newCount, pointsAwarded)

// For games that grant rewards for levels. Nothing calls it so far: games have to handle points, levels and rewards
// themselves.
class IDailyGoalRewardHandler {
 public:
  virtual ~IDailyGoalRewardHandler() = default;
};

// The player's saved progress. Points, level and counts belong to the current event, and start from 0 in the next.
class DailyGoalUserData {
 public:
  static std::string ActiveEventInstanceId();
  static std::string ActiveGoalDate();
  static std::vector<ActiveDailyGoal> ActiveGoals();
  static void SaveGoals(const std::vector<ActiveDailyGoal>& goals);
  static std::optional<ActiveDailyGoal> FindGoal(const std::string& uniqueId);
  static int CompletedTodayCount();
  static inline Event<> OnGoalsChanged;

  static int Points();
  static int Level();
  static int GetCompletedCount(const std::string& category);
  static int PointsIntoCurrentLevel();
  static int PointsForNextLevel();
  static float LevelProgress();  // 0 to 1
  // For the game, which counts progress itself
  static void SetProgress(int points, int level);
  static void CountCompleted(const std::string& category);

  // Events that haven't been shown yet, oldest first
  static std::vector<PendingGoalEvent> PendingEvents();
  static void SetPendingEvents(const std::vector<PendingGoalEvent>& events);
  static std::optional<PendingGoalEvent> TryDequeueEvent(DailyGoalEventType type);
  static void ClearPendingEvents() { SetPendingEvents({}); }

  static inline IDailyGoalRewardHandler* RewardHandler = nullptr;

 private:
  friend class DailyGoalManager;
  static void Begin(const std::string& instanceId);  // a new event
  static std::string InstanceKey(const std::string& key) { return key + "_" + ActiveEventInstanceId(); }
  static int InstanceValue(const std::string& key);
};

// Selects new goals each day while an event is running. A game that wants daily goals calls Initialize(). If this
// component is in a scene, new days are detected automatically.
class DailyGoalManager : public Singleton<DailyGoalManager> {
 public:
  static void Initialize(const std::string& configJson, IDailyGoalRewardHandler* rewardHandler);
  static void Refresh();
  static void AssignGoalsForDate(const std::string& goalDate);
  static bool HasActiveInstance() { return !DailyGoalUserData::ActiveEventInstanceId().empty(); }
  static inline Event<> OnGoalsRefreshed;

  void OnUpdate() override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  MEMBERS(DailyGoalManager, Component)

 private:
  double nextRolloverCheck = 0;  // real seconds
};

}  // namespace StandardModules::DailyGoals
