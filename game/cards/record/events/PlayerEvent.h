#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/record/player/UserDataInfo.h"

// Sends the analytics reports about rewards and special events.
struct PlayerEvent {
  // Call these after giving the reward. `overrideCardId` is the card that was drawn, or -1.
  static void GrantTrophyReward(int goldReward, int gemReward, const TrophyRewardInfo& rewardInfo, int overrideCardId);
  static void GrantPassReward(int goldReward, int gemReward, const BattlePassRewardInfo& rewardInfo,
                              int overrideCardId);
  static void GrantCheckInReward(int checkInDay, int goldReward, int gemReward,
                                 const DailyCheckInRewardInfo& rewardInfo, int overrideCardId);
  static void GrantPointEventReward(int goldReward, int gemReward, const PointEventRewardInfo& rewardInfo,
                                    int overrideCardId);
  static void GrantEventReward(EventID eventType, int goldReward, int gemReward, const EventRewardInfo& rewardInfo,
                               int overrideCardId);

  // Special events (SpecialEventReports.cpp)
  static std::string NameInReports(EventID eventType);  // "draft"; empty for types that can't be played
  static void StartSpecialEvent(EventID eventType, int gemEntryCost, int ticketEntryCost);
  static void StartSpecialEventPinch(EventID eventType, int gemEntryCost);  // the player couldn't afford it
  static void RetrySpecialEvent(EventID eventType, int gemRetryCost);  // call it before the retry clears the losses
  static void RetrySpecialEventPinch(EventID eventType, int gemRetryCost);
  static void RetireFromSpecialEvent(EventID eventType);
  static std::string GetUserRosterForTaxonomy(EventID eventType);  // "playerroster", then each card's id and pull
};
