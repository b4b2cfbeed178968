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
  std::string name;  // the arena's name; empty for a reward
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

// The trophy road: rewards, and the arenas between them. The player moves along it by winning trophies. If
// UseUpgradeRoad() is on, rewards also require a critical level, which rises when cards are upgraded. The progress
// always comes from the current save data.
class ArenaRoadData {
 public:
  static ArenaRoadData& Shared();
  // Reads the rewards from the content on each call. Returns nullopt if they can't be read.
  static std::optional<std::vector<TrophyRewardInfo>> GetCurrentRewards();

  // Both lists are built on first use. As long as rewards or arenas have not loaded, they are empty and the next call
  // tries again.
  const std::vector<TrophyRewardInfo>& Rewards();           // in the order of the content
  const std::vector<ArenaRoadSectionInfo>& SectionInfos();  // from the start of the road
  void LoadRewards();
  void SetupSectionInfos();

  // These return the index of the last step that the player has reached, or -1 before the first.
  int GetHighestTrophyRewardLevel();     // by trophies only
  int GetHighestUpgradeRewardLevel();    // by critical level; the last step if none is required
  int GetHighestRewardLevel();           // by trophies and, if required, by critical level
  const TrophyRewardInfo* NextReward();  // null if an arena or nothing comes next
  int UnclaimedRewardsCount();

  static bool UseUpgradeRoad();                         // whether critical levels are required, too
  static bool Reached(const TrophyRewardInfo& reward);  // by trophies and, if required, by critical level
  // Reached by trophies, and not yet claimed. Critical levels don't matter here, unlike in UnclaimedRewardsCount().
  static bool Claimable(const TrophyRewardInfo& reward);
  static bool ReachedByTrophies(int trophy);
  static bool ReachedByUpgrades(int upgradeLevel);

 private:
  int LastReached(bool trophies, bool upgrades);
  std::vector<TrophyRewardInfo> rewards;
  std::vector<ArenaRoadSectionInfo> sectionInfos;
};
