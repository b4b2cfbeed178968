#pragma once
#include "game/shop/ShopPopup.h"

// Coins, diamonds, keys and offers.
class CurrencyShopPopup : public ShopPopup {
 public:
  enum class ShopPanel { Diamond, Coin, Offer, NoAds, Keys, RacePassPremium };
  Event<> OnPopupOpened, OnPopupClosed;

  void ChangeShopTab(ShopPanel targetPanel);
  MEMBERS(CurrencyShopPopup, ShopPopup, ChangeShopTab)
};
