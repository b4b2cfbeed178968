#include "game/cards/store/deals/PurchasePlayerButton.h"

#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/text/Say.h"

REGISTER(PurchasePlayerButton)

// The price of a card that was drawn while the data of the daily deals couldn't be read. All others have their own
// price. Only epic cards are priced per copy.
int PurchasePlayerButton::DefaultPrice(const std::string& rarity, int copies) {
  DailyDealInfo defaults = Chests::Instance()->GetDailyDealInfo();  // without data, the defaults below apply
  if (!defaults.newCardCommonPrice)
    defaults = {
        .newCardCommonPrice = 200, .newCardRarePrice = 1000, .newCardEpicPrice = 1000, .newCardLegendaryPrice = 40000};
  if (rarity == "Rare") return defaults.newCardRarePrice;
  if (rarity == "Epic") return defaults.newCardEpicPrice * copies;
  return rarity == "Legendary" ? defaults.newCardLegendaryPrice : defaults.newCardCommonPrice;
}

void PurchasePlayerButton::Show(const DailyPlayerDynamic& deal, int copies) {
  if (!button) button = Get<Button>();
  const Inventory* cards = Inventory::IfAvailable();
  playerCard = cards ? cards->GetPlayerInfoStatic(deal.id) : nullptr;
  if (!playerCard) return object->SetActive(false);
  payout = copies;
  price = deal.generatedFromJson ? deal.price : DefaultPrice(deal.playerClass, copies);
  isGems = deal.isGems;
  if (card) card->Initialize(playerCard, {.hideProgress = true, .hideBanner = true});
  SetText(playerNameText, playerCard->Name());
  SetText(payoutText, fmt::format("x{}", payout));
  SetText(priceText, deal.purchased ? Say("Purchased") : ShopPrices::Text(price, isGems));
  ShowPart(payoutContainer, !deal.purchased);
  ShowPart(newContainer, playerCard->IsLocked() && !deal.purchased);
  SetText(stockText, SayTagged("txtInStock", "In stock: {0}", deal.purchased ? 0 : 1));
  ShowPart(checkMark, deal.purchased);
  if (button) button->interactable = !deal.purchased;
  ShowPart(commonContainer, deal.playerClass == "Common");
  ShowPart(rareContainer, deal.playerClass == "Rare");
  ShowPart(epicContainer, deal.playerClass == "Epic");
  ShowPart(legendaryContainer, deal.playerClass == "Legendary");
}

void PurchasePlayerButton::OnEnable() {
  Subscribe(Inventory::OnPlayerChange, &PurchasePlayerButton::CardChanged);
  CardChanged(playerCard);
}

// The player may have found the card in a chest since the tile was created.
void PurchasePlayerButton::CardChanged(const PlayerInfoStatic* changed) {
  if (playerCard && changed == playerCard && !playerCard->IsLocked()) ShowPart(newContainer, false);
}

void PurchasePlayerButton::OpenPurchasePlayerWindow() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!playerCard || !ConnectionCheck() || !menus || !menus->contentContainer || !playerWindowPrefab) return;
  Copy(playerWindowPrefab.Get(), menus->contentContainer.Get())->Initialize(playerCard, payout, price, isGems);
}
