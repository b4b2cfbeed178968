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

// One place of the player's deals.
struct DailyPlayerDynamic {
  int id = 0;               // of the card; without a meaning for all else
  std::string playerClass;  // "Gems", "Coins", a rarity, "Chest", "LegendaryChest", "NewLegendaryChest" or "Locked"
  bool purchased = false;   // at least once
  int payout = 0;           // gems, coins or copies; of a locked place the arena that opens it
  int price = 0;            // 0: free
  bool isGems = false;      // the price is in gems
  bool generatedFromJson = false;  // else `price` does not count: cards and chests have their usual one
  int purchasedCount = 0;

  void UpdatePurchase(bool) {  // there is no way back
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

// The row of deals in the shop, new every day. A few more times a day the player may have it drawn again.
class DailyDeals : public Component {
 public:
  static inline Ref<DailyDeals> Instance;
  static inline Action<bool> OnNotifyFreeDeal;  // whether the free deal waits; one listener, the shop's badge

  Ref<Text> nextCycleText;
  Ref<SceneObject> dailyDealsContainer, refreshBtnObj;
  Ref<PurchaseChestButton> chestPrefab;
  Ref<PurchaseButton> gemsPrefab;
  Ref<PurchaseCoinsButton> coinsPrefab;
  Ref<ShopCardLocked> lockedPrefab;
  int refreshCooldown = 24;  // hours that a row lasts
  int expectedDeals = 6;     // places of a row, until the data of the deals says how many
  std::vector<int> refreshCoinPrices{1000, 5000, 10000};
  int AdRefreshMax = 1;

  // The free deal, which is always the first one: once free, then each time for watching an advertisement.
  static constexpr int maxFreeClaims = 3;
  void ClaimFreeDeal();
  // Also that of the next day, which is drawn when he opens the shop.
  bool FreeDealWaits() const { return !Deals().empty() && (!Deals()[0].purchased || NextDeals().Due()); }
  static int FreePayout(const DailyPlayerDynamic& deal);

  // What was bought. Gems and coins are only ever the free deal.
  void PurchaseGems() { ClaimFirst(); }
  void PurchaseCoins() { ClaimFirst(); }
  void PurchasePlayer(const PlayerInfoStatic* card);
  void PurchaseChest(const ChestInfo* chest);
  bool Sells(const PlayerInfoStatic* card) const;  // he has not bought it yet
  // When the present row was drawn. Windows and advertisements know by it whether theirs is still there.
  int64_t Row() const { return _dailyDealsDynamicCatalog.startTime; }
  bool IsOn(int64_t row) const { return row == Row() && !NextDeals().Due(); }  // a window may still show yesterday's
  int Copies(const DailyPlayerDynamic& deal) const;                            // of a card

  // The row
  const std::vector<DailyPlayerDynamic>& Deals() const { return _dailyDealsDynamicCatalog.playerDynamic; }
  std::vector<DailyPlayerDynamic> GetActiveDailyDeals() const;
  std::string DailyDealCatalogString() const;
  void RefreshDeals(bool forceRefresh);
  void ReplaceDailyDeal(int slot, const DailyPlayerDynamic& deal);
  void UnlockDailyDealSlots();
  void CheckNotifyFree();
  static int GetCardOfClass(const std::string& cardClass, const std::string& cardPool);  // −1: there is none
  static std::string GetDailyDealsAsJson();
  static void LoadDailyDealsFromJson(const std::string& json);
  static void SaveDailyDealsDynamicCatalogFromJson(const std::string& json, bool saveEvenIfDownloadingFromCloud);

  // New deals before their time: for coins, and for an advertisement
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
  void ClaimFirst();
  static void ClaimFirstStored(int64_t row);
  static void PayFreeDeal(const DailyPlayerDynamic& deal, int64_t row);
  void MarkBought(DailyPlayerDynamic& deal);
  void NoteRefresh();

  DailyDealsDynamicCatalog _dailyDealsDynamicCatalog;
  static inline bool reported = false;  // whether ReportLongCycle has done so in this run
};
