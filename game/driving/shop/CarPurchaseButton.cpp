#include "game/driving/shop/CarPurchaseButton.h"

#include "engine/base/Format.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ResourcePopUp.h"
#include "game/driving/shop/ShopListener.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/controls/ButtonTints.h"

REGISTER(CarPurchaseButton)

void CarPurchaseButton::OnCreate() {
  if (!uiButton) uiButton = Get<Button>();
  if (uiButton) uiButton->offer = true;
}

void CarPurchaseButton::OnStart() {
  SetInteractable(false);
  SetInfo();
  ShowRewards();
  if (isPopUp && Purchaser::instance)
    Purchaser::instance->onItemPurchased.Add(this, &CarPurchaseButton::OnItemPurchased);
}

// Keeps asking for the price until the store has reported it, which also enables the button.
void CarPurchaseButton::OnUpdate() {
  if (free || !Purchaser::instance || !Purchaser::IsInitialized()) return;
  if (!infoSet || (uiButton && !uiButton->interactable)) SetInfo();
}

void CarPurchaseButton::SetInfo() {
  if (free || !Purchaser::instance) return;
  infoSet = true;
  const std::vector<IAPItem>& items = Purchaser::instance->iapItems;
  const int index = productId.empty() ? Purchaser::GetItemIndex(productIndex) : Purchaser::GetItemIndex(productId);
  if (productId.empty() && index >= 0) productId = items[index].productID;
  if (index >= 0) {
    const IAPItem& item = items[index];
    SetText(payoutText, Format("{0:N0}", item.premiumCurrency));
    if (currencyAmountText && item.currency > 0) currencyAmountText->SetWords(Format("{0:N0}", item.currency));
  }
  UpdateText();
}

bool CarPurchaseButton::HasAllInfo(int index) const {
  return index >= 0 && Purchaser::instance->GetPrice(productId, 0) != Purchaser::noPrice;
}

void CarPurchaseButton::UpdateText() {
  if (!Purchaser::instance) return;
  const std::string price = Purchaser::instance->GetPrice(productId, 0);
  SetText(priceTMPText, price + bonusPriceText);
  if (originalTMPText && !originalProductId.empty()) {
    originalTMPText->SetWords(Purchaser::instance->GetPrice(originalProductId, 0) + bonusPriceText);
    originalTMPText->object->SetActive(price != Purchaser::noPrice);
  }
  SetInteractable(forSale && price != Purchaser::noPrice);
}

void CarPurchaseButton::ShowRewards() {
  for (size_t i = 0; i < std::min(rewardsImages.size(), rewardsImagesActive.size()); ++i)
    if (rewardsImages[i]) rewardsImages[i]->SetActive(rewardsImagesActive[i]);
  for (size_t i = 0; i < std::min(extraCustomTextComponents.size(), extraCustomTexts.size()); ++i)
    SetText(extraCustomTextComponents[i], extraCustomTexts[i]);
  if (resourceImage && resourceImageSprite) resourceImage->picture = resourceImageSprite;
}

void CarPurchaseButton::OverrideButtonType(bool purchased, int newPayout) {
  if (!Active()) return;
  free = true;
  if (newPayout >= 1) freeGemAmount = newPayout;
  SetText(payoutText, Format("{0:N0}", freeGemAmount));
  SetText(priceTMPText, purchased ? Say("Purchased") : Say("Free"));
  SetText(descriptionText, Say("Gems"));
  ShowPart(freeContainer, true);
  ShowPart(checkMark, purchased);
  SetInteractable(!purchased);
  if (uiButton) uiButton->offer = false;
}

void CarPurchaseButton::SetInteractable(bool interactable) {
  if (uiButton) EnableButton(*uiButton, interactable);
}

void CarPurchaseButton::ShopItemClickEvent() {
  if (QvGameManager* manager = QvGameManager::IfAvailable(); manager && !manager->ConnectionCheck()) {
    if (CanvasManager* canvas = CanvasManager::IfAvailable())
      canvas->ShowGenericText(Say("Please Try Again"),
                              SayTagged("txtCheckInternetMsg", "Check your internet connection and try again"),
                              /*toast*/ true);
    return;
  }
  if (free) {
    OverrideButtonType(/*purchased*/ true, freeGemAmount);
    return Purchaser::onFreeGems.Raise(freeGemAmount);
  }
  std::string source = isPopUp ? "upgrade_pinch" : "package_shop";
  if (const ResourcePopUp* popup = object->GetInParents<ResourcePopUp>(); popup && isPopUp)
    source = popup->PurchaseGameMode;
  EnrichedPurchaseHelper::BuyProductWithEnrichedAnalytics(productId, source);
}

void CarPurchaseButton::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&,
                                        const services::Product&) {
  ResourcePopUp* popup = object->GetInParents<ResourcePopUp>();
  if (popup && item.productID == productId) popup->Hide();
}
