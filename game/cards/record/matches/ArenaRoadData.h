#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/player/RewardInfos.h"

struct PlayerInfoStatic;

struct TrophyRewardCatalog {
  std::vector<TrophyRewardInfo> rewards;
};
FIELDS(TrophyRewardCatalog, rewards)

// What an arena adds to the trophy road.
struct ArenaThresholdInfo {
  std::vector<const PlayerInfoStatic*> unlockedCards;
  ArenaInfo arenaInfo;
};

// One step of the road: a reward or an arena.
struct ArenaRoadSectionInfo {
  int trophy = 0;
  std::string name;  // of an arena
  std::optional<ArenaThresholdInfo> thresholdInfo;
  std::optional<TrophyRewardInfo> trophyRewardInfo;
  int upgradeLevel = 0;  // required critical level, in percent
  int rewardIndex = -1;  // index among the rewards of the road

  bool IsReward() const { return trophyRewardInfo.has_value(); }
  bool IsThreshold() const { return thresholdInfo.has_value(); }
  int RewardIndex() const { return rewardIndex; }
  void SetRewardIndex(int index) {
    if (IsReward()) rewardIndex = index;
  }
};

// The trophy road: rewards, and the arenas between them. Tells how far the player has come, always from the current
// save data.
class ArenaRoadData {
 public:
  static ArenaRoadData& Shared();
  // Loads them again on each call. Empty without data.
  static std::optional<std::vector<TrophyRewardInfo>> GetCurrentRewards();

  // Both lists are built on first use. As long as rewards or arenas have not loaded, they are empty and the next call
  // tries again.
  const std::vector<TrophyRewardInfo>& Rewards();           // in the order of the content
  const std::vector<ArenaRoadSectionInfo>& SectionInfos();  // from the start of the road
  void LoadRewards();
  void SetupSectionInfos();

  // Index of the last step reached, -1 before the first: by trophies, by critical level, by both.
  int GetHighestTrophyRewardLevel();
  int GetHighestUpgradeRewardLevel();
  int GetHighestRewardLevel();
  const TrophyRewardInfo* NextReward();  // null if an arena comes next, or nothing
  int UnclaimedRewardsCount();

  static bool UseUpgradeRoad();                         // whether critical levels are required, too
  static bool Reached(const TrophyRewardInfo& reward);  // by both, as its tile shows
  // Reached by trophies, and not yet claimed. Critical levels don't matter here, unlike in UnclaimedRewardsCount().
  static bool Claimable(const TrophyRewardInfo& reward);
  static bool ReachedByTrophies(int trophy);
  static bool ReachedByUpgrades(int upgradeLevel);

 private:
  int LastReached(bool trophies, bool upgrades);
  std::vector<TrophyRewardInfo> rewards;
  std::vector<ArenaRoadSectionInfo> sectionInfos;
};
