#include "game/shared/liveevents/dailygoals/DailyGoalHub.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSchedule.h"

namespace StandardModules::DailyGoals::UI {

REGISTER(GoalTimer)
REGISTER(DailyGoalLevelProgressBar)
REGISTER(DailyGoalHubPopup)
REGISTER(DailyGoalHomeButton)
REGISTER(PostGameGoalDisplay)

std::optional<TimeSpan> DailyGoalScheduleTimer::TryGetRemaining() {
  const DateTime now = GameClock::UtcNow();
  const DailyGoalSchedule::Instance instance = DailyGoalSchedule::GetActiveInstance(now);
  if (!instance.IsValid()) return {};
  const DateTime end = std::min(instance.EndUtc, DailyGoalSchedule::GetNextDailyReset(now));
  return std::max(TimeSpan(), end - now);
}

std::string DailyGoalScheduleTimer::Format(TimeSpan remaining) {
  remaining = std::max(TimeSpan(), remaining);
  if (remaining.Days() > 0) return fmt::format("{}d {}h", remaining.Days(), remaining.Hours());
  if (remaining.Hours() > 0) return fmt::format("{}h {}m", remaining.Hours(), remaining.Minutes());
  return fmt::format("{}m {}s", remaining.Minutes(), remaining.Seconds());
}

void DailyGoalScheduleTimer::Apply(const Ref<Text>& label, const Ref<SceneObject>& root) {
  const std::optional<TimeSpan> remaining = TryGetRemaining();
  if (root)
    ShowPart(root, remaining.has_value());
  else
    ShowPart(label, remaining.has_value());
  if (remaining) SetText(label, Format(*remaining));
}

void GoalTimer::OnUpdate() {
  if (Time::RealNow() < nextRefresh) return;
  nextRefresh = Time::RealNow() + 1;
  RefreshTimer();
}

// The hub is enabled first, and may already be animating a gain.
void DailyGoalLevelProgressBar::OnEnable() {
  if (!IsAnimating()) Refresh();
}

void DailyGoalLevelProgressBar::Refresh() {
  if (!DailyGoalConfig::IsLoaded()) return;
  const int level = DailyGoalUserData::Level();
  SetText(_currentLevel, std::to_string(level));
  SetText(_nextLevel, std::to_string(level + 1));
  ShowProgress(DailyGoalUserData::PointsIntoCurrentLevel(), DailyGoalUserData::PointsForNextLevel());
}

void DailyGoalLevelProgressBar::PlayGain(int gainedPoints) {
  if (!DailyGoalConfig::IsLoaded()) return;
  Refresh();
  const int currentPoints = DailyGoalUserData::PointsIntoCurrentLevel();
  const int from = std::max(0, currentPoints - std::max(0, gainedPoints));
  if (from < currentPoints)
    AnimateProgress(from, currentPoints, DailyGoalUserData::PointsForNextLevel(), nullptr);
  else
    ShowPart(_progressFinishedVisual, true);  // there is nothing to animate
}

void DailyGoalHubPopup::OnEnable() {
  Subscribe(DailyGoalUserData::OnGoalsChanged, &DailyGoalHubPopup::Refresh);
  Subscribe(DailyGoalDisplay::OnPlayRequested, &DailyGoalHubPopup::OnPlayRequested);
  Open();
}

void DailyGoalHubPopup::Open() {
  if (!DailyGoalConfig::IsLoaded()) return;
  const int gained = DrainBankedPoints();
  Refresh();
  if (_levelProgress) _levelProgress->PlayGain(gained);
  DailyGoalUserData::ClearPendingEvents();
}

// Removes all events that award points, and returns the sum. PostGameGoalDisplay has removed those that it showed.
int DailyGoalHubPopup::DrainBankedPoints() {
  int points = 0;
  for (const DailyGoalEventType type : {DailyGoalEventType::Completed, DailyGoalEventType::AllGoalsBonus})
    while (const auto event = DailyGoalUserData::TryDequeueEvent(type)) points += event->pointsAwarded;
  return points;
}

void DailyGoalHubPopup::Refresh() {
  if (!DailyGoalConfig::IsLoaded()) return;
  if (_levelProgress) _levelProgress->Refresh();
  for (const auto& [category, format, label] : _categoryTotals) {
    const std::string count = std::to_string(DailyGoalUserData::GetCompletedCount(category));
    SetText(label, DailyGoalUIFormat::Apply(format, {{"name", category}, {"count", count}}));
  }
  RefreshToday();
  RefreshGoals();
  RefreshTimer();
}

void DailyGoalHubPopup::RefreshToday() {
  const int completed = DailyGoalUserData::CompletedTodayCount();
  for (int i = 0; i < int(_dailyProgressFlags.size()); ++i) ShowPart(_dailyProgressFlags[i], i < completed);
  const int bonus = DailyGoalConfig::Config().allGoalsBonusPoints;
  ShowPart(_allDailyGoalBonus, bonus > 0);
  const std::string goals = std::to_string(DailyGoalUserData::ActiveGoals().size());
  SetText(_allDailyGoalBonus,
          DailyGoalUIFormat::Apply(_allDailyGoalBonusFormat, {{"bonus", std::to_string(bonus)}, {"count", goals}}));
}

void DailyGoalHubPopup::RefreshGoals() {
  const std::vector<ActiveDailyGoal> goals = DailyGoalUserData::ActiveGoals();
  if (_goalDisplayPrefab) {
    SceneObject* parent = _goalDisplayParent ? _goalDisplayParent.Get() : object;
    while (_currentGoals.size() < goals.size()) _currentGoals.emplace_back(Copy(_goalDisplayPrefab.Get(), parent));
  } else if (_currentGoals.size() < goals.size()) {
    LogError("[DailyGoals] {} needs {} goal displays but has {} and no goalDisplayPrefab to make more.", object->name,
             goals.size(), _currentGoals.size());
  }
  for (size_t i = 0; i < _currentGoals.size(); ++i)
    if (const Ref<DailyGoalDisplay>& card = _currentGoals[i])
      card->Bind(i < goals.size() ? std::optional(goals[i]) : std::nullopt);
}

void DailyGoalHubPopup::OnPlayRequested() {
  OnPlayStarted();
  if (_closeOnPlay) object->SetActive(false);
}

void DailyGoalHomeButton::OnCreate() {
  if (_button) _button->onClick.Add(this, &DailyGoalHomeButton::Open);
}

void DailyGoalHomeButton::OnEnable() {
  Subscribe(DailyGoalUserData::OnGoalsChanged, &DailyGoalHomeButton::Refresh);
  Refresh();
}

void DailyGoalHomeButton::Refresh() {
  if (!DailyGoalConfig::IsLoaded()) return;
  const std::string completedCount = std::to_string(DailyGoalUserData::CompletedTodayCount());
  const std::string goalCount = std::to_string(DailyGoalUserData::ActiveGoals().size());
  SetText(_goalProgress,
          DailyGoalUIFormat::Apply(_goalProgressFormat, {{"current", completedCount}, {"total", goalCount}}));
  RefreshTimer();
}

void DailyGoalHomeButton::Open() {
  OnPressed();
  ShowPart(_hubPopup, true);
}

void PostGameGoalDisplay::OnDisable() {
  running = false;
  updates.clear();
}

void PostGameGoalDisplay::Play() {
  updates.clear();
  next = 0;
  running = true;
  Collect(DailyGoalEventType::Progress);
  Collect(DailyGoalEventType::Completed);
  ShowNext();
}

// Combines several events of a goal into one animation, from the lowest count.
void PostGameGoalDisplay::Collect(DailyGoalEventType type) {
  while (const auto event = DailyGoalUserData::TryDequeueEvent(type)) {
    if (event->goalUniqueId.empty()) continue;
    const auto same = [&](const GoalUpdate& update) { return update.uniqueId == event->goalUniqueId; };
    const auto known = std::find_if(updates.begin(), updates.end(), same);
    if (known == updates.end())
      updates.push_back({event->goalUniqueId, event->previousCount});
    else
      known->fromCount = std::min(known->fromCount, event->previousCount);
  }
}

void PostGameGoalDisplay::ShowNext() {
  if (!running) return;
  while (_goalDisplay && next < updates.size()) {
    const GoalUpdate update = updates[next++];
    if (const auto goal = DailyGoalUserData::FindGoal(update.uniqueId))  // otherwise it was a goal of another day
      return _goalDisplay->BindAnimated(*goal, update.fromCount, [this] { ShowNext(); });
  }
  running = false;
  OnSequenceComplete();
}

}  // namespace StandardModules::DailyGoals::UI
