/*
 * Declares a panel with an object and a text each for coins, diamonds and a car.
 */
#pragma once
#include "engine/interface/Text.h"
#include "game/missions/ResourceItem.h"

// What a mission pays, counted up after a win.
class RewardsPanel : public Component {
 public:
  Ref<SceneObject> coinRewardObj, diamondRewardObj, carRewardObj;
  Ref<Text> coinAmount, diamondAmount, carAmount;

  void SetRewards(const Rewards& rewards);
  void SetRewards(const Rewards& rewards, bool countUp, const std::vector<Ref<SceneObject>>& shownWhileCounting);
  MEMBERS(RewardsPanel, Component, coinRewardObj, diamondRewardObj, carRewardObj, coinAmount, diamondAmount, carAmount)

 private:
  // Takes the text and the objects by value, because a routine can run on after its caller has
  // returned.
  Routine CountUpToTarget(int target, Ref<Text> text, std::vector<Ref<SceneObject>> shownWhileCounting);
};
