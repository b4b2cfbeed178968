#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/player/RewardInfos.h"

struct PlayerInfoStatic;

struct TrophyRewardCatalog {
  std::vector<TrophyRewardInfo> rewards;
};
FIELDS(TrophyRewardCatalog, rewards)

// What an arena adds to the road.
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
  int upgradeLevel = 0;  // critical level that it asks for, in percent
  int rewardIndex = -1;  // among the road's rewards

  bool IsReward() const { return trophyRewardInfo.has_value(); }
  bool IsThreshold() const { return thresholdInfo.has_value(); }
  int RewardIndex() const { return rewardIndex; }
  void SetRewardIndex(int index) {
    if (IsReward()) rewardIndex = index;
  }
};

// The road that trophies lead up: rewards, and the arenas between them. It tells how far the player has come, and reads
// what he has from his record each time.
class ArenaRoadData {
 public:
  static ArenaRoadData& Shared();                                           // the one that all share
  static std::optional<std::vector<TrophyRewardInfo>> GetCurrentRewards();  // read again each time; none without data

  // Both lists are made when first asked for. While rewards or arenas are not loaded they are empty, and the next call
  // tries again.
  const std::vector<TrophyRewardInfo>& Rewards();           // in the order of the content
  const std::vector<ArenaRoadSectionInfo>& SectionInfos();  // from the foot of the road up
  void LoadRewards();
  void SetupSectionInfos();

  // Places of the last step reached, -1 before the first: by trophies, by critical level, by both.
  int GetHighestTrophyRewardLevel();
  int GetHighestUpgradeRewardLevel();
  int GetHighestRewardLevel();
  const TrophyRewardInfo* NextReward();  // none when an arena comes next
  int UnclaimedRewardsCount();

  static bool UseUpgradeRoad();                         // whether critical levels count at all
  static bool Reached(const TrophyRewardInfo& reward);  // by both, as its tile shows
  // Reached by trophies, and not yet taken. Critical levels don't count for taking, only in UnclaimedRewardsCount().
  static bool Claimable(const TrophyRewardInfo& reward);
  static bool ReachedByTrophies(int trophy);
  static bool ReachedByUpgrades(int upgradeLevel);

 private:
  int LastReached(bool trophies, bool upgrades);
  std::vector<TrophyRewardInfo> rewards;
  std::vector<ArenaRoadSectionInfo> sectionInfos;
};
