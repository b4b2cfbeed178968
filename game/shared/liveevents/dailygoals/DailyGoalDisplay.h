#pragma once
#include "engine/interface/Button.h"
#include "engine/motion/Tween.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSelector.h"

namespace StandardModules::DailyGoals::UI {

// Fills the named places of a pattern such as "{current}/{total}". Without a pattern only the first value shows.
struct DailyGoalUIFormat {
  using Value = std::pair<const char*, std::string>;
  static std::string Apply(std::string pattern, std::initializer_list<Value> values);
};

// Makes a rectangle as long as the progress says. What the template draws is the full length.
class DailyGoalProgressFill : public Component {
 public:
  enum class FillMode { Anchor, Width };  // by its right anchor, or by its own width
  static constexpr bool flat = true;
  FillMode _mode = FillMode::Anchor;
  Ref<Rect> _fill;  // none: the component's own

  void Apply(float progress);  // 0 to 1
  float Progress() const { return progress; }
  MEMBERS(DailyGoalProgressFill, Component, _mode, _fill)

 private:
  bool fullExtentCaptured = false;
  float fullAnchorMaxX = 1, fullWidth = 0, progress = 1;
};

// A bar with a count that can run up to its new value.
class ProgressRow : public Component {
 public:
  Ref<DailyGoalProgressFill> _progressBar;
  Ref<Text> _progressText;
  std::string _progressFormat = "{current}/{total}";
  bool _animateProgressBar = true, _animateProgressText = true;
  float _animationDuration = 1;              // seconds
  Ref<SceneObject> _progressFinishedVisual;  // shown once it has run up

  bool IsAnimating() const { return running.Playing(); }
  void OnDisable() override { running.Kill(); }
  MEMBERS(ProgressRow, Component, _progressBar, _progressText, _progressFormat, _animateProgressBar,
          _animateProgressText, _animationDuration, _progressFinishedVisual)

 protected:
  void ShowProgress(int current, int total);
  void RunUp(int from, int to, int total, std::function<void()> finish);  // `finish` is not called if it is stopped

 private:
  void ShowBar(float current, int total);
  void ShowCount(int current, int total);
  Tween running;
};

// Starts a game of the mode that a goal asks for.
class IDailyGoalPlayBridge {
 public:
  virtual ~IDailyGoalPlayBridge() = default;
  virtual void PlayForGoal(const std::string& requiredMode) = 0;
};

// The card of one goal.
class DailyGoalDisplay : public ProgressRow {
 public:
  Ref<Text> _goalName, _goalDescription, _goalCategory, _goalPoints;
  std::string _goalPointsFormat = "+ {points}";
  Ref<SceneObject> _goalProgressBarRoot;   // none: the bar itself
  Ref<SceneObject> _goalCompletionVisual;  // shown on completed goals
  std::vector<Ref<Widget>> _goalCategoryRecolor;
  Ref<Button> _goButton;
  bool _hideProgressBarWhenComplete = true, _hideGoButtonWhenComplete = true;

  void Bind(const std::optional<ActiveDailyGoal>& goal);  // none hides the card
  void BindAnimated(const ActiveDailyGoal& goal, int fromCount, std::function<void()> onComplete);
  const std::optional<ActiveDailyGoal>& Goal() const { return goal; }

  static inline IDailyGoalPlayBridge* PlayBridge = nullptr;  // whoever sets it takes it away before he ends
  static inline Event<const ActiveDailyGoal&> OnPlayRequested;

  void OnCreate() override;
  MEMBERS(DailyGoalDisplay, ProgressRow, _goalName, _goalDescription, _goalCategory, _goalPoints, _goalPointsFormat,
          _goalProgressBarRoot, _goalCompletionVisual, _goalCategoryRecolor, _goButton, _hideProgressBarWhenComplete,
          _hideGoButtonWhenComplete)

 private:
  void BindShared(const ActiveDailyGoal& shown);
  void ShowOpenParts(bool runsUp);
  void RequestPlay();
  int Counted() const { return std::min(goal->CountedProgress(), goal->targetCount); }
  std::optional<ActiveDailyGoal> goal;
};

}  // namespace StandardModules::DailyGoals::UI
