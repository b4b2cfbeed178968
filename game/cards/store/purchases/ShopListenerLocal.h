#pragma once
#include <deque>

#include "game/shared/shop/Purchaser.h"

class StandardUIController;

// Grants the purchases of the card game, once per order. Orders are queued, even across runs, until the menu of the
// card game is open. It shows them one by one, and the player gets each after confirming it. Items, order number and
// purchase history are saved in one step, before the order is finished at the store.
class ShopListenerLocal : public Component {
 public:
  static inline Ref<ShopListenerLocal> Instance;

  // Buys something of the card game with real money, from its shop. For sales, see SupportChestController::BuySale().
  static void Buy(const std::string& productId, const std::string& eventField);
  // Returns whether the gems of this item are doubled: only in a player's first purchase, and never in a sale.
  static bool IsDoubled(const IAPItem& item);

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override { ShowNext(); }
  MEMBERS(ShopListenerLocal, Component)

 private:
  struct Order {
    IAPItem item;
    int index = 0;
    std::string payload, receipt, transaction;
    services::Product product;
  };
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receiptID,
                       const services::Product& product);
  void OnPurchaseFailed(const std::string& title, const std::string& description);
  void OnPurchaserInitialized();
  void Tell(const std::string& title, const std::string& description);
  Routine ShowProcessing();
  void HideProcessing();
  void GiveFreeGems(int gems);
  void ShowNext();
  void Confirmed();
  void GrantPurchasedItems(const Order& order);
  Routine FinishWhenStored(Order order);

  std::deque<Order> orders;
  std::string doubledProduct;                 // the product whose gems are doubled, while its order is open
  Ref<StandardUIController> shownBy;          // the menu that is showing the first order
  Ref<StandardUIController> seasonStartedBy;  // the menu that was asked to start the new season
};
