#pragma once
#include <deque>

#include "game/cards/record/player/ChurnTracker.h"
#include "game/shared/core/Singleton.h"

enum class ChestOrigin : int;

// When a churn rule (ChurnData) starts, and what can end it early. FireChurn: a remote value says that the player may
// stop playing. FireChurnPayer: the same for a paying player.
enum class ChurnStartCase : int { FireChurn, FireChurnPayer, AlwaysStart, NewUser, ReturningUser };
enum class ChurnEndCase : int { DailyDeal, LegendaryDailyDeal, UnlockLegendary };

// Gives players who may stop playing, or who have come back, better deals and new cards for some days. The content has
// the rules; the save data contains those that are active.
class ChurnManager : public Singleton<ChurnManager> {
 public:
  using ChurnStartCase = ::ChurnStartCase;
  using ChurnEndCase = ::ChurnEndCase;
  struct ChurnList;  // the rules from the content
  static constexpr float SECONDS_PER_DAY = 86400;
  // A returning player's last season is at least this many seasons ago.
  static constexpr int RETURNING_USER_SEASON_COUNT = 2;

  void Preload();  // at start-up: reads the rules on another thread

  // Call this after loading the save data. No rule is active until the rules have loaded, too.
  static void Init();
  static bool IsActive();
  // Whether the player gets better daily deals now.
  static bool DailyDealActive() { return AnyDealFor(ChurnStartCase::FireChurn); }
  static bool DailyDealPayerActive() { return AnyDealFor(ChurnStartCase::FireChurnPayer); }
  // Whether a card of this rarity from such a chest must be one that the player doesn't own yet.
  static bool GrantUnownedCard(ChestOrigin origin, const std::string& rarity);
  static void CheckChurnEndCases(ChurnEndCase endCase);

  void OnUpdate() override;
  MEMBERS(ChurnManager, Component)

 private:
  static bool AnyDealFor(ChurnStartCase startCase);
  void FindRulesToStart();
  void CheckActiveChurns();  // removes rules and cooldowns that have ended
  void StartChurn(const ChurnData& rule);

  std::shared_ptr<const ChurnList> churnList;  // null until it has loaded
  std::deque<ChurnData> churnsToStart;         // started one per frame
  bool initialized = false;
};
