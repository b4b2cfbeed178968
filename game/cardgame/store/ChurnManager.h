#pragma once
#include "game/core/Singleton.h"

enum class ChestOrigin : int;

enum class ChurnEndCase : int { DailyDeal, LegendaryDailyDeal, UnlockLegendary };

// Treats players who may stop playing, or who come back, to better deals and new cards for some days.
class ChurnManager : public Singleton<ChurnManager> {
 public:
  using ChurnEndCase = ::ChurnEndCase;

  void Preload();  // start-up reads the rules beside its other work

  // Until the record has loaded no rule is active.
  static void Init();
  static bool IsActive();
  static bool DailyDealActive();
  static bool DailyDealPayerActive();
  static bool GrantUnownedCard(ChestOrigin origin, const std::string& rarity);
  static void CheckChurnEndCases(ChurnEndCase endCase);

  MEMBERS(ChurnManager, Component)
};
