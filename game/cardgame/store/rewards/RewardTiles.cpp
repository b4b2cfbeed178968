#include "game/cardgame/store/rewards/SimpleRewardPrefab.h"

REGISTER(SimpleRewardPrefab)
REGISTER(SimpleRewardProgressBar)
REGISTER(BaseRewardPrefab)

void BaseRewardPrefab::SetRewardDisplay(const std::string&, int, const std::string&, int, bool, bool, int, bool) {
  NotBuilt("BaseRewardPrefab::SetRewardDisplay");
}
void BaseRewardPrefab::SetChestDisplay(ChestType) { NotBuilt("BaseRewardPrefab::SetChestDisplay"); }
void BaseRewardPrefab::RedeemButtonClick() { NotBuilt("BaseRewardPrefab::RedeemButtonClick"); }
void BaseRewardPrefab::RequestReward() { NotBuilt("BaseRewardPrefab::RequestReward"); }
std::string BaseRewardPrefab::AlreadyReceived() const { return {}; }
void SimpleRewardPrefab::SetChestDisplay(ChestType) { NotBuilt("SimpleRewardPrefab::SetChestDisplay"); }
void SimpleRewardPrefab::SetRewardInfo(const std::string&, int, const std::string&, int) {
  NotBuilt("SimpleRewardPrefab::SetRewardInfo");
}
void SimpleRewardProgressBar::SetRewardProgress(int, int, const std::string&, int, const std::string&, int) {
  NotBuilt("SimpleRewardProgressBar::SetRewardProgress");
}
