#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/record/player/UserDataInfo.h"

// Reports what the player was given by rewards, and how he fares in special events.
struct PlayerEvent {
  // Call each after the grant. `overrideCardId`: the card that was drawn, or -1.
  static void GrantTrophyReward(int goldReward, int gemReward, const TrophyRewardInfo& rewardInfo, int overrideCardId);
  static void GrantPassReward(int goldReward, int gemReward, const BattlePassRewardInfo& rewardInfo,
                              int overrideCardId);
  static void GrantCheckInReward(int checkInDay, int goldReward, int gemReward,
                                 const DailyCheckInRewardInfo& rewardInfo, int overrideCardId);
  static void GrantPointEventReward(int goldReward, int gemReward, const PointEventRewardInfo& rewardInfo,
                                    int overrideCardId);
  static void GrantEventReward(EventID eventType, int goldReward, int gemReward, const EventRewardInfo& rewardInfo,
                               int overrideCardId);

  // Of special events (SpecialEventReports.cpp)
  static std::string NameInReports(EventID eventType);  // "draft"; empty for kinds that are not played
  static void StartSpecialEvent(EventID eventType, int gemEntryCost, int ticketEntryCost);
  static void StartSpecialEventPinch(EventID eventType, int gemEntryCost);  // he could not afford it
  static void RetrySpecialEvent(EventID eventType, int gemRetryCost);       // before the retry clears the losses
  static void RetrySpecialEventPinch(EventID eventType, int gemRetryCost);
  static void RetireFromSpecialEvent(EventID eventType);
  static std::string GetUserRosterForTaxonomy(EventID eventType);
};
