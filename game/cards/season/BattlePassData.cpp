#include "game/cards/season/BattlePassData.h"

#include "engine/base/Format.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

BattlePassTier::BattlePassTier(std::optional<BattlePassRewardInfo> free, std::optional<BattlePassRewardInfo> premium)
    : freeReward(std::move(free)), premiumReward(std::move(premium)) {
  UpdateType();
}

void BattlePassTier::UpdateType() {
  type = TierType::Shared;
  if (freeReward && !premiumReward) type = TierType::Free;
  if (premiumReward && !freeReward) type = TierType::Premium;
}

int BattlePassTier::GetTier() const {
  const auto& reward = type == TierType::Premium ? premiumReward : freeReward;
  return reward ? reward->tier : 0;
}

bool BattlePassTier::CanClaim(bool premium) const {
  const UserData* player = UserData::Instance.Get();
  const auto& reward = premium ? premiumReward : freeReward;
  if (!player || !reward || (premium && !player->IsBattlePassUnlocked())) return false;
  return player->BattlePassTier() >= reward->tier && !player->HasReceivedBattlePassReward(reward->uniqueID, premium);
}

std::string TotalBattlePassRewards::RewardString() const {
  std::string text;
  const auto add = [&](int count, const std::string& format, const char* sign) {
    if (count > 0) text += Format(format, count, sign);
  };
  add(gems, "{0} {1}", "<sprite=0>");
  add(coins, "   {0:N0} {1}", "<sprite=1>");
  add(commons, "   {0}{1}", "<sprite=10>");
  add(rares, "   {0}{1}", "<sprite=11>");
  add(epics, "   {0}{1}", "<sprite=8>");
  const std::string word = SayTagged("txtLegendaries", "Legendaries");
  add(legendaries, "\n<color=#F5D31C>{0} {1}</color>", word.c_str());
  add(emotes, SayTagged("txtExclusiveEmotes", "   {0} Exclusive Emotes"), "");
  add(avatars, SayTagged("txtExclusiveAvatars", "   {0} Exclusive Avatars"), "");
  return text;
}
