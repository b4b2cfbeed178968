/*
 * The constructor calls NotBuilt; the other two answer that nothing is next or unclaimed.
 */
#include "game/cardgame/matches/road/ArenaRoadData.h"

ArenaRoadData::ArenaRoadData() { NotBuilt("ArenaRoadData"); }
const TrophyRewardInfo* ArenaRoadData::NextReward() { return nullptr; }
int ArenaRoadData::UnclaimedRewardsCount() { return 0; }
