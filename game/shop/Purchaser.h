#pragma once
#include "game/Game.h"

// A product of the store's catalogue.
struct IAPItem {
  std::string productID;
  float price = 0;
  int currency = 0, premiumCurrency = 0;  // what it gives: coins, diamonds or keys by its name; and diamonds beside
};
FIELDS(IAPItem, productID, price, currency, premiumCurrency)

// Sells the store's products.
class Purchaser : public Component {
 public:
  static inline Ref<Purchaser> instance;
  std::vector<IAPItem> iapItems;  // in catalogue order

  void OnCreate() override { instance = this; }
  MEMBERS(Purchaser, Component)
};
