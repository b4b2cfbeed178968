#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"
#include "game/shared/ui/motion/UIParticleController.h"

// Shows coins, diamonds or gas flying to the player's balance whenever it grows, one animation after the other.
class CollectRewardsAnimation : public StrictSingleton<CollectRewardsAnimation> {
 public:
  std::vector<Ref<SceneObject>> rewardParticleSystems;  // for coins, diamonds and gas
  std::deque<std::string> queue;                        // rewards that are still to be shown

  CollectRewardsAnimation() { autoFlagDDOL = false; }
  void ShowRewardCollection(const std::string& reward);  // "Coin", "Diamond" or "Energy"

  void OnEnable() override;
  MEMBERS(CollectRewardsAnimation, Component, rewardParticleSystems)

 private:
  void ShowNext();
  bool Play(const std::string& reward);  // returns false if there is no effect for it
  void OnRewardShown(UIParticleController* shown);
  Ref<UIParticleController> playing;
};
