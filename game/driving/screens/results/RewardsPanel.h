#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/player/ResourceItem.h"

// Shows what a mission pays, and counts it up after a win.
class RewardsPanel : public Component {
 public:
  Ref<SceneObject> coinRewardObj, diamondRewardObj, carRewardObj;
  Ref<Text> coinAmount, diamondAmount, carAmount;
  Ref<SceneObject> keyRewardObj;  // no mission pays more than one kind of key
  Ref<Text> keyAmount;
  Ref<Image> keyIcon;

  void SetRewards(const Rewards& rewards);
  void SetRewards(const Rewards& rewards, bool countUp, const std::vector<Ref<SceneObject>>& shownWhileCounting);
  bool IsCounting() const { return counting > 0; }
  MEMBERS(RewardsPanel, Component, coinRewardObj, diamondRewardObj, carRewardObj, coinAmount, diamondAmount, carAmount,
          keyRewardObj, keyAmount, keyIcon)

 private:
  void ShowKeys(const Rewards& rewards);
  Routine CountUpToTarget(int target, Ref<Text> text, std::vector<Ref<SceneObject>> shownWhileCounting);
  int counting = 0;  // number of amounts that are being counted up
};
