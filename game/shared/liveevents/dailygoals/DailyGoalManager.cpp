#include "game/shared/liveevents/dailygoals/DailyGoalManager.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSchedule.h"
#include "game/shared/liveevents/dailygoals/PlayerActivity.h"
#include "game/shared/save/SaveFileManager.h"

namespace StandardModules::DailyGoals {

REGISTER(DailyGoalManager)

namespace {

constexpr double ROLLOVER_CHECK_SECONDS = 30;
constexpr const char *instanceKey = "activeEventInstanceId", *dateKey = "activeGoalDate", *eventsKey = "pendingEvents";
// These values belong to an event, and are stored under InstanceKey().
constexpr const char *goalsKey = "activeGoals", *pointsKey = "points", *levelKey = "level";

std::string CountKey(const std::string& category) { return "categoryCount_" + category; }

SaveFile& GoalsFile() { return SaveFileManager::GetSaveFile("DailyGoals"); }

}  // namespace

std::string DailyGoalUserData::ActiveEventInstanceId() { return GoalsFile().Get<std::string>(instanceKey); }
std::string DailyGoalUserData::ActiveGoalDate() { return GoalsFile().Get<std::string>(dateKey); }
int DailyGoalUserData::InstanceValue(const std::string& key) { return GoalsFile().Get<int>(InstanceKey(key)); }

std::vector<ActiveDailyGoal> DailyGoalUserData::ActiveGoals() {
  return GoalsFile().Get<std::vector<ActiveDailyGoal>>(InstanceKey(goalsKey));
}
void DailyGoalUserData::SaveGoals(const std::vector<ActiveDailyGoal>& goals) {
  GoalsFile().Set(InstanceKey(goalsKey), goals);
  OnGoalsChanged();
}

std::optional<ActiveDailyGoal> DailyGoalUserData::FindGoal(const std::string& uniqueId) {
  for (const ActiveDailyGoal& goal : ActiveGoals())
    if (goal.uniqueId == uniqueId) return goal;
  return {};
}

int DailyGoalUserData::CompletedTodayCount() {
  const std::vector<ActiveDailyGoal> goals = ActiveGoals();
  return int(std::count_if(goals.begin(), goals.end(), [](const ActiveDailyGoal& goal) { return goal.completed; }));
}

int DailyGoalUserData::GetCompletedCount(const std::string& category) {
  return category.empty() ? 0 : InstanceValue(CountKey(category));
}
void DailyGoalUserData::CountCompleted(const std::string& category) {
  GoalsFile().Set(InstanceKey(CountKey(category)), GetCompletedCount(category) + 1);
}

int DailyGoalUserData::Points() { return InstanceValue(pointsKey); }
int DailyGoalUserData::Level() { return InstanceValue(levelKey); }
void DailyGoalUserData::SetProgress(int points, int level) {
  GoalsFile().Set(InstanceKey(pointsKey), points);
  GoalsFile().Set(InstanceKey(levelKey), level);
}

int DailyGoalUserData::PointsIntoCurrentLevel() {
  return Points() - std::max(0, DailyGoalConfig::GetPointsForLevel(Level()));
}
int DailyGoalUserData::PointsForNextLevel() { return DailyGoalConfig::GetLevelCost(Level() + 1); }
float DailyGoalUserData::LevelProgress() {
  return std::clamp(float(PointsIntoCurrentLevel()) / float(std::max(1, PointsForNextLevel())), 0.f, 1.f);
}

std::vector<PendingGoalEvent> DailyGoalUserData::PendingEvents() {
  return GoalsFile().Get<std::vector<PendingGoalEvent>>(eventsKey);
}
void DailyGoalUserData::SetPendingEvents(const std::vector<PendingGoalEvent>& events) {
  GoalsFile().Set(eventsKey, events);
}
std::optional<PendingGoalEvent> DailyGoalUserData::TryDequeueEvent(DailyGoalEventType type) {
  std::vector<PendingGoalEvent> events = PendingEvents();
  const auto found = std::find_if(events.begin(), events.end(), [&](const auto& event) { return event.type == type; });
  if (found == events.end()) return {};
  const PendingGoalEvent event = *found;
  events.erase(found);
  SetPendingEvents(events);
  return event;
}

void DailyGoalUserData::Begin(const std::string& instanceId) {
  GoalsFile().Set(instanceKey, instanceId);
  GoalsFile().Set(dateKey, std::string());  // Refresh() then selects new goals
  OnGoalsChanged();
}

void DailyGoalManager::Initialize(const std::string& configJson, IDailyGoalRewardHandler* rewardHandler) {
  DailyGoalConfig::LoadFromJson(configJson);
  DailyGoalUserData::RewardHandler = rewardHandler;
  EngagementTracker::BeginForeground();
  Refresh();
}

void DailyGoalManager::Refresh() {
  // The default configuration describes another event: switching to it would cost the player today's progress.
  if (!DailyGoalConfig::IsLoaded()) return;
  // An untrusted clock may be wrong, so it must not replace goals that the player already has.
  if (!GameClock::IsTrusted() && !DailyGoalUserData::ActiveGoalDate().empty()) return;
  const DateTime now = GameClock::UtcNow();
  const std::string instance = DailyGoalSchedule::GetActiveInstance(now).Id;
  if (instance != DailyGoalUserData::ActiveEventInstanceId()) DailyGoalUserData::Begin(instance);
  if (instance.empty()) return;
  const std::string goalDate = DailyGoalSchedule::GetGoalDate(now);
  if (goalDate != DailyGoalUserData::ActiveGoalDate()) AssignGoalsForDate(goalDate);
}

void DailyGoalManager::AssignGoalsForDate(const std::string& goalDate) {
  const std::vector<ActiveDailyGoal> goals = DailyGoalSelector::SelectGoals(
      DailyGoalConfig::Config(), goalDate, DailyGoalUserData::Level(), EngagementTracker::Score());
  GoalsFile().Set(dateKey, goalDate);
  DailyGoalUserData::SaveGoals(goals);
  OnGoalsRefreshed();
}

void DailyGoalManager::OnUpdate() {
  if (Time::RealNow() < nextRolloverCheck) return;
  nextRolloverCheck = Time::RealNow() + ROLLOVER_CHECK_SECONDS;
  Refresh();
}

void DailyGoalManager::OnPause(bool paused) {
  if (!DailyGoalConfig::IsLoaded()) return;
  if (paused) return EngagementTracker::EndForeground();
  EngagementTracker::BeginForeground();
  Refresh();
}

void DailyGoalManager::OnQuit() {
  if (DailyGoalConfig::IsLoaded()) EngagementTracker::EndForeground();
}

}  // namespace StandardModules::DailyGoals
