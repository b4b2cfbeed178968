#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/season/rewards/RewardTotals.h"

struct BattlePassData {
  int unlockTierPrice = 0;    // gems
  int passTierLength = 0;     // hearts a tier
  int coinsPerBonusTier = 0;  // for each tier beyond the last; below 1: there is no bank
  int maxBonusCoins = 0;      // that the bank holds
  bool displaySeasonName = false, displaySeasonNumber = false;
  int plusTiers = 0;   // that come with the larger purchase
  int dailyLimit = 0;  // hearts a day without the pass; below 1: no limit
};
FIELDS(BattlePassData, unlockTierPrice, passTierLength, coinsPerBonusTier, maxBonusCoins, displaySeasonName,
       displaySeasonNumber, plusTiers, dailyLimit)

struct BattlePassRewardCatalog {
  BattlePassData data;
  std::vector<BattlePassRewardInfo> rewards;
};
FIELDS(BattlePassRewardCatalog, data, rewards)

enum class TierType : int { Shared, Free, Premium };

// A step of the pass: a reward for everybody, one for owners of the pass, or both.
class BattlePassTier {
 public:
  std::optional<BattlePassRewardInfo> freeReward, premiumReward;
  TierType type = TierType::Shared;

  BattlePassTier() = default;
  BattlePassTier(std::optional<BattlePassRewardInfo> free, std::optional<BattlePassRewardInfo> premium);
  void UpdateType();
  int GetTier() const;
  bool HasFree() const { return type != TierType::Premium && freeReward; }
  bool HasPremium() const { return type != TierType::Free && premiumReward; }
  bool CanClaim(bool premium) const;
  bool CanClaimAny() const { return CanClaim(false) || CanClaim(true); }
};

// What the pass brings its owner in total.
struct TotalBattlePassRewards : RewardTotals {
  int emotes = 0, avatars = 0;
  std::string RewardString() const;  // for the player
};
