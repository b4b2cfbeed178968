#include "game/cardgame/store/deals/PurchasePlayerWindow.h"

#include "engine/interface/Widget.h"
#include "game/cardgame/menus/StandardUIController.h"
#include "game/cardgame/record/CardReport.h"
#include "game/cardgame/record/Inventory.h"
#include "game/cardgame/record/collection/PlayerPrefab.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/cardgame/store/deals/DailyDeals.h"
#include "game/cardgame/store/purchases/ShopListenerLocal.h"
#include "game/cardgame/store/shop/ShopPrices.h"
#include "game/core/text/Say.h"

REGISTER(PurchasePlayerWindow)

void ShowCardTile(const PlayerInfoStatic* card, const Ref<SceneObject>& parent) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!parent || !menus || !menus->playerPrefab) return;
  for (SceneObject* tile : std::vector(parent->Children())) Destroy(tile);
  SceneObject* tile = CopyObject(menus->playerPrefab.Get(), parent.Get());
  Group* untouched = tile->Need<Group>();
  untouched->interactable = untouched->blocksPointer = false;
  if (auto* shown = tile->GetInChildren<PlayerPrefab>(Inactive::Include))
    shown->Initialize(card, {.hideProgress = true, .hideBanner = true});
}

void PurchasePlayerWindow::Initialize(const PlayerInfoStatic* card, int newPayout, int newPrice, bool gems) {
  playerInfoStatic = card;
  payout = newPayout;
  price = newPrice;
  isGems = gems;
  ShowCardTile(card, playerCardParent);
  Write(nameText, fmt::format("x{} {} {}", payout, card->RarityIconString(), card->Name()));
  Write(cardDescriptionText, card->Description3());
  Write(priceText, ShopPrices::InWindow(price, isGems));
}

void PurchasePlayerWindow::Purchase() {
  if (std::exchange(pressed, true)) return;
  if (productId.empty())
    BuyCard();
  else
    ShopListenerLocal::Buy(productId, "");
  CloseWindow();
}

// The row may have changed while the window was open.
void PurchasePlayerWindow::BuyCard() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!UserData::FinishedLoading() || (DailyDeals::Instance && !DailyDeals::Instance->Sells(playerInfoStatic))) return;
  const char* amounts = isGems ? "0_{}_0_0_0" : "{}_0_0_0_0";
  if (!ShopPrices::CanPay(price, isGems)) {
    if (menus) menus->ShowPinchPopup(isGems);
    return CardReport::Send("Registration Complete", {.counter = "pinch",
                                                      .type = isGems ? "buy_gems" : "buy_coins",
                                                      .game_mode = fmt::format(fmt::runtime(amounts), payout)});
  }
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "buy_card",
                              .game_mode = fmt::format(fmt::runtime(amounts), -price),
                              .end_state = Inventory::GetEndStateCardString(playerInfoStatic->id, payout)});
  UserData::Instance->Pay(isGems ? UserData::Purse::Gems : UserData::Purse::Coins, price);
  Inventory::Instance()->AddCards(playerInfoStatic, payout);
  if (DailyDeals::Instance) DailyDeals::Instance->PurchasePlayer(playerInfoStatic);
  if (menus) menus->ShowRewardPopup(playerInfoStatic, payout, 0, 0, 0, Say("RECEIVED"));
}
