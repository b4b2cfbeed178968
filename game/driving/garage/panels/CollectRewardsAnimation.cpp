#include "game/driving/garage/panels/CollectRewardsAnimation.h"

REGISTER(CollectRewardsAnimation)

void CollectRewardsAnimation::OnEnable() {
  StrictSingleton::OnEnable();
  ShowNext();
}

void CollectRewardsAnimation::ShowRewardCollection(const std::string& reward) {
  queue.push_back(reward);
  ShowNext();
}

void CollectRewardsAnimation::ShowNext() {
  if (playing && playing->Active()) return;
  while (!queue.empty() && object->Active()) {
    const std::string reward = queue.front();
    queue.pop_front();
    if (Play(reward)) return;
  }
}

bool CollectRewardsAnimation::Play(const std::string& reward) {
  static const std::map<std::string, size_t> effects = {{"Coin", 0}, {"Diamond", 1}, {"Energy", 2}};
  const size_t effect = LookupOr(effects, reward, size_t(0));
  if (effect >= rewardParticleSystems.size() || !rewardParticleSystems[effect]) return false;
  SceneObject* particles = rewardParticleSystems[effect].Get();
  playing = particles->Get<UIParticleController>();
  if (!playing) return false;
  playing->onRewardShown.Add(this, &CollectRewardsAnimation::OnRewardShown);
  particles->SetActive(true);
  return true;
}

void CollectRewardsAnimation::OnRewardShown(UIParticleController* shown) {
  shown->onRewardShown.Remove(this, &CollectRewardsAnimation::OnRewardShown);
  playing = nullptr;
  ShowNext();
}
