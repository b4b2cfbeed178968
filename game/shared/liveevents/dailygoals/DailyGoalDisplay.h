#pragma once
#include "engine/interface/Button.h"
#include "engine/motion/Tween.h"
#include "game/shared/liveevents/dailygoals/DailyGoalSelector.h"

namespace StandardModules::DailyGoals::UI {

// Fills in the placeholders of a pattern such as "{current}/{total}". If the pattern is empty, returns the first value.
struct DailyGoalUIFormat {
  using Value = std::pair<const char*, std::string>;
  static std::string Apply(std::string pattern, std::initializer_list<Value> values);
};

// Resizes a rectangle to show progress. Its size in the template is the full length.
class DailyGoalProgressFill : public Component {
 public:
  enum class FillMode { Anchor, Width };  // moves the right anchor, or changes the width
  static constexpr bool isUI = true;
  FillMode _mode = FillMode::Anchor;
  Ref<Rect> _fill;  // null = the component's own rectangle

  void Apply(float progress);  // 0 to 1
  float Progress() const { return progress; }
  MEMBERS(DailyGoalProgressFill, Component, _mode, _fill)

 private:
  bool fullExtentCaptured = false;
  float fullAnchorMaxX = 1, fullWidth = 0, progress = 1;
};

// A progress bar with a count, which can be animated.
class ProgressRow : public Component {
 public:
  Ref<DailyGoalProgressFill> _progressBar;
  Ref<Text> _progressText;
  std::string _progressFormat = "{current}/{total}";
  bool _animateProgressBar = true, _animateProgressText = true;
  float _animationDuration = 1;              // seconds
  Ref<SceneObject> _progressFinishedVisual;  // shown at the end of the animation

  bool IsAnimating() const { return animation.Playing(); }
  void OnDisable() override { animation.Kill(); }
  MEMBERS(ProgressRow, Component, _progressBar, _progressText, _progressFormat, _animateProgressBar,
          _animateProgressText, _animationDuration, _progressFinishedVisual)

 protected:
  void ShowProgress(int current, int total);
  // `onComplete` isn't called if the animation is stopped.
  void AnimateProgress(int from, int to, int total, std::function<void()> onComplete);

 private:
  void ShowBar(float current, int total);
  void ShowCount(int current, int total);
  Tween animation;
};

// Starts a game in the mode that a goal requires.
class IDailyGoalPlayBridge {
 public:
  virtual ~IDailyGoalPlayBridge() = default;
  virtual void PlayForGoal(const std::string& requiredMode) = 0;
};

// The card that shows a goal.
class DailyGoalDisplay : public ProgressRow {
 public:
  Ref<Text> _goalName, _goalDescription, _goalCategory, _goalPoints;
  std::string _goalPointsFormat = "+ {points}";
  Ref<SceneObject> _goalProgressBarRoot;   // null = the bar itself
  Ref<SceneObject> _goalCompletionVisual;  // shown on completed goals
  std::vector<Ref<Widget>> _goalCategoryRecolor;
  Ref<Button> _goButton;
  bool _hideProgressBarWhenComplete = true, _hideGoButtonWhenComplete = true;

  void Bind(const std::optional<ActiveDailyGoal>& goal);  // hides the card if there is none
  void BindAnimated(const ActiveDailyGoal& goal, int fromCount, std::function<void()> onComplete);
  const std::optional<ActiveDailyGoal>& Goal() const { return goal; }

  static inline IDailyGoalPlayBridge* PlayBridge = nullptr;  // reset it before the object is destroyed
  static inline Event<const ActiveDailyGoal&> OnPlayRequested;

  void OnCreate() override;
  MEMBERS(DailyGoalDisplay, ProgressRow, _goalName, _goalDescription, _goalCategory, _goalPoints, _goalPointsFormat,
          _goalProgressBarRoot, _goalCompletionVisual, _goalCategoryRecolor, _goButton, _hideProgressBarWhenComplete,
          _hideGoButtonWhenComplete)

 private:
  void BindShared(const ActiveDailyGoal& shown);  // what both Bind functions do
  void ShowBarAndButton(bool animated);
  void RequestPlay();
  int ClampedProgress() const { return std::min(goal->CountedProgress(), goal->targetCount); }
  std::optional<ActiveDailyGoal> goal;
};

}  // namespace StandardModules::DailyGoals::UI
