#pragma once
#include "game/cardgame/record/player/RewardInfos.h"

// The rewards for trophies, side by side.
class TrophyReward : public Component {
 public:
  using requestRewardHandler = Action<int>;  // the reward's place in their list

  static std::optional<std::vector<TrophyRewardInfo>> GetCurrentRewards();  // read anew; none without data
  MEMBERS(TrophyReward, Component)
};
