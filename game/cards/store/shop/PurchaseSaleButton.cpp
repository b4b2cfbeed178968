#include "game/cards/store/shop/PurchaseSaleButton.h"

#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/MiniChestWindow.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/sales/SaleContents.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(PurchaseSaleButton)

void PurchaseSaleButton::OnEnable() {
  if (Purchaser::instance) Subscribe(Purchaser::instance->onGranted, &PurchaseSaleButton::OnItemPurchase);
}

void PurchaseSaleButton::SetSale(const Sale& newSale, bool popup, const std::string& eventTypeField) {
  sale = newSale;
  isPopupSale = popup;
  if (popup) graphicsSet = false;
  if (eventTypeField == "test_sale") overrideClaimState = false;  // for testing; nothing uses this value so far
  SetInfo();
}

void PurchaseSaleButton::SetInfo() {
  if (!sale || !sale->HasItem()) return;
  infoSet = Purchaser::IsInitialized();  // until then there is no price
  if (!uiButton) uiButton = Get<Button>();
  const IAPItem& item = sale->item;
  const auto [bought, limit] = sale->PurchaseProgress();
  const bool claimed = overrideClaimState.value_or(limit >= 0 && bought >= limit);
  productId = item.productID;
  itemIndex = sale->iapIndex;
  const std::string price = Purchaser::instance ? Purchaser::instance->GetPrice(productId, 0) : Purchaser::noPrice;
  SetInteractable(!claimed && price != Purchaser::noPrice);
  SetPurchasesRemainingInfo(bought, limit);
  SetText(nameText, item.ProductName());
  SetText(priceText, claimed ? Say("Claimed") : price);
  ShowPart(checkMark, claimed);
  ShowPart(countdownContainer, !claimed);
  ShowPart(valueContainer, !claimed);
  if (!claimed) SetValueInfo();
  SetPromotion();
  ShowPart(inspectChestButtonContainer, Chest() != nullptr);
  ShowPart(inspectMultiSaleButtonContainer, sale->IsGroupedSale() && !isPopupSale);
  if (setGraphics && !graphicsSet) SetGraphics();
}

void PurchaseSaleButton::SetPurchasesRemainingInfo(int purchases, int max) {
  ShowPart(purchasesRemainingContainer, max >= 0);
  if (max < 0) return;
  const int left = std::max(max - purchases, 0);
  const std::string number = fmt::format("<color={}>{}</color>", left ? "green" : "red", left);
  SetText(purchasesRemainingText, SayTagged("txtInStock", "In stock: {0}", number));
  if (!left) SetInteractable(false);
}

// Shows the sale's value as a multiple of its price. The label is hidden if they are the same.
void PurchaseSaleButton::SetValueInfo() {
  const float value = sale->item.saleValue;
  const bool shown = value > 0 && std::nearbyint(100 / value) < 100;  // percentage of the value that the player pays
  ShowPart(valueContainer, shown);
  if (shown) SetText(valueText, Say("<size=34>x{0}</size> VALUE!", Format("{0:0.#}", value)));
}

void PurchaseSaleButton::SetPromotion() {
  const std::string& words = sale->item.promoString;
  ShowPart(promotionStringObject, !words.empty());
  if (!words.empty()) SetText(promotionStringText, SayTagged(productId + ".Desc", words));
}

void PurchaseSaleButton::SetGraphics() {
  graphicsSet = true;
  if (contentsContainer) contentsContainer->Show(sale);
  const ChestInfo* chest = chestGraphic ? Chest() : nullptr;
  ShowPart(chestGraphic, chest);
  ShowPart(saleFeatureGraphic, !chest);
  if (chest) chestGraphic->picture = AssetManager::GetSprite(Chests::GetChestSprite(chest->chestType, true));
  if (chest || !saleFeatureGraphic || !AssetManager::Available()) return;
  const auto banner = BannerOfSale(sale->item);
  if (!banner) {
    LogError("Sale Banner names dont match template SaleBanner_X");
    Log("[PurchaseSaleButton] {} has no banner {}.", productId, sale->item.saleGraphic);
    return;
  }
  saleFeatureGraphic->picture = banner;
}

void PurchaseSaleButton::OnUpdate() {
  if (!sale) return;
  if (!infoSet && Purchaser::IsInitialized()) SetInfo();
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!isPopupSale && (!menus || menus->CurrentPage() != StandardMenuPage::Shop)) return;
  const std::string left = sale->GetRemainingTimeString();
  SetText(nextCycleText, left);
  if (left.empty() && !isPopupSale && DailySale::Instance && DailySale::Instance->GetCurrentSale() != sale)
    DailySale::Instance->SaleFinished(object);  // DailySale replaces the tile of its own sale itself
}

void PurchaseSaleButton::ShopItemClickEvent() {
  if (OfferCheck(sale && !sale->IsOver())) PurchaseButton::ShopItemClickEvent();
}

void PurchaseSaleButton::OnItemPurchase(const IAPItem& item, int, const std::string&, const std::string&,
                                        const services::Product&) {
  if (!sale || item.productID != sale->item.productID) return;
  SetInfo();
  if (sale->IsGroupedSale() && UserData::FinishedLoading()) {
    if (!isPopupSale)
      AddNextSaleInGroup();
    else if (!UserData::Instance->IapItemHasBeenOffered(item))
      UserData::Instance->AddOfferedIapItem(item, /*checkForExisting*/ false);
  }
  if (auto* menus = StandardUIController::IfAvailable())
    menus->SetPopupSaleGracePeriod(Remote().SalePurchaseGraceHours);
}

// The new sale can be bought once, and isn't offered by popups.
void PurchaseSaleButton::AddNextSaleInGroup() {
  const std::vector<IAPItem>& items = Purchaser::instance->iapItems;
  const auto next = std::ranges::find_if(items, [&](const IAPItem& item) {
    return item.WithinTimeframe() && item.isSaleItem && item.saleGroup == sale->item.saleGroup &&
           !Purchaser::instance->HasPreviouslyPurchased(item.productID);
  });
  if (next == items.end() || !DailySale::Instance) return;
  UserData::Instance->AddOfferedIapItem(*next, /*checkForExisting*/ true);
  DailySale::Instance->AddSale(
      std::make_shared<CurrentSale>(sale->endTimeTicks, int(next - items.begin()), false, false, 0, 1));
}

const ChestInfo* PurchaseSaleButton::Chest() const { return sale ? ChestNamed(sale->item.chestId) : nullptr; }

void PurchaseSaleButton::InspectChestContents() {
  const ChestInfo* chest = Chest();
  if (chest && miniChestWindow && miniChestWindowContainer)
    Copy(miniChestWindow.Get(), miniChestWindowContainer.Get())->SetInfo(*chest, /*showGrantNames*/ true);
}

void PurchaseSaleButton::InspectMultiSale() {
  PopupManager* popups = PopupManager::IfAvailable();
  if (!sale || !sale->IsGroupedSale() || !DailySale::Instance || !popups) return;
  if (const auto group = DailySale::Instance->FindGroupedSales(sale); !group.empty()) popups->GroupSale(group);
}
