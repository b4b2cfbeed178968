#include "game/cards/store/shop/CurrencyWindow.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/purchases/ShopListenerLocal.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/audio/AudioManager.h"

REGISTER(CurrencyWindow)

void CurrencyWindow::Initialize(const Offer& offer) {
  if (currencyImage && offer.image) {
    currencyImage->picture = offer.image->picture;
    currencyImage->icon = offer.image->icon;
  }
  price = offer.price;
  payout = offer.payout;
  productId = offer.productId;
  SetText(nameText, offer.description);
  SetText(payoutText, offer.payoutText);
  SetText(priceText, productId.empty() ? ShopPrices::InWindow(price, /*isGems*/ true) : offer.priceText);
}

void CurrencyWindow::Purchase() {
  if (pressed) return;
  pressed = true;
  if (productId.empty())
    BuyCoins();
  else
    ShopListenerLocal::Buy(productId, "");
  CloseWindow();
}

void CurrencyWindow::BuyCoins() {
  if (!UserData::FinishedLoading()) return;
  UserData& user = *UserData::Instance;
  if (!ShopPrices::CanPay(price, /*isGems*/ true)) {
    Log("Purchase more Gems");
    if (auto* menus = StandardUIController::IfAvailable()) menus->ShowPinchPopup(/*isGems*/ true);
    return CardReport::Send("Registration Complete",
                            {.counter = "pinch", .type = "buy_coins", .game_mode = fmt::format("{}_0_0_0_0", payout)});
  }
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "buy_coins",
                              .game_mode = fmt::format("{}_{}_0_0_0", payout, -price),
                              .currentLevel = user.Arena()});
  user.Pay(UserData::Currency::Gems, price);
  user.Give(UserData::Currency::Coins, payout);
  AudioManager::PlayPresetSFX(AudioManager::ReceiveCurrency);
}
