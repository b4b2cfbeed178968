#pragma once
#include <deque>

#include "game/shared/shop/Purchaser.h"

class StandardUIController;

// Grants what the player buys in the card game for real money. Orders are queued until the card game's menu is open.
// The menu shows them one at a time, and the player gets the items after confirming. If the game is closed before that,
// the store reports the order again at the next start. Items, order number and purchase history are saved together,
// before the order is finished at the store, so that no order is granted twice.
class ShopListenerLocal : public Component {
 public:
  static inline Ref<ShopListenerLocal> Instance;

  // Buys a product of the card game for real money. `eventField` says where in the game, for analytics. The popup for a
  // single sale uses SupportChestController::BuySale() instead.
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
  void ShowMessage(const std::string& title, const std::string& description);
  Routine ShowProcessing();
  void HideProcessing();
  void GiveFreeGems(int gems);
  void ShowNext();
  void FinishGrantedOrder();
  void OnOrderConfirmed();
  void GrantPurchasedItems(const Order& order);
  Routine FinishWhenStored(Order order);

  std::deque<Order> orders;
  std::string doubledProduct;                    // the product whose gems are doubled, until its order is finished
  Ref<StandardUIController> menuShowingOrder;    // shows the first order, until the player confirms it
  Ref<StandardUIController> menuStartingSeason;  // has been asked to start the new season
};
