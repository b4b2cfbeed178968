#include "engine/base/Format.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/rewards/ClaimAll.h"
#include "game/shared/startup/bundles/AssetManager.h"

// The pass itself; the window is in BattlePassController.cpp.

namespace {

constexpr int notForSale = 99'999'999;  // gems

struct LoadedPass {
  std::optional<BattlePassData> data;
  int tiers = 0;
};
LoadedPass& SharedPass() {
  static LoadedPass pass;
  return pass;
}

// Cards count only where they are sure to be in a chest, not as rewards of their own; tickets never do.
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

int BattlePassController::Season() {
  const int own = UserData::FinishedLoading() ? UserData::Instance->userDataInfo.currentBattlePassSeason : 0;
  return own > 0 ? own : SeasonCalendar::CurrentSeason();
}
const BattlePassData* BattlePassController::PassData() { return SharedPass().data ? &*SharedPass().data : nullptr; }
int BattlePassController::BattlePassTierCount() { return SharedPass().tiers; }
int BattlePassController::BattlePassTierLength() { return PassData() ? PassData()->passTierLength : 1; }
int BattlePassController::UnlockedTierPrice() { return PassData() ? PassData()->unlockTierPrice : notForSale; }
int BattlePassController::BattlePassPlusTiers() { return PassData() ? PassData()->plusTiers : 0; }
int BattlePassController::BattlePassDailyLimit() { return PassData() ? PassData()->dailyLimit : 0; }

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
  for (auto at = byNumber.begin(); at != byNumber.end(); ++at) {
    at.value().UpdateType();
    battlePassTiers.push_back(at->second);
  }
  SharedPass() = {catalogue->data, int(battlePassTiers.size())};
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
  const int reached = UserData::Instance ? UserData::Instance->BattlePassTier() + 1 : 0;
  const auto end = battlePassTiers.begin() + std::min(reached, int(battlePassTiers.size()));
  const auto first = std::find_if(battlePassTiers.begin(), end, std::mem_fn(&BattlePassTier::CanClaimAny));
  firstClaimableIndex = first == end ? 0 : int(first - battlePassTiers.begin()) + 1;
  return firstClaimableIndex;
}

bool BattlePassController::IsAccumulatingBank(bool checkVip) const {
  const UserData* player = UserData::Instance.Get();
  if (!player || !PassData() || PassData()->coinsPerBonusTier < 1) return false;
  if (checkVip && !player->IsBattlePassUnlocked()) return false;
  return player->BattlePassTier() >= int(battlePassTiers.size());
}

int BattlePassController::BankedCoins() {
  const UserData* player = UserData::Instance.Get();
  if (!player || !PassData()) return 0;
  const int tiers = std::max(0, player->BattlePassTier() - BattlePassTierCount());
  const int coins = std::min(tiers * PassData()->coinsPerBonusTier, PassData()->maxBonusCoins);
  return std::max(0, coins - player->CoinsBanked());
}

int BattlePassController::PassEmote() const {
  for (const BattlePassTier& tier : battlePassTiers)
    if (tier.premiumReward && tier.premiumReward->Kind() == RewardType::Emote)
      return int(ParseWhole(tier.premiumReward->rewardId).value_or(-1));
  return -1;
}

void BattlePassController::OnRewardBtnClicked(bool, int index) {
  if (!UserData::Instance || index >= int(battlePassTiers.size())) return;
  const auto premium = [](int reward) { return reward % 2 == 1; };  // each tier has two
  const auto tier = [this](int reward) -> const BattlePassTier& { return battlePassTiers[size_t(reward / 2)]; };
  ClaimAll(
      int(battlePassTiers.size()) * 2, [&](int reward) { return tier(reward).CanClaim(premium(reward)); },
      [&](int reward) {
        const BattlePassTier& from = tier(reward);
        UserData::Instance->RequestBattlePassReward(premium(reward) ? *from.premiumReward : *from.freeReward,
                                                    premium(reward));
      });
}
