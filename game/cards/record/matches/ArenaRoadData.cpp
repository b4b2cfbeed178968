#include "game/cards/record/matches/ArenaRoadData.h"

#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/startup/bundles/AssetManager.h"

ArenaRoadData& ArenaRoadData::Shared() {
  static ArenaRoadData data;
  return data;
}

std::optional<std::vector<TrophyRewardInfo>> ArenaRoadData::GetCurrentRewards() {
  if (!AssetManager::Available()) return {};
  auto list = RewardLists::Read<TrophyRewardCatalog>(AssetManager::Instance()->LoadTrophyRewardData(), "trophyRewards");
  if (!list) return {};
  RewardLists::DropUnknown(list->rewards, "trophyRewards");
  return std::move(list->rewards);
}

const std::vector<TrophyRewardInfo>& ArenaRoadData::Rewards() {
  if (rewards.empty()) LoadRewards();
  return rewards;
}

const std::vector<ArenaRoadSectionInfo>& ArenaRoadData::SectionInfos() {
  if (sectionInfos.empty()) SetupSectionInfos();
  return sectionInfos;
}

void ArenaRoadData::LoadRewards() {
  if (auto current = GetCurrentRewards()) rewards = std::move(*current);
}

void ArenaRoadData::SetupSectionInfos() {
  if (!Arena::instance || !Inventory::FinishedLoading() || Rewards().empty()) return;
  std::vector<ArenaRoadSectionInfo> steps;
  int lastReward = 0;  // in trophies
  for (const TrophyRewardInfo& reward : rewards) {
    steps.push_back({.trophy = reward.trophy,
                     .trophyRewardInfo = reward,
                     .upgradeLevel = reward.upgradeLevel,
                     .rewardIndex = int(steps.size())});  // there are no arenas in the list yet
    lastReward = std::max(lastReward, reward.trophy);
  }

  // Every arena up to the one after the last reward
  const int lastArena = Arena::instance->GetCurrentArenaLevel(lastReward) + 1;
  for (const ArenaInfo& arena : Arena::instance->arenas)
    if (arena.id <= lastArena)
      steps.push_back({.trophy = arena.trophyMin,
                       .name = arena.Name(),
                       .thresholdInfo = {{Inventory::Instance()->GetPlayersUnlockedAtArena(arena.id), arena}}});

  // A reward comes before the arena with the same trophies.
  std::ranges::stable_sort(steps, {}, &ArenaRoadSectionInfo::trophy);
  sectionInfos = std::move(steps);
}

bool ArenaRoadData::UseUpgradeRoad() { return Remote().UseUpgradeRoad; }

bool ArenaRoadData::Reached(const TrophyRewardInfo& reward) {
  return ReachedByTrophies(reward.trophy) && (!UseUpgradeRoad() || ReachedByUpgrades(reward.upgradeLevel));
}

bool ArenaRoadData::Claimable(const TrophyRewardInfo& reward) {
  return UserData::Instance && ReachedByTrophies(reward.trophy) &&
         !UserData::Instance->HasReceivedReward(reward.uniqueID);
}

bool ArenaRoadData::ReachedByTrophies(int trophy) {
  return (UserData::Instance ? UserData::Instance->TotalTrophies() : 0) >= trophy;
}

bool ArenaRoadData::ReachedByUpgrades(int upgradeLevel) {
  return std::lround(ProjectControl::GetPlayerCritMultiplier() * 100) >= upgradeLevel;
}

int ArenaRoadData::LastReached(bool trophies, bool upgrades) {
  const auto& steps = SectionInfos();
  const auto firstMissed = std::ranges::find_if(steps, [&](const ArenaRoadSectionInfo& step) {
    return (trophies && !ReachedByTrophies(step.trophy)) || (upgrades && !ReachedByUpgrades(step.upgradeLevel));
  });
  return int(firstMissed - steps.begin()) - 1;
}

int ArenaRoadData::GetHighestTrophyRewardLevel() { return LastReached(/*trophies*/ true, /*upgrades*/ false); }
int ArenaRoadData::GetHighestUpgradeRewardLevel() { return LastReached(/*trophies*/ false, UseUpgradeRoad()); }
int ArenaRoadData::GetHighestRewardLevel() { return LastReached(/*trophies*/ true, UseUpgradeRoad()); }

const TrophyRewardInfo* ArenaRoadData::NextReward() {
  const size_t next = size_t(GetHighestRewardLevel() + 1);
  if (next >= sectionInfos.size() || !sectionInfos[next].IsReward()) return nullptr;
  return &*sectionInfos[next].trophyRewardInfo;
}

// Critical levels, which rise with card upgrades, count here even if UseUpgradeRoad() is off.
int ArenaRoadData::UnclaimedRewardsCount() {
  if (!UserData::Instance) return 0;
  return int(std::ranges::count_if(SectionInfos(), [](const ArenaRoadSectionInfo& step) {
    return step.IsReward() && ReachedByUpgrades(step.upgradeLevel) && Claimable(*step.trophyRewardInfo);
  }));
}
