#include "game/cardgame/matches/road/ArenaRoad.h"

#include "game/cardgame/matches/road/TrophyReward.h"

REGISTER(ArenaRoad)
REGISTER(TrophyReward)

ArenaRoadData& ArenaRoad::ArenaRoadData() {
  static ::ArenaRoadData data;
  return data;
}
int ArenaRoad::GetNextClaimableRewardIndex() { return -1; }
void ArenaRoad::OnRewardBtnClicked(int) { NotBuilt("ArenaRoad::OnRewardBtnClicked"); }
ArenaRoadSection* ArenaRoad::FindReward(int) const { return nullptr; }

std::optional<std::vector<TrophyRewardInfo>> TrophyReward::GetCurrentRewards() { return {}; }
