#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

// Asks whether the player wants to buy coins with his gems, or a product of the store.
class CurrencyWindow : public QvWindow {
 public:
  Ref<Image> currencyImage;
  Ref<Text> nameText, payoutText, priceText;
  std::string productId;  // none: for gems
  int price = 0, payout = 0;

  struct Offer {
    Ref<Image> image;  // its picture is shown here, too
    std::string description, payoutText;
    int payout = 0, price = 0;
    std::string priceText, productId;  // of the store; nothing is sold like that so far
  };
  void Initialize(const Offer& offer);
  void Purchase();
  MEMBERS(CurrencyWindow, QvWindow, currencyImage, nameText, payoutText, priceText, Purchase)

 private:
  void BuyCoins();
  bool pressed = false;
};
