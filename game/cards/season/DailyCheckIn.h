#pragma once
#include "game/cards/record/player/RewardInfos.h"

struct DailyCheckInRewards {
  std::vector<DailyCheckInRewardInfo> rewards;  // one per day
};
FIELDS(DailyCheckInRewards, rewards)

// Gives a reward for each day on which the player checks in. Missed days don't matter.
class DailyCheckInRewardsHandler {
 public:
  DailyCheckInRewardsHandler();
  const DailyCheckInRewards* Rewards() const { return dailyCheckInRewards ? &*dailyCheckInRewards : nullptr; }
  int CurrentDay() const;  // index of the first unclaimed reward; if all are claimed, the number of rewards
  bool IsDailyRewardAvailable() const;
  bool RequestReward(int uniqueId, int checkInDay);
  const DailyCheckInRewardInfo* GetReward(int uniqueId) const;  // null if it has been claimed

 private:
  std::optional<DailyCheckInRewards> dailyCheckInRewards;
};
