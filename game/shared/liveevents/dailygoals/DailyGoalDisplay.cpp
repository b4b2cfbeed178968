#include "game/shared/liveevents/dailygoals/DailyGoalDisplay.h"

#include "engine/interface/Image.h"

namespace StandardModules::DailyGoals::UI {

REGISTER(DailyGoalProgressFill)
REGISTER(ProgressRow)
REGISTER(DailyGoalDisplay)

std::string DailyGoalUIFormat::Apply(std::string pattern, std::initializer_list<Value> values) {
  if (pattern.empty()) return values.begin()->second;
  for (const auto& [token, value] : values) {
    const std::string placeholder = fmt::format("{{{}}}", token);
    for (size_t offset = pattern.find(placeholder); offset != std::string::npos;
         offset = pattern.find(placeholder, offset + value.size()))
      pattern.replace(offset, placeholder.size(), value);
  }
  return pattern;
}

void DailyGoalProgressFill::Apply(float newProgress) {
  progress = std::clamp(newProgress, 0.f, 1.f);
  Rect* fill = _fill ? _fill.Get() : Rect::Of(object);
  if (!fill) return;
  if (!fullExtentCaptured) {
    fullAnchorMaxX = fill->AnchorMax().x;
    fullWidth = fill->Size().x;
    fullExtentCaptured = true;
  }
  const float left = fill->AnchorMin().x;
  if (_mode == FillMode::Width)
    fill->SetSize({fullWidth * progress, fill->Size().y});
  else
    fill->SetAnchorMax({left + (fullAnchorMaxX - left) * progress, fill->AnchorMax().y});
}

void ProgressRow::ShowBar(float current, int total) {
  if (_progressBar) _progressBar->Apply(total < 1 ? 0 : current / float(total));
}

void ProgressRow::ShowCount(int current, int total) {
  const DailyGoalUIFormat::Value currentValue{"current", std::to_string(current)},
      totalValue{"total", std::to_string(total)};
  SetText(_progressText, DailyGoalUIFormat::Apply(_progressFormat, {currentValue, totalValue}));
}

void ProgressRow::ShowProgress(int current, int total) {
  animation.Kill();
  ShowBar(float(current), total);
  ShowCount(current, total);
  ShowPart(_progressFinishedVisual, false);
}

void ProgressRow::AnimateProgress(int from, int to, int total, std::function<void()> onComplete) {
  ShowProgress(to, total);  // a bar or count that isn't animated shows the new value at once
  const auto show = [=, this](float t) {
    const float current = Lerp(float(from), float(to), t);
    if (_animateProgressBar) ShowBar(current, total);
    if (_animateProgressText) ShowCount(int(std::round(current)), total);
  };
  const auto end = [=, this] {
    ShowPart(_progressFinishedVisual, true);
    if (onComplete) onComplete();
  };
  if (!_animateProgressBar && !_animateProgressText) return end();
  show(0);
  animation = Tween::Of(this);
  animation.Append(_animationDuration, Ease::OutCubic, show).Call(end);
}

void DailyGoalDisplay::OnCreate() {
  if (_goButton) _goButton->onClick.Add(this, &DailyGoalDisplay::RequestPlay);
}

void DailyGoalDisplay::BindShared(const ActiveDailyGoal& shown) {
  goal = shown;
  object->SetActive(true);
  const DailyGoalDefinition* definition = DailyGoalConfig::GetDefinition(shown.goalId);
  SetText(_goalName, definition ? definition->goalName : "");
  SetText(_goalDescription, definition ? definition->goalDescription : "");
  SetText(_goalCategory, shown.goalCategory);
  SetText(_goalPoints, DailyGoalUIFormat::Apply(_goalPointsFormat, {{"points", std::to_string(shown.pointReward)}}));
  const Colour colour = DailyGoalConfig::CategoryColor(shown.goalCategory).value_or(Colour{1, 1, 1, 1});
  for (const Ref<Widget>& part : _goalCategoryRecolor) {
    if (Image* image = dynamic_cast<Image*>(part.Get())) image->colour = colour;
    if (Text* text = dynamic_cast<Text*>(part.Get())) text->colour = colour;
  }
  ShowPart(_goalCompletionVisual, shown.completed);
}

// Completed goals can hide their bar and button, but the bar stays visible while it is animated.
void DailyGoalDisplay::ShowBarAndButton(bool animated) {
  const bool bar = animated || !goal->completed || !_hideProgressBarWhenComplete;
  if (_goalProgressBarRoot)
    ShowPart(_goalProgressBarRoot, bar);
  else
    ShowPart(_progressBar, bar);
  ShowPart(_goButton, !goal->completed || !_hideGoButtonWhenComplete);
  if (_goButton) _goButton->interactable = !goal->completed;
}

void DailyGoalDisplay::Bind(const std::optional<ActiveDailyGoal>& shown) {
  if (!shown) {
    goal.reset();
    object->SetActive(false);
    return;
  }
  BindShared(*shown);
  ShowBarAndButton(/*animated*/ false);
  ShowProgress(ClampedProgress(), goal->targetCount);
}

void DailyGoalDisplay::BindAnimated(const ActiveDailyGoal& shown, int fromCount, std::function<void()> onComplete) {
  BindShared(shown);
  ShowBarAndButton(/*animated*/ true);
  const int to = ClampedProgress();
  const int from = std::clamp(fromCount, 0, std::max(0, to));
  AnimateProgress(from, to, goal->targetCount, [this, onComplete] {
    ShowBarAndButton(/*animated*/ false);
    if (onComplete) onComplete();
  });
}

void DailyGoalDisplay::RequestPlay() {
  if (!goal) return;
  if (!PlayBridge)
    return LogError("[DailyGoals] No IDailyGoalPlayBridge registered; the goal play button cannot start a game.");
  const std::string mode = goal->requiredMode;  // a listener may replace the goal
  OnPlayRequested(*goal);
  PlayBridge->PlayForGoal(mode);
}

}  // namespace StandardModules::DailyGoals::UI
