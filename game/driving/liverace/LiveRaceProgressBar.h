#pragma once
#include "engine/base/DateTime.h"
#include "engine/interface/Rect.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows how many live races the player has won today, and the rewards for some of these wins.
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
  float CalculateProgressWidth(int numWins, int first, int second, int third);  // fraction; also updates the milestones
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
