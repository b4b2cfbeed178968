#pragma once
#include <deque>

#include "game/cards/record/player/ChurnTracker.h"
#include "game/shared/core/Singleton.h"

enum class ChestOrigin : int;

enum class ChurnStartCase : int { FireChurn, FireChurnPayer, AlwaysStart, NewUser, ReturningUser };
enum class ChurnEndCase : int { DailyDeal, LegendaryDailyDeal, UnlockLegendary };

// Treats players who may stop playing, or who come back, to better deals and new cards for some days. The content says
// when; the player's record holds what is active now.
class ChurnManager : public Singleton<ChurnManager> {
 public:
  using ChurnStartCase = ::ChurnStartCase;
  using ChurnEndCase = ::ChurnEndCase;
  struct ChurnList;  // the rules, as content holds them
  static constexpr float SECONDS_PER_DAY = 86400;
  static constexpr int RETURNING_USER_SEASON_COUNT = 2;  // seasons away

  void Preload();  // at start-up: reads the rules on another thread

  // Until the record and the rules have loaded, no rule is active.
  static void Init();  // called when the record has loaded
  static bool IsActive();
  static bool DailyDealActive() { return AnyDealFor(ChurnStartCase::FireChurn); }
  static bool DailyDealPayerActive() { return AnyDealFor(ChurnStartCase::FireChurnPayer); }
  static bool GrantUnownedCard(ChestOrigin origin, const std::string& rarity);
  static void CheckChurnEndCases(ChurnEndCase endCase);

  void OnUpdate() override;
  MEMBERS(ChurnManager, Component)

 private:
  static bool AnyDealFor(ChurnStartCase startCase);
  void CheckRules();
  void CheckActiveChurns();
  void StartChurn(const ChurnData& rule);

  std::shared_ptr<const ChurnList> churnList;  // none until it is read
  std::deque<ChurnData> churnsToStart;         // one is started in each frame
  bool initialized = false;
};
