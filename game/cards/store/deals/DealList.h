#pragma once
#include "game/cards/store/deals/DailyDeals.h"

// One possible deal.
struct DailyDealData {
  int Arena = 0;      // counted from 1
  int Slot = 0;       // counted from 0
  std::string Class;  // as in DailyPlayerDynamic
  int Price = 0, Payout = 0;
  bool IsGems = false;
  float Percent = 0;         // its chance among the deals for the same slot, which add up to 1
  std::string ID, IDChance;  // cards to choose from and their chances, joined by "_"; "ALL" or empty: any of its class
  std::string CardPool;      // the pool for drawing any card
  std::string Category;      // "Churn", "ChurnPayer": for players who may stop playing

  bool IsChurnDeal() const { return Category == "Churn"; }
  bool IsChurnPayerDeal() const { return Category == "ChurnPayer"; }
};
FIELDS(DailyDealData, Arena, Slot, Class, Price, Payout, IsGems, Percent, ID, IDChance, CardPool, Category)

// All possible deals, and how a row is drawn from them.
struct DailyDealList {
  std::vector<DailyDealData> allDeals;
  int deaSlots = 6;  // slots in a row; content spells it like this

  using Row = std::vector<DailyPlayerDynamic>;
  std::vector<const DailyDealData*> GetChurnDeals() const;
  std::vector<const DailyDealData*> GetChurnPayerDeals() const;
  // `arena` is counted from 1. Players beyond the last arena with deals get the deals of that arena.
  Row Draw(int arena, const std::vector<const DailyDealData*>& churnDeals) const;
  DailyPlayerDynamic DrawSlot(int arena, int slot, const Row& others) const;

  // A card of that class that isn't in the row yet; −1 if there is none.
  static int DrawCard(const std::string& cardClass, const std::string& cardPool, const Row& row);
  static bool IsCard(const std::string& playerClass);
  static DailyPlayerDynamic Locked();  // a slot that no arena unlocks
  static Row DrawWithoutData();

 private:
  int HighestArena() const;
  int LastOpenSlot(int arena) const;
  static DailyPlayerDynamic ConvertDealData(const DailyDealData& deal, const Row& row);
};
FIELDS(DailyDealList, allDeals, deaSlots)
