#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

struct PlayerInfoStatic;
class PurchaseButton;
class PurchaseChestButton;
class PurchaseCoinsButton;
class PurchasePlayerButton;
struct ChestInfo;

// One place of the player's deals.
struct DailyPlayerDynamic {
  int id = 0;               // of the card; 0 for all else
  std::string playerClass;  // "Gems", "Coins", a rarity, "Chest", "LegendaryChest", "NewLegendaryChest" or "Locked"
  bool purchased = false;   // at least once
  int payout = 0;           // gems, coins or copies; of a locked place the arena that opens it
  int price = 0;            // 0: free
  bool isGems = false;      // the price is in gems
  bool generatedFromJson = false;
  int purchasedCount = 0;

  void UpdatePurchase(bool) {
    purchased = true;
    ++purchasedCount;
  }
};
FIELDS(DailyPlayerDynamic, id, playerClass, purchased, payout, price, isGems, generatedFromJson, purchasedCount)

struct DailyDealsDynamicCatalog {
  int64_t startTime = 0;  // UTC ticks
  std::vector<DailyPlayerDynamic> playerDynamic;
};
FIELDS(DailyDealsDynamicCatalog, startTime, playerDynamic)

// The row of deals in the shop, new every 24 hours. A few more times a day the player may have it drawn again.
class DailyDeals : public Component {
 public:
  static inline Ref<DailyDeals> Instance;
  static inline Action<bool> OnNotifyFreeDeal;  // whether the free deal waits

  Ref<Text> nextCycleText;
  Ref<SceneObject> dailyDealsContainer, refreshBtnObj;
  Ref<PurchaseChestButton> chestPrefab;
  Ref<PurchaseButton> gemsPrefab;
  Ref<PurchaseCoinsButton> coinsPrefab;
  Ref<SceneObject> lockedPrefab;
  int refreshCooldown = 24;  // hours, as the player is told
  int expectedDeals = 6;
  std::vector<int> refreshCoinPrices{1000, 5000, 10000};
  int AdRefreshMax = 1;

  // What the tiles report
  void PurchaseGems();
  void PurchaseCoins();
  void PurchasePlayer(const PlayerInfoStatic* card);
  void PurchaseChest(const ChestInfo* chest);

  void RefreshDeals(bool forceRefresh);
  void ReplaceDailyDeal(int slot, const DailyPlayerDynamic& deal);
  void UnlockDailyDealSlots();
  void CheckNotifyFree();
  std::vector<DailyPlayerDynamic> GetActiveDailyDeals() const;
  std::string DailyDealCatalogString() const;

  void OnCreate() override;
  MEMBERS(DailyDeals, Component, nextCycleText, dailyDealsContainer, refreshBtnObj, chestPrefab, gemsPrefab,
          coinsPrefab, lockedPrefab, refreshCooldown, expectedDeals, refreshCoinPrices, AdRefreshMax)
};
