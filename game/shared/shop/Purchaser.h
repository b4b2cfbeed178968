#pragma once
#include <set>

#include "game/shared/shop/IAPItem.h"
#include "services/Store.h"

enum class PurchaserState { LOADING, SUCCESS, FAIL };

// Connects the game to the store: provides the catalogue and its prices, starts purchases, and passes each order to the
// listeners that grant it. The store reports an order again at every start until FinishPurchase() is called.
class Purchaser : public Component {
 public:
  static inline Ref<Purchaser> instance;
  static inline PurchaserState state = PurchaserState::LOADING;
  std::vector<IAPItem> iapItems;   // in catalogue order; empty until it is loaded
  std::string purchaseEventField;  // where in the game the last purchase was started

  // onItemPurchased: the player has paid. Listeners are called in the order in which they were added: first those that
  // grant the product, then history and analytics, then screens. onGranted: a product of the card game has been
  // granted, after the player has accepted it.
  Event<const IAPItem&, int /*index*/, const std::string& /*payload*/, const std::string& /*receipt*/,
        const services::Product&>
      onItemPurchased, onGranted;
  Event<const IAPItem&, const services::Product&> onItemRestored;  // bought earlier, and not consumable
  Event<const std::string& /*title*/, const std::string& /*message*/> onPurchaseFailed;
  static inline Event<int /*gems*/> onFreeGems;  // the free deal in the garage's shop; the card game grants them
  Event<> onPurchaseStarted;                     // the store has been asked; it answers with one of the events above
  // The player has tried to buy a product again before the store has answered.
  Event<const std::string& /*title*/, const std::string& /*message*/> onAlreadyPending;
  static constexpr float maxProcessingTime = 30;  // seconds that the player has to wait for the store, at most
  Event<> onPurchaserInitialized;                 // also raised when it gives up after several failed attempts
  Event<> onPurchaserInitFailed;

  // The store's connection
  void Initialize();           // does nothing if it is in progress or done
  static void OnShopOpened();  // tries again if the store could not be reached
  static bool IsInitialized() { return state == PurchaserState::SUCCESS; }
  static bool ReadyForPurchase() { return instance && !instance->iapItems.empty() && IsInitialized(); }
  static Until WaitForLoad();  // waits for the store, but only a few seconds in total per run

  // Buying. `eventField` (see purchaseEventField) and `type2Field` are only for analytics.
  void BuyProductID(const std::string& productId, const std::string& eventField = "",
                    const std::string& type2Field = "", bool sendAnalytics = true);
  void BuyProduct(int index);
  void BuyConsumable() { BuyProductID("consumable"); }
  void BuyNonConsumable() { BuyProductID("nonconsumable"); }
  void BuySubscription() { BuyProductID("subscription"); }
  // Whether the player has a product that can only be bought once. Set by the game that grants it.
  static inline std::function<bool(const std::string& productId)> alreadyOwned = [](const std::string&) {
    return false;
  };
  static bool BelongsToCardGame(const std::string& productId) { return productId.find("feast.") != std::string::npos; }
  bool FinishPurchase(const services::Product& product);  // false if there is no such order, or if it stays open
  // Call it if an order could not be granted. Otherwise this run would ignore it if the store reported it again.
  void ReleasePendingOrderForRetry(const services::Product& product);
  void RestorePurchases(Action<bool /*accepted*/> onRestorePurchasesCallback = {});

  // Purchases that the player has started and that have neither succeeded nor failed yet, even from earlier runs
  static bool IsPendingPurchase(const std::string& productId);
  static void AddPendingPurchase(const std::string& productId);
  static void RemovePendingPurchase(const std::string& productId);

  // Catalogue and prices
  static constexpr const char* noPrice = "N/A";
  // The price as written by the store. If the store doesn't know the product, returns the default price, or noPrice if
  // that is 0.
  std::string GetPrice(const std::string& productId, float defaultPrice) const;
  std::pair<float, std::string /*currency*/> GetLocalPriceInfo(const std::string& productId, float defaultPrice) const;
  bool IsProductAvailableToPurchase(const std::string& productID) const;
  const services::Product* FindProduct(const std::string& productId) const;
  static int GetItemIndex(const std::string& productId);              // index in iapItems; −1: none
  static int GetItemIndex(int standardUiPosition);                    // the first product with this position
  const IAPItem* GetIAPItem(const services::Product& product) const;  // the product's first row; orders grant its last
  std::vector<const IAPItem*> GetAllNonConsumableProducts() const;
  bool IsHavingVipProduct() const;  // whether the catalogue has one, not whether the player does
  std::string GetTransactionId(const services::Product& product) const;

  // History
  void AddPurchasedItem(const IAPItem& item);
  int GetPurchaseCount(const std::string& productID) const;
  bool HasPreviouslyPurchased(const std::string& productID) const { return GetPurchaseCount(productID) > 0; }
  bool HasRemainingPurchases(const IAPItem& item) const;
  std::pair<int, int> PurchaseProgress(const IAPItem& item) const;  // times bought, and times allowed
  static bool IsPayer();
  static float GetSpentAmount();

  void OnCreate() override;
  MEMBERS(Purchaser, Component, BuyProduct, BuyConsumable, BuyNonConsumable, BuySubscription)

 private:
  static bool ShowLogs();
  template <class... A>
  static void Diagnose(fmt::format_string<A...> format, A&&... args) {
    if (ShowLogs()) Log(format, std::forward<A>(args)...);
  }
  void InitIAPItems();
  Routine InitializePurchasing();
  Routine InitPurchaseAfterDelay(float seconds);
  Routine InitWhenReachable();
  void HandleInitializeFailed(const std::string& error);
  bool IsAwaitingAnswer(const std::string& productId) const;
  void OnPurchasePending(const services::Purchase& order);
  void ReportLostOrder(const std::string& productId) const;
  void ProcessConfirmedOrder(const services::Purchase& order);
  void ReportUnavailableProduct(const std::string& productId) const;

  // Failed purchases
  struct PurchaseFailureContext {
    std::string ProductId;
    services::PurchaseFailure FailureReason;
    std::string FailureDescription;                    // the store's message
    std::string PurchaseFailReason, PurchaseFailDesc;  // title and message for the player
  };
  void HandlePurchaseFailed(const std::string& productId, services::PurchaseFailure reason, const std::string& message);
  void ReportPurchaseFailure(const PurchaseFailureContext& context);
  Routine RestorePurchaseAfterFailure(PurchaseFailureContext context);

  std::vector<services::Product> products;  // those known to the store
  // By product. Until an order is finished, the store accepts no other order for the same product.
  std::map<std::string, services::Purchase> openOrders;
  std::set<std::string> processedPendingOrderKeys;  // transactions that have been passed on in this run to be granted
  std::set<std::string> deliveredProducts;          // delivered or restored in this run
  std::set<std::string> awaitingAnswer;             // products for which the store hasn't answered yet
  int purchaserInitAttempts = 0;                    // failed attempts in a row while online
  bool purchaserInitInProgress = false;
};
