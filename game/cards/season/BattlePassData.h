#pragma once
#include "game/cards/record/events/SeasonPass.h"
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/season/rewards/RewardTotals.h"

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
