#pragma once
#include <deque>

#include "game/Game.h"

class UIParticleController;

// Makes rewards fly to their counters. It notices new coins and gems by itself; the other kinds are requested. Requests
// that come while the menu is hidden wait.
class CollectRewardsParticles : public Component {
 public:
  static inline Ref<CollectRewardsParticles> Instance;
  static inline bool skipParticles = false;  // requests are dropped

  // Gems, coins, experience, goal chest, season pass, trophy road
  std::vector<Ref<SceneObject>> rewardParticleSystems;

  void EnqueueRewardParticle(int kind);
  void EnqueuePremiumParticle() { EnqueueRewardParticle(0); }
  void EnqueueFreemiumParticle() { EnqueueRewardParticle(1); }
  void EnqueueExperienceParticle() { EnqueueRewardParticle(2); }
  void EnqueueGoalChestParticle() { EnqueueRewardParticle(3); }
  void EnqueueBattlePassParticle() { EnqueueRewardParticle(4); }
  void EnqueueTrophyRoadParticle() { EnqueueRewardParticle(5); }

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

class DisableThisObject : public Component {
 public:
  void disableThisObject() { object->SetActive(false); }
  MEMBERS(DisableThisObject, Component, disableThisObject)
};
