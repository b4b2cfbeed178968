#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSelector.h"

namespace StandardModules::DailyGoals {

// Stored as numbers: a new one comes last.
enum class DailyGoalEventType { Progress, Completed, AllGoalsBonus, LevelUp };

// Something that a screen has yet to show.
struct PendingGoalEvent {
  DailyGoalEventType type = DailyGoalEventType::Progress;
  std::string goalUniqueId;
  int previousCount = 0, newCount = 0, pointsAwarded = 0;
};
FIELDS(PendingGoalEvent, type, goalUniqueId, previousCount, newCount, pointsAwarded)

// For a game that pays the rewards of a level. Nothing calls it so far: points, levels and rewards are the game's work.
class IDailyGoalRewardHandler {
 public:
  virtual ~IDailyGoalRewardHandler() = default;
};

// The stored state. Points, level and counts belong to the current event: a new one begins at 0.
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
  // For the game, which does the counting
  static void SetProgress(int points, int level);
  static void CountCompleted(const std::string& category);

  // What screens have yet to show, oldest first
  static std::vector<PendingGoalEvent> PendingEvents();
  static void SetPendingEvents(const std::vector<PendingGoalEvent>& events);
  static std::optional<PendingGoalEvent> TryDequeueEvent(DailyGoalEventType type);
  static void ClearPendingEvents() { SetPendingEvents({}); }

  static inline IDailyGoalRewardHandler* RewardHandler = nullptr;

 private:
  friend class DailyGoalManager;
  static void Begin(const std::string& instanceId);
  static std::string InstanceKey(const std::string& key) { return key + "_" + ActiveEventInstanceId(); }
  static int InstanceValue(const std::string& key);
};

// Draws new goals each day for as long as an event is on. A game that wants daily goals calls Initialize; with this
// component in a scene each new day is noticed by itself.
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
