#pragma once
#include "game/cards/season/rewards/BaseRewardPrefab.h"

// A reward tile for display only.
class SimpleRewardPrefab : public BaseRewardPrefab {
 public:
  void SetRewardInfo(const std::string& rewardTypeString, int rewardAmount, const std::string& rewardId,
                     int rewardArena);

  void RedeemButtonClick() override {}
  void RewardRequestHandler() override {}
  bool IsLocked() const override { return false; }
  std::string CannotReceive() const override { return {}; }
  MEMBERS(SimpleRewardPrefab, BaseRewardPrefab)
};

// Shows the progress to the next reward.
class SimpleRewardProgressBar : public Component {
 public:
  Ref<Image> progressImage;
  Ref<Text> progressText;
  Ref<SimpleRewardPrefab> nextRewardPrefab;

  void SetRewardProgress(int currentProgress, int progressGoal, const std::string& rewardTypeString, int rewardAmount,
                         const std::string& rewardId, int rewardArena);
  MEMBERS(SimpleRewardProgressBar, Component, progressImage, progressText, nextRewardPrefab)
};
