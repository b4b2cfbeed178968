#include "engine/base/Format.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/rewards/ClaimAll.h"
#include "game/shared/startup/bundles/AssetManager.h"

// The pass itself. Its window is in BattlePassController.cpp.

namespace {

// Cards only count if a chest is sure to contain them, not if they are the reward itself. Event tickets don't count.
void AddToTotals(TotalBattlePassRewards& totals, const BattlePassRewardInfo& reward) {
  const RewardType kind = reward.Kind();
  if (kind == RewardType::Gold) totals.coins += reward.amount;
  if (kind == RewardType::Gem) totals.gems += reward.amount;
  if (kind == RewardType::Emote) totals.emotes += reward.amount;
  if (kind == RewardType::Avatar) totals.avatars += reward.amount;
  if (kind != RewardType::Chest) return;
  if (const auto chest = Parse<ChestType>(reward.rewardId)) totals.AddChest(*chest, reward.rewardArena);
}

}  // namespace

void BattlePassController::LoadTiers() {
  const int season = Season();
  if (loadedSeason == season || !AssetManager::Available()) return;
  const int pass = SeasonCalendar::PassNumber(season);
  auto catalogue = RewardLists::Read<BattlePassRewardCatalog>(AssetManager::Instance()->LoadBattlePassRewardData(pass),
                                                              "BattlePass_" + std::to_string(pass));
  if (!catalogue) {
    LogWarning("BattlePass Reward Data not found!");
    return;
  }
  RewardLists::DropUnknown(catalogue->rewards, "BattlePass");

  OrderedMap<int, BattlePassTier> byNumber;
  totalRewards.emplace();
  featureRewards.clear();
  for (BattlePassRewardInfo& reward : catalogue->rewards) {
    reward.rewardArena = RewardLists::PlayersArena();
    BattlePassTier& tier = byNumber[reward.tier];
    if (reward.premium != 1) {
      tier.freeReward = reward;
      continue;
    }
    tier.premiumReward = reward;
    if (reward.feature) featureRewards[reward.tier] = reward;
    AddToTotals(*totalRewards, reward);
  }

  battlePassTiers.clear();
  for (const auto& [number, tier] : byNumber) battlePassTiers.emplace_back(tier.freeReward, tier.premiumReward);
  loadedPass = catalogue->data;
  loadedTiers = int(battlePassTiers.size());
  loadedSeason = season;
}

void BattlePassController::ReloadTiers() {
  loadedSeason = 0;
  battlePassTiers.clear();
  LoadTiers();
}

int BattlePassController::FirstClaimableIndex(bool update) {
  if (!update && firstClaimableIndex >= 0) return firstClaimableIndex;
  LoadTiers();
  const auto first = std::ranges::find_if(battlePassTiers, &BattlePassTier::CanClaimAny);
  firstClaimableIndex = first == battlePassTiers.end() ? 0 : int(first - battlePassTiers.begin()) + 1;
  return firstClaimableIndex;
}

bool BattlePassController::IsAccumulatingBank(bool checkVip) const {
  const UserData* player = UserData::Instance.Get();
  if (!player || !PassData() || PassData()->coinsPerBonusTier < 1) return false;
  if (checkVip && !player->IsBattlePassUnlocked()) return false;
  return player->BattlePassTier() >= int(battlePassTiers.size());
}

int BattlePassController::PassEmote() const {
  for (const BattlePassTier& tier : battlePassTiers)
    if (tier.premiumReward && tier.premiumReward->Kind() == RewardType::Emote)
      return int(ParseInteger(tier.premiumReward->rewardId).value_or(-1));
  return -1;
}

void BattlePassController::OnRewardBtnClicked(bool, int index) {
  if (!UserData::Instance || index >= int(battlePassTiers.size())) return;
  // Rewards are numbered tier by tier: first the free one, then the premium one.
  const auto isPremium = [](int reward) { return reward % 2 == 1; };
  const auto tierOf = [this](int reward) -> const BattlePassTier& { return battlePassTiers[reward / 2]; };
  const auto isClaimable = [&](int reward) { return tierOf(reward).CanClaim(isPremium(reward)); };
  const auto claim = [&](int reward) {
    const BattlePassTier& tier = tierOf(reward);
    const bool premium = isPremium(reward);
    UserData::Instance->RequestBattlePassReward(premium ? *tier.premiumReward : *tier.freeReward, premium);
  };
  ClaimAll(int(battlePassTiers.size()) * 2, isClaimable, claim);
}
