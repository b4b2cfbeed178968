#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"
#include "game/shared/ui/components/UIParticleController.h"

// Lets coins, diamonds or gas fly to the purse whenever it grows, one flight after the other.
class CollectRewardsAnimation : public StrictSingleton<CollectRewardsAnimation> {
 public:
  std::vector<Ref<SceneObject>> rewardParticleSystems;  // of coins, diamonds and gas
  std::deque<std::string> queue;                        // what waits

  CollectRewardsAnimation() { autoFlagDDOL = false; }
  void ShowRewardCollection(const std::string& reward);  // "Coin", "Diamond" or "Energy"

  void OnEnable() override;
  MEMBERS(CollectRewardsAnimation, Component, rewardParticleSystems)

 private:
  void ShowNext();
  bool Play(const std::string& reward);  // false: there is nothing to show for it
  void OnRewardShown(UIParticleController* shown);
  Ref<UIParticleController> playing;
};
