#pragma once
#include <deque>

#include "game/shared/shop/Purchaser.h"

class StandardUIController;

// Hands out what was bought for the card game, once for each order. Orders wait here, perhaps since the last run, until
// the card menu is open; it shows one after the other, and the player gets each when he has said yes. What he gets, the
// order's number and the history of purchases are stored as one step before the store hears that the order is done.
class ShopListenerLocal : public Component {
 public:
  static inline Ref<ShopListenerLocal> Instance;

  // The one way to buy something of the card game with money.
  static void Buy(const std::string& productId, const std::string& eventField);
  // The first gems that a player buys count twice.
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
  std::string firstOrder;                  // the product whose gems count twice, while its order is open
  Ref<StandardUIController> shownBy;       // the menu that shows the first of them now
  Ref<StandardUIController> toldOfSeason;  // it has been asked to begin the new season
};
