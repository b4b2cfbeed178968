#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/shared/core/Renewal.h"

struct PlayerInfoStatic;
class PurchaseButton;
class PurchaseChestButton;
class PurchaseCoinsButton;
class ShopCardLocked;
struct ChestInfo;

// One slot in the player's row of deals.
struct DailyPlayerDynamic {
  int id = 0;               // of the card; other deals only need it in reports
  std::string playerClass;  // "Gems", "Coins", a rarity, "Chest", "LegendaryChest", "NewLegendaryChest" or "Locked"
  bool purchased = false;   // at least once
  int payout = 0;           // gems, coins or copies; for a locked slot, the arena that unlocks it
  int price = 0;            // 0: free
  bool isGems = false;      // the price is in gems
  bool generatedFromJson = false;  // otherwise cards and chests have their default price
  int purchasedCount = 0;

  void UpdatePurchase(bool) {  // purchases can't be undone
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

// The row of deals in the shop, new every day. Players can refresh it a few more times, for coins or an ad.
class DailyDeals : public Component {
 public:
  static inline Ref<DailyDeals> Instance;
  static inline Action<bool> OnNotifyFreeDeal;  // whether the free deal can be claimed; for the shop's badge

  Ref<Text> nextCycleText;
  Ref<SceneObject> dailyDealsContainer, refreshBtnObj;
  Ref<PurchaseChestButton> chestPrefab;
  Ref<PurchaseButton> gemsPrefab;
  Ref<PurchaseCoinsButton> coinsPrefab;
  Ref<ShopCardLocked> lockedPrefab;
  int refreshCooldown = 24;  // hours until the next row
  int expectedDeals = 6;     // slots in a row, until the data of the deals is loaded
  std::vector<int> refreshCoinPrices{1000, 5000, 10000};
  int AdRefreshMax = 1;

  // The first deal is free. It can be claimed again for watching ads.
  static constexpr int maxFreeClaims = 3;
  void ClaimFreeDeal();
  // Also true if the next row is due, which is drawn when the shop is opened.
  bool IsFreeDealAvailable() const { return !Deals().empty() && (!Deals()[0].purchased || NextDeals().Due()); }
  static int FreePayout(const DailyPlayerDynamic& deal);

  // Call these after a purchase. Gems and coins are always the free deal.
  void PurchaseGems() { MarkFreeDealBought(); }
  void PurchaseCoins() { MarkFreeDealBought(); }
  void PurchasePlayer(const PlayerInfoStatic* card);
  void PurchaseChest(const ChestInfo* chest);
  bool Sells(const PlayerInfoStatic* card) const;  // in the row, and not bought yet
  // When the row was drawn, in ticks. Windows and ads use it to check whether their row is still the current one.
  int64_t Row() const { return _dailyDealsDynamicCatalog.startTime; }
  // Returns false if the row has been replaced, or if the next one is due.
  bool IsCurrentRow(int64_t row) const { return row == Row() && !NextDeals().Due(); }
  int Copies(const DailyPlayerDynamic& deal) const;  // how many copies of its card a deal gives

  // The row
  const std::vector<DailyPlayerDynamic>& Deals() const { return _dailyDealsDynamicCatalog.playerDynamic; }
  std::vector<DailyPlayerDynamic> GetActiveDailyDeals() const;
  std::string DailyDealCatalogString() const;
  void RefreshDeals(bool forceRefresh);
  void ReplaceDailyDeal(int slot, const DailyPlayerDynamic& deal);
  void UnlockDailyDealSlots();
  void CheckNotifyFree();
  static int GetCardOfClass(const std::string& cardClass, const std::string& cardPool);  // −1 if there is none
  static std::string GetDailyDealsAsJson();
  static void LoadDailyDealsFromJson(const std::string& json);
  static void SaveDailyDealsDynamicCatalogFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);

  // Refreshing the row early, for coins or for an ad
  int CoinRefreshAvailable() const;
  int CoinRefreshMax() const { return int(refreshCoinPrices.size()); }
  int CoinRefreshPrice() const;
  int AdRefreshAvailable() const;
  void OnRefreshBtnClicked();
  void RefreshDealsCoins();
  void RefreshDealsAd();
  void ResetDailyDealRefreshes();

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(DailyDeals, Component, nextCycleText, dailyDealsContainer, refreshBtnObj, chestPrefab, gemsPrefab,
          coinsPrefab, lockedPrefab, refreshCooldown, expectedDeals, refreshCoinPrices, AdRefreshMax,
          OnRefreshBtnClicked)

 private:
  void GenerateNewDailyDeals();
  void SaveDailyDealsDynamicCatalog();
  void UpdatePurchaseButtons();
  void UpdateCycleRemaining();
  Renewal NextDeals() const { return {_dailyDealsDynamicCatalog.startTime, refreshCooldown * TimeSpan::perHour}; }
  void ReportLongCycle() const;
  void MarkFreeDealBought();
  static void MarkFreeDealBoughtInFile(int64_t row);
  static void GrantFreeDeal(const DailyPlayerDynamic& deal, int64_t row);
  void MarkBought(DailyPlayerDynamic& deal);
  void FinishRefresh();

  DailyDealsDynamicCatalog _dailyDealsDynamicCatalog;
  static inline bool reported = false;  // by ReportLongCycle(), in this run
};
