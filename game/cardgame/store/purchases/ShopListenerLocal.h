#pragma once
#include <deque>

#include "game/shop/Purchaser.h"

// Hands out what was bought for the card game. Orders wait until the card menu is open and the player has said yes.
class ShopListenerLocal : public Component {
 public:
  using GrantPurchasedItems =
      Action<const IAPItem&, int, const std::string&, const std::string&, const services::Product&>;
  static inline Ref<ShopListenerLocal> Instance;

  static void MenuReady();  // the card menu has opened and can show an order

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(ShopListenerLocal, Component)
};
