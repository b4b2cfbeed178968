/*
 * Finds and claims the rewards on the road of trophies. ClaimableOnRoad decides for both the
 * search and the claim, so they agree on what waits. All windows share one ArenaRoadData, and what
 * was already received is read from UserData.
 */
#include "game/cardgame/matches/road/ArenaRoad.h"

#include "game/cardgame/matches/road/TrophyReward.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/cardgame/store/rewards/ClaimAll.h"
#include "game/cardgame/store/rewards/RewardLists.h"
#include "game/startup/bundles/AssetManager.h"

REGISTER(ArenaRoad)
REGISTER(TrophyReward)

namespace {

// UserData must exist before this is called; both callers test it first.
bool ClaimableOnRoad(const TrophyRewardInfo& reward) {
  return ArenaRoadData::ReachedByTrophies(reward.trophy) && !UserData::Instance->HasReceivedReward(reward.uniqueID);
}

}  // namespace

// Inside the class this name means the function, so the type needs its leading colons. The data is
// built at the first call; should its constructor throw, the next call tries again.
ArenaRoadData& ArenaRoad::ArenaRoadData() {
  static ::ArenaRoadData data;
  return data;
}

int ArenaRoad::GetNextClaimableRewardIndex() {
  if (!UserData::Instance) return -1;
  const auto& rewards = ArenaRoadData().Rewards();
  const auto next = std::ranges::find_if(rewards, ClaimableOnRoad);
  // With the first reward received and the second reached, the answer is 1.
  return next == rewards.end() ? -1 : int(next - rewards.begin());
}

void ArenaRoad::OnRewardBtnClicked(int rewardIndex) {
  const auto& rewards = ArenaRoadData().Rewards();
  // The index is only checked against the end of the list; it does not choose what is claimed.
  if (!UserData::Instance || rewardIndex >= int(rewards.size())) return;
  ClaimAll(
      int(rewards.size()), [&](int i) { return ClaimableOnRoad(rewards[size_t(i)]); },
      [&](int i) { UserData::Instance->RequestReward(i, rewards[size_t(i)]); });
}

ArenaRoadSection* ArenaRoad::FindReward(int) const { return nullptr; }

std::optional<std::vector<TrophyRewardInfo>> TrophyReward::GetCurrentRewards() {
  if (!AssetManager::Available()) return {};
  auto list = RewardLists::Read<TrophyRewardCatalog>(AssetManager::Instance()->LoadTrophyRewardData(), "trophyRewards");
  if (!list) return {};
  return std::move(list->rewards);
}
