#pragma once
#include "engine/base/DateTime.h"
#include "engine/interface/Rect.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows how many live races the player has won today, and the three milestones that pay an extra reward.
class LiveRaceProgressBar : public Component {
 public:
  Ref<Rect> progressBar;
  Ref<SceneObject> firstThreshold, firstThresholdComplete, firstThresholdRewardDisplay;
  Ref<SceneObject> secondThreshold, secondThresholdComplete, secondThresholdRewardDisplay;
  Ref<SceneObject> thirdThreshold, thirdThresholdComplete, thirdThresholdRewardDisplay;
  Ref<Text> firstThresholdRewardText, firstThresholdGoalText, secondThresholdRewardText, secondThresholdGoalText,
      thirdThresholdRewardText, thirdThresholdGoalText;
  Ref<Text> progressText, fullProgressText, timeUntilResetText;

  void UpdateProgress();
  // Returns the filled fraction of the bar, and updates the milestones.
  float CalculateProgressWidth(int numWins, int first, int second, int third);
  void SetMilestoneVisuals(bool first, bool second, bool third);
  void ResetMilestoneVisuals() { SetMilestoneVisuals(false, false, false); }
  std::string FormatTimeUntilReset() const;
  static std::string FormatTimeSpan(TimeSpan span);

  void OnEnable() override { UpdateProgress(); }
  void OnUpdate() override;
  MEMBERS(LiveRaceProgressBar, Component, progressBar, firstThreshold, firstThresholdComplete,
          firstThresholdRewardDisplay, secondThreshold, secondThresholdComplete, secondThresholdRewardDisplay,
          thirdThreshold, thirdThresholdComplete, thirdThresholdRewardDisplay, firstThresholdRewardText,
          firstThresholdGoalText, secondThresholdRewardText, secondThresholdGoalText, thirdThresholdRewardText,
          thirdThresholdGoalText, progressText, fullProgressText, timeUntilResetText)
};
