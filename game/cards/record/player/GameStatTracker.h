#pragma once
#include <string>

struct ChestInfo;
enum class ChestOrigin : int;

// The other parts of the card game report here what has happened. Events that may end a churn rule are passed on to
// ChurnManager.
struct GameStatTracker {
  static void DailyDealPurchased(const std::string& rarity);
  static void ChestPurchased(const ChestInfo& info, ChestOrigin origin);
  static void PlayerUnlocked(const std::string& rarity);  // the player got a new card

  // These are not counted yet.
  static void CheckMilestoneQuests() {}
  static void CheckTrophies() {}
  static void CriticalUpdated() {}
  static void AdRewarded() {}
  static void FriendInvited(int) {}
  static void IAPPurchased(const std::string&) {}
  static void DailyCheckInClaimed(int) {}
  static void BattlePassTierClaimed(int) {}
  static void DiscordJoined() {}
  static void RedditJoined() {}
  static void WhatsappJoined() {}
  static void TiktokJoined() {}
};
