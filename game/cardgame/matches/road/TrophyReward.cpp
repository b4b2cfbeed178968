/*
 * Reads the trophy rewards from the asset data at each call. No result means that the data could
 * not be had, while an empty list means that it holds no rewards.
 */
#include "game/cardgame/matches/road/TrophyReward.h"

#include "game/cardgame/matches/road/ArenaRoadData.h"
#include "game/cardgame/store/rewards/RewardLists.h"
#include "game/startup/bundles/AssetManager.h"

REGISTER(TrophyReward)

std::optional<std::vector<TrophyRewardInfo>> TrophyReward::GetCurrentRewards() {
  if (!AssetManager::Available()) return {};
  auto list = RewardLists::Read<TrophyRewardCatalog>(AssetManager::Instance()->LoadTrophyRewardData(), "trophyRewards");
  if (!list) return {};
  // A member is not moved on return by itself; without std::move the whole vector would be copied.
  return std::move(list->rewards);
}
