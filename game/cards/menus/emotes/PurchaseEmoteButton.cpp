#include "game/cards/menus/emotes/PurchaseEmoteButton.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/emotes/DailyEmotes.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/text/Say.h"

REGISTER(PurchaseEmoteButton)
REGISTER(PurchaseEmoteWindow)

namespace {

constexpr bool inGems = true;  // the currency of all prices here
constexpr bool showLocked = false, showIsCurrent = false;

}  // namespace

void PurchaseEmoteButton::OnEnable() {
  Subscribe(UserData::OnEmoteChange, &PurchaseEmoteButton::UpdateDisplay);
  UpdateDisplay();
}

void PurchaseEmoteButton::SetEmote(const EmoteCosmetic* newEmote, int newPrice) {
  emote = newEmote;
  price = newPrice;
  if (!button) button = Get<Button>();
  if (emotePrefab)
    emotePrefab->Init(emote, nullptr, showLocked, showIsCurrent, {this, &PurchaseEmoteButton::PurchaseEmote});
  UpdateDisplay();
}

void PurchaseEmoteButton::UpdateDisplay() {
  if (!emote) return;
  const bool owned = CosmeticResources::EmoteIsUnlocked(*emote);
  SetText(descriptionText, emote->GetCosmeticName());
  SetText(priceText, owned ? Say("Purchased") : ShopPrices::Text(price, inGems));
  ShowPart(checkMark, owned);
  if (button) button->interactable = !owned;
}

void PurchaseEmoteButton::PurchaseEmote() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!emote || CosmeticResources::EmoteIsUnlocked(*emote) || !ConnectionCheck()) return;
  if (!menus || !purchaseEmoteWindow || !menus->contentContainer) return;
  Copy(purchaseEmoteWindow.Get(), menus->contentContainer.Get())->Initialize(emote, price);
}

void PurchaseEmoteWindow::Initialize(const EmoteCosmetic* newEmote, int newPrice) {
  emote = newEmote;
  price = newPrice;
  SetText(descriptionText, emote->NameWithKind());
  SetText(priceText, ShopPrices::InWindow(price, inGems));
  if (!emotePrefab) return;
  emotePrefab->Init(emote, nullptr, showLocked, showIsCurrent);
  emotePrefab->ShowEmoteAnimation();
}

void PurchaseEmoteWindow::Purchase() {
  if (pressed) return;
  pressed = true;
  BuyEmote();
  CloseWindow();
}

void PurchaseEmoteWindow::BuyEmote() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!UserData::FinishedLoading() || CosmeticResources::EmoteIsUnlocked(*emote)) return;
  const bool stillOffered = !DailyEmotes::Instance || DailyEmotes::Instance->Sells(emote->emoteId);
  if (!OfferCheck(stillOffered)) return;
  if (!ShopPrices::CanPay(price, inGems)) {
    if (menus) menus->ShowPinchPopup(inGems);
    return CosmeticResources::PlayerStatEmotePinch(price, emote->emoteId);
  }
  // The emote and the payment are saved together at the end of this frame, so never wait between the two.
  if (!UserData::Instance->UnlockEmote(emote->emoteId, true)) return;
  CosmeticResources::PlayerStatEmotePurchase(price, emote->emoteId);
  UserData::Instance->Pay(UserData::Currency::Gems, price);
  if (menus)
    menus->ShowRewardPopup(StandardUIController::CardCounts{}, 0, 0, 0, SayTagged("txtEmoteTitle", "EMOTE"), {}, {},
                           {emote->emoteId});
}
