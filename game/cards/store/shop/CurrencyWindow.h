#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

// Asks whether the player wants to buy coins for gems, or a product for real money.
class CurrencyWindow : public QvWindow {
 public:
  Ref<Image> currencyImage;
  Ref<Text> nameText, payoutText, priceText;
  std::string productId;  // if empty, the price is in gems
  int price = 0, payout = 0;

  struct Offer {
    Ref<Image> image;  // the window shows the same picture
    std::string description, payoutText;
    int payout = 0, price = 0;
    std::string priceText, productId;  // only for products that are sold for real money; there are none so far
  };
  void Initialize(const Offer& offer);
  void Purchase();
  MEMBERS(CurrencyWindow, QvWindow, currencyImage, nameText, payoutText, priceText, Purchase)

 private:
  void BuyCoins();
  bool pressed = false;  // further presses do nothing
};
