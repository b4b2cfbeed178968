#include "game/cards/store/deals/PurchasePlayerWindow.h"

#include "engine/interface/Widget.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/purchases/ShopListenerLocal.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/text/Say.h"

REGISTER(PurchasePlayerWindow)

void ShowCardTile(const PlayerInfoStatic* card, const Ref<SceneObject>& parent, bool showMaxLevel) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!parent || !menus || !menus->playerPrefab) return;
  for (SceneObject* tile : std::vector(parent->Children())) Destroy(tile);
  SceneObject* tile = CopyObject(menus->playerPrefab.Get(), parent.Get());
  Group* group = tile->GetOrAdd<Group>();
  group->interactable = group->blocksPointer = false;
  auto* shown = tile->GetInChildren<PlayerPrefab>(Inactive::Include);
  if (!shown) return;
  shown->Initialize(card, {.hideProgress = !showMaxLevel || !card->IsMaxLevel(), .hideBanner = true});
  if (showMaxLevel && !card->IsMaxLevel()) shown->CentreName();
}

void PurchasePlayerWindow::Initialize(const PlayerInfoStatic* card, int newPayout, int newPrice, bool gems) {
  playerInfoStatic = card;
  payout = newPayout;
  price = newPrice;
  isGems = gems;
  row = DailyDeals::Instance ? DailyDeals::Instance->Row() : 0;
  ShowCardTile(card, playerCardParent);
  SetText(nameText, fmt::format("x{} {} {}", payout, card->RarityIconString(), card->Name()));
  SetText(cardDescriptionText, card->Description3());
  SetText(priceText, ShopPrices::InWindow(price, isGems));
}

void PurchasePlayerWindow::Purchase() {
  if (pressed) return;
  pressed = true;
  if (productId.empty())
    BuyCard();
  else
    ShopListenerLocal::Buy(productId, "");
  CloseWindow();
}

void PurchasePlayerWindow::BuyCard() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  const DailyDeals* deals = DailyDeals::Instance.Get();
  const bool isStillOffered = !deals || (deals->IsCurrentRow(row) && deals->Sells(playerInfoStatic));
  if (!UserData::FinishedLoading() || !OfferCheck(isStillOffered)) return;
  const char* amounts = isGems ? "0_{}_0_0_0" : "{}_0_0_0_0";  // coins come first, then gems
  if (!ShopPrices::CanPay(price, isGems)) {
    if (menus) menus->ShowPinchPopup(isGems);
    // This report has the number of copies, not the price.
    return CardReport::Send("Registration Complete", {.counter = "pinch",
                                                      .type = isGems ? "buy_gems" : "buy_coins",
                                                      .game_mode = fmt::format(fmt::runtime(amounts), payout)});
  }
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "buy_card",
                              .game_mode = fmt::format(fmt::runtime(amounts), -price),
                              .end_state = Inventory::GetEndStateCardString(playerInfoStatic->id, payout)});
  UserData::Instance->Pay(isGems ? UserData::Currency::Gems : UserData::Currency::Coins, price);
  Inventory::Instance()->AddCards(playerInfoStatic, payout);
  if (DailyDeals::Instance) DailyDeals::Instance->PurchasePlayer(playerInfoStatic);
  if (menus)
    menus->ShowRewardPopup(playerInfoStatic, payout, /*coins*/ 0, /*gems*/ 0, /*eventTickets*/ 0, Say("RECEIVED"));
}
