#pragma once
#include "game/Game.h"
#include "game/cards/record/events/RewardType.h"

// A reward from any source. See RewardTypeOf for the values of `rewardType`.
struct RewardInfo {
  std::string rewardType;
  int amount = 0;
  std::string rewardId;  // a type of chest, a card or a rarity, an emote or an avatar; otherwise unused
  int rewardArena = 0;   // the contents of a chest depend on it

  RewardType Kind() const { return RewardTypeOf(rewardType); }
};
FIELDS(RewardInfo, rewardType, amount, rewardId, rewardArena)

// A reward of the trophy road. Here and below, the save data keeps the `uniqueID` of claimed rewards.
struct TrophyRewardInfo : RewardInfo {
  int trophy = 0;        // needed to claim it
  int uniqueID = 0;      // -1: the start of an arena, not a reward
  int upgradeLevel = 0;  // required critical level, in percent
};
FIELDS_OF(TrophyRewardInfo, RewardInfo, trophy, uniqueID, upgradeLevel)

struct BattlePassRewardInfo : RewardInfo {
  int tier = 0;
  int uniqueID = 0;
  int premium = 0;       // 1: only for owners of the pass
  bool feature = false;  // announced in the feature bar of the pass window
  std::string cardPool;  // replaces the chest's own pool
  int playerToShow = 0;  // a card that the chest may contain; below 0: none
};
FIELDS_OF(BattlePassRewardInfo, RewardInfo, tier, uniqueID, premium, feature, cardPool, playerToShow)

struct DailyCheckInRewardInfo : RewardInfo {
  int uniqueID = 0;
};
FIELDS_OF(DailyCheckInRewardInfo, RewardInfo, uniqueID)

struct PointEventRewardInfo : RewardInfo {
  int points = 0;  // needed to claim it
  int uniqueID = 0;
};
FIELDS_OF(PointEventRewardInfo, RewardInfo, points, uniqueID)

struct EventRewardInfo : RewardInfo {
  int trophy = 0, uniqueID = 0;  // not used: the reward depends on the number of wins
};
FIELDS_OF(EventRewardInfo, RewardInfo, trophy, uniqueID)

struct ReferralRewardInfo : RewardInfo {
  int minimumReferrals = 1;
  ReferralRewardInfo() : RewardInfo{"Chest", 1, "GoldChest"} {}
};
FIELDS_OF(ReferralRewardInfo, RewardInfo, minimumReferrals)
