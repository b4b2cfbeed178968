#pragma once
#include <set>

#include "game/shared/shop/IAPItem.h"
#include "services/Store.h"

enum class PurchaserState { LOADING, SUCCESS, FAIL };

// Stands between the game and the store: knows the catalogue and its prices, starts purchases, and hands every order to
// those who grant it. An order stays open at the store, and comes again, until FinishPurchase.
class Purchaser : public Component {
 public:
  static inline Ref<Purchaser> instance;
  static inline PurchaserState state = PurchaserState::LOADING;
  std::vector<IAPItem> iapItems;   // in catalogue order; empty until it is loaded
  std::string purchaseEventField;  // where in the game the last purchase was started

  // Grants first, then history and analytics, then screens: listeners are called in the order in which they were added.
  // Products of the card game are granted later, when its player has agreed, and announced once more by onGranted.
  Event<const IAPItem&, int /*index*/, const std::string& /*payload*/, const std::string& /*receipt*/,
        const services::Product&>
      onItemPurchased, onGranted;
  Event<const IAPItem&, const services::Product&> onItemRestored;  // a lasting product that was granted earlier
  Event<const std::string& /*title*/, const std::string& /*message*/> onPurchaseFailed;
  static inline Event<int /*gems*/> onFreeGems;  // the free deal in the garage's shop; the card game gives them
  Event<> onPurchaseStarted;                     // the store has been asked; it answers by one of the others
  Event<const std::string& /*title*/, const std::string& /*message*/> onStillAsked;  // asked for again meanwhile
  static constexpr float mostProcessing = 30;  // seconds: a store that never answers must not keep the player
  Event<> onPurchaserInitialized, onPurchaserInitFailed;

  // The store's connection
  void Initialize();           // nothing while it is under way or done
  static void OnShopOpened();  // a store that could not be reached is tried again
  static bool IsInitialized() { return state == PurchaserState::SUCCESS; }
  static bool ReadyForPurchase() { return instance && !instance->iapItems.empty() && IsInitialized(); }
  static Until WaitForLoad();  // for a store that answers, but only for a moment in the whole run

  // Buying
  void BuyProductID(const std::string& productId, const std::string& eventField = "",
                    const std::string& type2Field = "", bool sendAnalytics = true);
  void BuyProduct(int index);
  void BuyConsumable() { BuyProductID("consumable"); }
  void BuyNonConsumable() { BuyProductID("nonconsumable"); }
  void BuySubscription() { BuyProductID("subscription"); }
  // Whether the player has a product that he needs only once. The game that gives it answers.
  static inline std::function<bool(const std::string& productId)> hasForGood = [](const std::string&) { return false; };
  static bool BelongsToCardGame(const std::string& productId) { return productId.find("feast.") != std::string::npos; }
  bool FinishPurchase(const services::Product& product);               // false: the order is still open
  void ReleasePendingOrderForRetry(const services::Product& product);  // what could not be granted comes again
  void RestorePurchases(Action<bool /*accepted*/> onRestorePurchasesCallback = {});

  // Purchases that the player has started and nobody has reported yet, over all runs
  static bool IsPendingPurchase(const std::string& productId);
  static void AddPendingPurchase(const std::string& productId);
  static void RemovePendingPurchase(const std::string& productId);

  // Catalogue and prices
  // As the store writes it. While the store does not know the product it is the default price, or noPrice where that is
  // 0.
  std::string GetPrice(const std::string& productId, float defaultPrice) const;
  static constexpr const char* noPrice = "N/A";
  std::pair<float, std::string /*currency*/> GetLocalPriceInfo(const std::string& productId, float defaultPrice) const;
  bool IsProductAvailableToPurchase(const std::string& productID) const;
  const services::Product* FindProduct(const std::string& productId) const;
  static int GetItemIndex(const std::string& productId);              // −1: none
  static int GetItemIndex(int standardUiPosition);                    // the first one
  const IAPItem* GetIAPItem(const services::Product& product) const;  // its first row; an order takes the last
  std::vector<const IAPItem*> GetAllNonConsumableProducts() const;
  bool IsHavingVipProduct() const;  // whether one is sold; nothing about the player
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
  bool IsAsked(const std::string& productId) const;
  void OnPurchasePending(const services::Purchase& order);
  void ReportLostOrder(const std::string& productId) const;
  void ProcessConfirmedOrder(const services::Purchase& order);
  void ReportUnavailableProduct(const std::string& productId) const;

  // What the store refused
  struct PurchaseFailureContext {
    std::string ProductId;
    services::PurchaseFailure FailureReason;
    std::string FailureDescription;                    // the store's own words
    std::string PurchaseFailReason, PurchaseFailDesc;  // title and message for the player
  };
  void HandlePurchaseFailed(const std::string& productId, services::PurchaseFailure reason, const std::string& message);
  void ReportPurchaseFailure(const PurchaseFailureContext& context);
  Routine RestorePurchaseAfterFailure(PurchaseFailureContext context);

  std::vector<services::Product> products;               // those that the store knows
  std::map<std::string, services::Purchase> openOrders;  // by product; the store takes no second one meanwhile
  std::set<std::string> processedPendingOrderKeys;       // transactions that were taken for granting in this run
  std::set<std::string> returned;                        // products that were handed out or restored in this run
  std::set<std::string> asked;                           // products that the store has not answered for yet
  int purchaserInitAttempts = 0;                         // that failed since the last success
  bool purchaserInitInProgress = false;
};
