#pragma once
#include "game/cards/record/player/RewardInfos.h"

struct DailyCheckInRewards {
  std::vector<DailyCheckInRewardInfo> rewards;  // day by day
};
FIELDS(DailyCheckInRewards, rewards)

// A present for each day on which the player checks in, one after the other, however many days lie between.
class DailyCheckInRewardsHandler {
 public:
  DailyCheckInRewardsHandler();
  const DailyCheckInRewards* Rewards() const { return dailyCheckInRewards ? &*dailyCheckInRewards : nullptr; }
  int CurrentDay() const;  // place of the first that was not claimed; the number of presents when all were
  bool IsDailyRewardAvailable() const;
  bool RequestReward(int uniqueId, int checkInDay);
  const DailyCheckInRewardInfo* GetReward(int uniqueId) const;  // none when it was claimed

 private:
  std::optional<DailyCheckInRewards> dailyCheckInRewards;
};
