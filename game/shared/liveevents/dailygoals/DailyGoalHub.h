#pragma once
#include "engine/base/DateTime.h"
#include "game/shared/liveevents/dailygoals/DailyGoalDisplay.h"
#include "game/shared/liveevents/dailygoals/DailyGoalManager.h"

namespace StandardModules::DailyGoals::UI {

// The time until the goals change or the event ends.
struct DailyGoalScheduleTimer {
  static std::optional<TimeSpan> TryGetRemaining();                         // empty if no event is running
  static std::string Format(TimeSpan remaining);                            // "1d 5h", "5h 7m", "59m 59s"
  static void Apply(const Ref<Text>& label, const Ref<SceneObject>& root);  // hidden if no event is running
};

// A countdown that is updated every second.
class GoalTimer : public Component {
 public:
  Ref<Text> _timer;
  Ref<SceneObject> _timerRoot;  // null = the text itself
  void OnUpdate() override;
  MEMBERS(GoalTimer, Component, _timer, _timerRoot)

 protected:
  void RefreshTimer() { DailyGoalScheduleTimer::Apply(_timer, _timerRoot); }

 private:
  double nextRefresh = 0;  // real seconds
};

// Shows the player's level in this event, and the progress to the next.
class DailyGoalLevelProgressBar : public ProgressRow {
 public:
  Ref<Text> _currentLevel, _nextLevel;

  void Refresh();
  void PlayGain(int gainedPoints);  // animates the gain, from 0 if it brought a new level
  void OnEnable() override;
  MEMBERS(DailyGoalLevelProgressBar, ProgressRow, _currentLevel, _nextLevel)
};

// Shows today's goals and the level that they bring. On opening, it animates the points that haven't been shown yet.
class DailyGoalHubPopup : public GoalTimer {
 public:
  struct CategoryTotalDisplay {
    std::string category;  // the `goalCategory` of the goals to count
    std::string format = "{name}\n{count}";
    Ref<Text> label;
  };
  Ref<DailyGoalLevelProgressBar> _levelProgress;
  std::vector<CategoryTotalDisplay> _categoryTotals;
  std::vector<Ref<SceneObject>> _dailyProgressFlags;  // one is shown per completed goal
  Ref<Text> _allDailyGoalBonus;
  std::string _allDailyGoalBonusFormat = "+ {bonus}\nAll {count} bonus";
  bool _closeOnPlay = true;
  std::vector<Ref<DailyGoalDisplay>> _currentGoals;  // existing cards
  Ref<DailyGoalDisplay> _goalDisplayPrefab;          // copied if there are more goals than cards
  Ref<SceneObject> _goalDisplayParent;               // null = the hub
  Event<> OnPlayStarted;

  void Open();  // called by OnEnable; to open the hub, activate its object
  void Refresh();
  void OnEnable() override;
  MEMBERS(DailyGoalHubPopup, GoalTimer, _levelProgress, _categoryTotals, _dailyProgressFlags, _allDailyGoalBonus,
          _allDailyGoalBonusFormat, _closeOnPlay, _currentGoals, _goalDisplayPrefab, _goalDisplayParent)

 private:
  int DrainBankedPoints();
  void RefreshToday();
  void RefreshGoals();
  void OnPlayRequested();
};
FIELDS(DailyGoalHubPopup::CategoryTotalDisplay, category, format, label)

// Opens the hub, and shows how many goals are completed.
class DailyGoalHomeButton : public GoalTimer {
 public:
  Ref<Button> _button;
  Ref<DailyGoalHubPopup> _hubPopup;
  Ref<Text> _goalProgress;
  std::string _goalProgressFormat = "{current}/{total}";
  Event<> OnPressed;

  void Open();
  void Refresh();
  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(DailyGoalHomeButton, GoalTimer, _button, _hubPopup, _goalProgress, _goalProgressFormat)
};

// Shows after a game how it advanced each goal, one after the other on the same card.
class PostGameGoalDisplay : public Component {
 public:
  Ref<DailyGoalDisplay> _goalDisplay;
  Event<> OnSequenceComplete;

  void Play();
  bool HasUpdates() const { return !updates.empty(); }  // whether the last Play() had something to show
  void OnEnable() override { Play(); }
  void OnDisable() override;
  MEMBERS(PostGameGoalDisplay, Component, _goalDisplay)

 private:
  struct GoalUpdate {
    std::string uniqueId;
    int fromCount = 0;
  };
  void Collect(DailyGoalEventType type);
  void ShowNext();
  std::vector<GoalUpdate> updates;
  size_t next = 0;
  bool running = false;
};

}  // namespace StandardModules::DailyGoals::UI
