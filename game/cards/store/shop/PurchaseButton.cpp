#include "game/cards/store/shop/PurchaseButton.h"

#include "engine/motion/Animator.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/purchases/ShopListenerLocal.h"
#include "game/cards/store/shop/ShopPrices.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/ui/controls/ButtonTints.h"

REGISTER(PurchaseButton)

namespace {

std::string Amount(int number) { return Format("{0:#,#}", number); }  // empty for 0

}  // namespace

void PurchaseButton::OnCreate() {
  if (!uiButton) uiButton = Get<Button>();
  if (uiButton) uiButton->offer = !free;
  ShowPart(extraPayoutSection, false);
  if (!free) SetText(priceTMPText, Purchaser::noPrice);
}

void PurchaseButton::OnStart() {
  if (free) return;
  if (Purchaser::instance && Purchaser::IsInitialized())
    SetInfo();
  else
    SetInteractable(false);
}

// The price is known once the store has answered.
void PurchaseButton::OnUpdate() {
  if (free || !Purchaser::instance || !Purchaser::IsInitialized()) return;
  if (!infoSet || (uiButton && !uiButton->interactable)) SetInfo();
}

void PurchaseButton::SetInfo() {
  if (free || !Purchaser::instance) return;
  infoSet = true;
  itemIndex = productId.empty() ? Purchaser::GetItemIndex(productIndex) : Purchaser::GetItemIndex(productId);
  if (itemIndex >= 0) {
    const IAPItem& item = Purchaser::instance->iapItems[itemIndex];
    productId = item.productID;
    payout = item.premiumCurrency;
    SetText(payoutText, Amount(payout));
    ShowDoubling(item);
    // The pictures belong to the first products in the catalogue, in the same order.
    if (resourceImage && size_t(itemIndex) < resourceImages.size()) resourceImage->picture = resourceImages[itemIndex];
  }
  UpdateText();
}

void PurchaseButton::ShowDoubling(const IAPItem& item) {
  if (!extraPayoutSection || !extraPayoutText) return;
  const bool doubled = ShopListenerLocal::IsDoubled(item);
  extraPayoutSection->SetActive(doubled);
  if (doubled) SetText(extraPayoutText, Say("+{0} Extra", Amount(payout)));
}

bool PurchaseButton::HasAllInfo(int index) const {
  return index >= 0 && Purchaser::instance && Purchaser::instance->GetPrice(productId, 0) != Purchaser::noPrice;
}

void PurchaseButton::UpdateText() {
  const std::string price = Purchaser::instance ? Purchaser::instance->GetPrice(productId, 0) : Purchaser::noPrice;
  SetText(priceTMPText, price);
  if (Purchaser::instance && !originalProductId.empty())
    SetText(originalTMPText, Purchaser::instance->GetPrice(originalProductId, 0));
  SetInteractable(itemIndex >= 0 && price != Purchaser::noPrice);
}

void PurchaseButton::SetInteractable(bool interactable) {
  if (uiButton) EnableButton(*uiButton, interactable);
}

void PurchaseButton::EnableAds(bool on) { ShowPart(watchAdObj, on); }

void PurchaseButton::OverrideButtonType(const DailyPlayerDynamic& deal, int newPayout) {
  free = true;
  if (newPayout >= 1) freeGemAmount = newPayout;
  freeClaims = deal.purchasedCount;
  const std::string ads = ShopPrices::AdsLeft(deal);
  const bool available = !deal.purchased || !ads.empty();
  SetText(payoutText, Amount(freeGemAmount));
  SetText(descriptionText, Say("Gems"));
  SetText(priceTMPText, available ? Say("Free") : Say("Purchased"));
  SetText(watchAdText, ads);
  EnableAds(!ads.empty());
  ShowPart(freeContainer, true);
  ShowPart(checkMark, !available);
  SetInteractable(available);
  if (uiButton) uiButton->offer = false;
}

void PurchaseButton::ShopItemClickEvent() {
  if (!free) return ShopListenerLocal::Buy(productId, "package_shop");
  if (ConnectionCheck() && DailyDeals::Instance) DailyDeals::Instance->ClaimFreeDeal();
}
