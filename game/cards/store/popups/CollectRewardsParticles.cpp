#include "game/cards/store/popups/CollectRewardsParticles.h"

#include "game/cards/record/player/UserData.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/ui/motion/UIParticleController.h"

REGISTER(CollectRewardsParticles)
REGISTER(DisableThisObject)

void CollectRewardsParticles::OnCreate() { Instance = this; }

void CollectRewardsParticles::OnEnable() {
  Subscribe(UserData::OnPremiumChange, &CollectRewardsParticles::PremiumChange);
  Subscribe(UserData::OnFreemiumChange, &CollectRewardsParticles::FreemiumChange);
  if (UserData::FinishedLoading()) {
    lastPremiumCurrency = UserData::Instance->PremiumCurrency();
    lastFreemiumCurrency = UserData::Instance->FreemiumCurrency();
  }
  ShowOldestRewardParticle();
}

void CollectRewardsParticles::PremiumChange(int amount) {
  const int previousAmount = std::exchange(lastPremiumCurrency, amount);
  if (amount > previousAmount) EnqueuePremiumParticle();
}
void CollectRewardsParticles::FreemiumChange(int amount) {
  const int previousAmount = std::exchange(lastFreemiumCurrency, amount);
  if (amount > previousAmount) EnqueueFreemiumParticle();
}

void CollectRewardsParticles::EnqueueRewardParticle(int kind) {
  if (skipParticles || kind < 0 || kind >= int(rewardParticleSystems.size()) || !rewardParticleSystems[kind]) return;
  queue.push_back(kind);
  ShowOldestRewardParticle();
}

void CollectRewardsParticles::ShowOldestRewardParticle() {
  if (queue.empty() || !object->Active()) return;
  const int kind = queue.front();
  queue.pop_front();
  PlayParticles(kind);
}

void CollectRewardsParticles::PlayParticles(int kind) {
  SceneObject& effect = *rewardParticleSystems[kind];
  effect.SetActive(false);  // restarts an effect that is still playing
  effect.SetActive(true);
  if (auto* controller = effect.Get<UIParticleController>())
    controller->onRewardShown.Add(this, &CollectRewardsParticles::RewardAnimationShown);
  if (kind == Gems || kind == Coins) AudioManager::PlayPresetSFX(AudioManager::ReceiveCurrency);
}

void CollectRewardsParticles::RewardAnimationShown(UIParticleController* controller) {
  controller->onRewardShown.Remove(this, &CollectRewardsParticles::RewardAnimationShown);
  ShowOldestRewardParticle();
}
