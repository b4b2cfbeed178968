#pragma once
#include "engine/base/DateTime.h"
#include "game/shared/liveevents/dailygoals/DailyGoalDisplay.h"
#include "game/shared/liveevents/dailygoals/DailyGoalManager.h"

namespace StandardModules::DailyGoals::UI {

// The time until the goals change, or the event ends.
struct DailyGoalScheduleTimer {
  static std::optional<TimeSpan> TryGetRemaining();                         // none while no event is on
  static std::string Format(TimeSpan remaining);                            // "1d 5h", "5h 7m", "59m 59s"
  static void Apply(const Ref<Text>& label, const Ref<SceneObject>& root);  // hidden while no event is on
};

// A timer whose text is updated each second.
class GoalTimer : public Component {
 public:
  Ref<Text> _timer;
  Ref<SceneObject> _timerRoot;  // none: the text itself
  void OnUpdate() override;
  MEMBERS(GoalTimer, Component, _timer, _timerRoot)

 protected:
  void RefreshTimer() { DailyGoalScheduleTimer::Apply(_timer, _timerRoot); }

 private:
  double nextRefresh = 0;  // real seconds
};

// The player's level in this event and his way to the next.
class DailyGoalLevelProgressBar : public ProgressRow {
 public:
  Ref<Text> _currentLevel, _nextLevel;

  void Refresh();
  void PlayGain(int gainedPoints);  // runs up by them, from 0 when they brought a level
  void OnEnable() override;
  MEMBERS(DailyGoalLevelProgressBar, ProgressRow, _currentLevel, _nextLevel)
};

// Today's goals and the level that they bring. When it opens it shows what was earned since it was last seen.
class DailyGoalHubPopup : public GoalTimer {
 public:
  struct CategoryTotalDisplay {
    std::string category;  // one of the config's `goalCategories`; for any other name the total stays 0
    std::string format = "{name}\n{count}";
    Ref<Text> label;
  };
  Ref<DailyGoalLevelProgressBar> _levelProgress;
  std::vector<CategoryTotalDisplay> _categoryTotals;
  std::vector<Ref<SceneObject>> _dailyProgressFlags;  // one more is shown for each completed goal
  Ref<Text> _allDailyGoalBonus;
  std::string _allDailyGoalBonusFormat = "+ {bonus}\nAll {count} bonus";
  bool _closeOnPlay = true;
  std::vector<Ref<DailyGoalDisplay>> _currentGoals;  // the existing cards
  Ref<DailyGoalDisplay> _goalDisplayPrefab;          // copied when there are more goals than cards
  Ref<SceneObject> _goalDisplayParent;               // none: the hub
  Event<> OnPlayStarted;

  void Open();  // called by OnEnable: to open the hub, switch its object on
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

// Opens the hub, and tells how many goals are done.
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

// Shows after a game what it did for each goal, one after the other on the same card.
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
