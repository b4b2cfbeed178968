#include "engine/assets/Content.h"
#include "game/shared/liveevents/kit/KitLive.h"

REGISTER(KitGoals)

using namespace StandardModules::DailyGoals;

void KitGoals::OnCreate() {
  DailyGoalEventDispatcher::RegisteredHooks.insert(hooks.begin(), hooks.end());
  DailyGoalManager::Initialize(Content::ReadOrThrow("settings/goals.sample.json"), nullptr);
  UI::DailyGoalDisplay::PlayBridge = this;
}
void KitGoals::OnDestroy() { UI::DailyGoalDisplay::PlayBridge = nullptr; }

void KitGoals::PlayForGoal(const std::string& requiredMode) {
  SetText(note, "A game begins" + (requiredMode.empty() ? "" : ": " + requiredMode));
}

void KitGoals::Report(const std::string& hook, int count) {
  std::vector<ActiveDailyGoal> goals = DailyGoalUserData::ActiveGoals();
  std::vector<PendingGoalEvent> events = DailyGoalUserData::PendingEvents();
  int points = DailyGoalUserData::Points(), level = DailyGoalUserData::Level();
  bool completedOne = false;
  for (ActiveDailyGoal& goal : goals) {
    if (goal.goalHook != hook || goal.completed) continue;
    const bool bestRoundCounts = goal.progressMode == DailyGoalProgressMode::Highest;
    const int before = goal.CountedProgress();
    goal.roundCount = bestRoundCounts ? std::max(goal.roundCount, count) : count;
    goal.totalCount = bestRoundCounts ? std::max(goal.totalCount, count) : goal.totalCount + count;
    const int now = goal.CountedProgress();
    events.push_back({DailyGoalEventType::Progress, goal.uniqueId, before, now, 0});
    if (now < goal.targetCount) continue;

    goal.completed = completedOne = true;
    points += goal.pointReward;
    DailyGoalUserData::CountCompleted(goal.goalCategory);
    events.push_back({DailyGoalEventType::Completed, goal.uniqueId, now, now, goal.pointReward});
  }
  const DailyGoalConfigData& config = DailyGoalConfig::Config();
  const auto completed = [](const ActiveDailyGoal& goal) { return goal.completed; };
  if (completedOne && std::all_of(goals.begin(), goals.end(), completed)) {
    points += config.allGoalsBonusPoints;
    events.push_back({.type = DailyGoalEventType::AllGoalsBonus, .pointsAwarded = config.allGoalsBonusPoints});
  }
  for (; points >= DailyGoalConfig::GetPointsForLevel(level + 1); ++level)
    events.push_back({.type = DailyGoalEventType::LevelUp, .previousCount = level, .newCount = level + 1});

  const int excess = int(events.size()) - config.maxPendingEvents;
  if (excess > 0) events.erase(events.begin(), events.begin() + excess);
  DailyGoalUserData::SetPendingEvents(events);
  DailyGoalUserData::SetProgress(points, level);
  DailyGoalUserData::SaveGoals(goals);
  SetText(note, fmt::format("{} +{}", hook, count));
}
