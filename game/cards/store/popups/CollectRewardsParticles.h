#pragma once
#include <deque>

#include "game/Game.h"

class UIParticleController;

// Makes rewards fly to their counters. New coins and gems are detected automatically; other rewards have to be
// enqueued. Those that arrive while the menu is hidden are shown one after the other once it opens.
class CollectRewardsParticles : public Component {
 public:
  static inline Ref<CollectRewardsParticles> Instance;
  static inline bool skipParticles = false;  // while set, no rewards are enqueued

  enum Kind { Gems, Coins, Experience, GoalChest, SeasonPass, TrophyRoad };
  std::vector<Ref<SceneObject>> rewardParticleSystems;  // one for each kind

  void EnqueueRewardParticle(int kind);
  void EnqueuePremiumParticle() { EnqueueRewardParticle(Gems); }
  void EnqueueFreemiumParticle() { EnqueueRewardParticle(Coins); }
  void EnqueueExperienceParticle() { EnqueueRewardParticle(Experience); }
  void EnqueueGoalChestParticle() { EnqueueRewardParticle(GoalChest); }
  void EnqueueBattlePassParticle() { EnqueueRewardParticle(SeasonPass); }
  void EnqueueTrophyRoadParticle() { EnqueueRewardParticle(TrophyRoad); }

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(CollectRewardsParticles, Component, rewardParticleSystems)

 private:
  void PremiumChange(int amount);
  void FreemiumChange(int amount);
  void ShowOldestRewardParticle();
  void PlayParticles(int kind);
  void RewardAnimationShown(UIParticleController* controller);

  std::deque<int> queue;
  int lastPremiumCurrency = 0, lastFreemiumCurrency = 0;
};

// Lets content hide the object that has this component.
class DisableThisObject : public Component {
 public:
  void disableThisObject() { object->SetActive(false); }
  MEMBERS(DisableThisObject, Component, disableThisObject)
};
