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

// A tier of the season pass: a free reward, a premium reward for owners of the pass, or both.
class BattlePassTier {
 public:
  std::optional<BattlePassRewardInfo> freeReward, premiumReward;
  TierType type = TierType::Shared;

  BattlePassTier() = default;
  BattlePassTier(std::optional<BattlePassRewardInfo> free, std::optional<BattlePassRewardInfo> premium);
  void UpdateType();
  int GetTier() const;  // its number
  bool HasFree() const { return type != TierType::Premium && freeReward; }
  bool HasPremium() const { return type != TierType::Free && premiumReward; }
  bool CanClaim(bool premium) const;
  bool CanClaimAny() const { return CanClaim(false) || CanClaim(true); }
};

// Totals of all premium rewards, to advertise the pass.
struct TotalBattlePassRewards : RewardTotals {
  int emotes = 0, avatars = 0;
  std::string RewardString() const;  // as shown to the player
};
