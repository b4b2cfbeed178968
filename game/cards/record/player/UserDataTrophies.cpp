#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/ArenaRoadData.h"
#include "game/cards/record/player/UserData.h"

namespace {

const std::vector<ArenaInfo>& AllArenas() {
  static const std::vector<ArenaInfo> none;
  return ::Arena::instance ? ::Arena::instance->arenas : none;
}

bool HasSlot(const std::vector<int>& slots, int arena) {
  return arena >= 0 && arena < int(std::min(slots.size(), AllArenas().size()));
}

// Adds trophies to an arena, or takes them away if they are negative. Returns those above its limit or below 0.
int AddToArena(std::vector<int>& slots, int arena, int trophies) {
  int& slot = slots[arena];
  const int wanted = slot + trophies;
  slot = trophies > 0 ? std::min(wanted, AllArenas()[arena].trophyMax) : std::max(wanted, 0);
  return wanted - slot;
}

}  // namespace

int UserData::TotalTrophies(const UserDataInfo& record) {
  return std::accumulate(record.arenaTrophies.begin(), record.arenaTrophies.end(), 0);
}

// The player's trophies are spread over the arenas. What exceeds an arena's limit goes to the next arena, and losses
// below 0 go to the previous one, even past its own limits. In the last and the first arena, the excess is dropped.
void UserData::IncrementTrophyCount(int trophyAmount, int arena) {
  if (arena == -1) arena = Arena();
  std::vector<int>& slots = ArenaTrophies();
  if (!HasSlot(slots, arena)) return LogWarning("[UserData] no arena {} to hold {} trophies", arena, trophyAmount);
  const int excess = AddToArena(slots, arena, trophyAmount);
  const int neighbour = excess > 0 ? arena + 1 : arena - 1;
  if (HasSlot(slots, neighbour)) slots[neighbour] += excess;
  SetTrophyRecord(TotalTrophies(), ProjectControl::GetCurrentSeasonOffset());
  CheckCurrentArena(false);
  OnTrophyChange.Raise();
}

void UserData::UpdateArenaTrophyCount(int arenaID, int trophyAmount) {
  if (!HasSlot(ArenaTrophies(), arenaID)) return;
  AddToArena(ArenaTrophies(), arenaID, trophyAmount);
  CheckCurrentArena(false);
  SaveUserData(true);
  OnTrophyChange.Raise();
}

void UserData::SetTotalTrophyAmount(int totalTrophies) { IncrementTrophyCount(totalTrophies - TotalTrophies()); }

// The last arena in the list is only announced, so players never get there.
void UserData::CheckCurrentArena(bool alwaysRaise) {
  const std::vector<ArenaInfo>& arenas = AllArenas();
  if (arenas.empty()) return;
  const int last = std::max(int(arenas.size()) - 2, 0), total = TotalTrophies();
  if (Arena() > last) return SetArena(last);
  int arena = std::max(Arena(), 0);
  while (arena < last && total >= arenas[size_t(arena) + 1].trophyMin) ++arena;
  while (arena > 0 && total < arenas[arena].trophyMin) --arena;
  const bool moved = arena != Arena();
  if (moved) SetArena(arena);
  if (moved || alwaysRaise) OnArenaChanged.Raise(arena);
}

void UserData::SetTrophyRecord(int trophyCount, int season) {
  int& record = TrophySeasonRecords()[season];
  record = std::max(record, trophyCount);
  SaveUserData(true);
}

// The trophy road

bool UserData::HasReceivedReward(int uniqueID) const {
  const std::vector<int>& claimed = userDataInfo.trophyRewardsProgress;
  return Contains(claimed, uniqueID);
}

void UserData::RequestReward(int, const TrophyRewardInfo& rewardInfo) {
  if (HasReceivedReward(rewardInfo.uniqueID) || !ConnectionCheck() || !CanAddReward(rewardInfo)) return;
  userDataInfo.trophyRewardsProgress.push_back(rewardInfo.uniqueID);
  AddReward(rewardInfo);
  SaveUserData(true);
  OnTrophyRewardChange.Raise();
}

void UserData::ResetReceivedRewards(int resetLevel, int minRewardReset) {
  for (const TrophyRewardInfo& reward : ArenaRoadData::GetCurrentRewards().value_or(std::vector<TrophyRewardInfo>()))
    if (reward.trophy > std::max(resetLevel, minRewardReset))
      std::erase(userDataInfo.trophyRewardsProgress, reward.uniqueID);
  SaveUserData(true);
}

bool UserData::CanClaimTrophyReward() const {
  return !AllArenas().empty() && ArenaRoadData::Shared().UnclaimedRewardsCount() > 0;
}
