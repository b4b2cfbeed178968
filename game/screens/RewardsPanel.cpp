#include "game/screens/RewardsPanel.h"

REGISTER(RewardsPanel)
void RewardsPanel::SetRewards(const Rewards&) { NotBuilt("RewardsPanel::SetRewards"); }
void RewardsPanel::SetRewards(const Rewards&, bool, const std::vector<Ref<SceneObject>>&) {
  NotBuilt("RewardsPanel::SetRewards");
}
