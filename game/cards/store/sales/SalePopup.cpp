#include "game/cards/store/sales/SalePopup.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/sales/SaleContents.h"
#include "game/cards/store/shop/PurchaseSaleButton.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/PopupControl.h"
#include "game/cards/windows/QvButton.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(SalePopup)
REGISTER(MultiSalePopup)

namespace {

void ReportShown(const Sale& sale, const std::string& eventTypeField) {
  CardReport::Send("Search", {.counter = "sale_popup", .type = sale->item.productID, .game_mode = eventTypeField});
}

std::shared_ptr<Texture> Banner(const std::string& name) {
  return AssetManager::Available() ? AssetManager::Instance()->LoadSaleBanner(name) : nullptr;
}

void CloseByButtonsOnly(const QvWindow& window) {
  if (window.popupControl) window.popupControl->manualCloseOnly = true;
}

bool IsBought(const Sale& sale) {
  return Purchaser::instance && Purchaser::instance->HasPreviouslyPurchased(sale->item.productID);
}

}  // namespace

// One sale

void SalePopup::OnCreate() {
  QvWindow::OnCreate();
  if (auto* menus = StandardUIController::IfAvailable()) menus->salePopup = this;
}

void SalePopup::Show(const Sale& sale, Action<> onPurchase, Action<> onCancel, const std::string& eventTypeField) {
  if (!sale) return;
  if (saleButton) saleButton->SetSale(sale, /*isPopupSale*/ true, eventTypeField);
  SetExtraFeatureGraphic(sale);
  SetPurchaseCallback(std::move(onPurchase));
  SetCancelCallback(std::move(onCancel));
  object->SetActive(true);
  CloseByButtonsOnly(*this);
  ReportShown(sale, eventTypeField);
}

bool SalePopup::SetExtraFeatureGraphic(const Sale& sale) {
  const auto banner = BannerOfSale(sale->item);
  if (!banner) {
    LogError("Sale Banner names dont match template SaleBanner_X_Transparent or SaleBanner_X{}",
             sale->item.saleGraphic);
    return false;
  }
  if (extraFeatureGraphic) extraFeatureGraphic->picture = banner;
  return true;
}

void SalePopup::SetPurchaseCallback(Action<> callback) {
  purchaseCallback = std::move(callback);
  for (const Ref<Button>& button : purchaseButtons)
    if (button) {
      button->onClick.Clear();
      button->onClick.Add(this, &SalePopup::Purchase);
    }
}
void SalePopup::SetCancelCallback(Action<> callback) {
  cancelCallback = std::move(callback);
  if (!cancelButton) return;
  cancelButton->onClick.Clear();
  cancelButton->onClick.Add(this, &SalePopup::Cancel);
}

void SalePopup::Purchase() {
  if (!ConnectionCheck()) return;
  const Sale shown = saleButton ? saleButton->GetCurrentSale() : nullptr;
  const bool isStillValid = !shown || !shown->IsOver();
  if (!OfferCheck(isStillValid)) return Cancel();
  std::exchange(purchaseCallback, {})();
  CloseWindow();
}
void SalePopup::Cancel() {
  std::exchange(cancelCallback, {})();
  CloseWindow();
}

// A group of sales

void MultiSalePopup::OnCreate() {
  QvWindow::OnCreate();
  if (auto* menus = StandardUIController::IfAvailable()) menus->multiSalePopup = this;
}

void MultiSalePopup::Show(const std::vector<Sale>& sales, bool stacked, const std::string& eventTypeField) {
  if (sales.empty()) return;
  groupSales = sales;
  isStacked = stacked;
  const IAPItem& first = sales.front()->item;
  SetText(multiSaleTitleText, Say(first.saleGroup));
  SetSaleBanner(first.saleGroup, first.saleGroupNameAsBanner);
  ShowPart(stackedDescription, stacked);
  ClearContent();
  for (const Sale& sale : sales) {
    const SceneObject* original = salePrefab ? salePrefab->object : nullptr;
    if (!sale->item.overridePrefab.empty() && AssetManager::Available())
      original = AssetManager::Instance()->LoadSalePrefab(sale->item.overridePrefab);
    if (!original || !saleButtonContainer) continue;
    SceneObject* copy = CopyObject(original, saleButtonContainer.Get());
    copy->SetActive(true);
    PurchaseSaleButton* tile = copy->GetInChildren<PurchaseSaleButton>(Inactive::Include);
    if (!tile) continue;
    tile->SetSale(sale, /*isPopupSale*/ true, eventTypeField);
    currentSaleButtons.push_back(tile);
    // Replace the tile's own action, which ignores the order of the group.
    if (Button* button = tile->UIButton()) {
      button->click = {};
      button->onClick.Clear();
      button->onClick.Add(this, [this, tile = Ref(tile)] {
        if (tile) OnMultiSaleClick(tile.Get());
      });
      if (auto* menuButton = dynamic_cast<QvButton*>(button)) menuButton->SetAlwaysReceiveEvents(true);
    }
    ReportShown(sale, eventTypeField);
  }
  ShowLocks();
  object->SetActive(true);
  CloseByButtonsOnly(*this);
}

// Locks and arrows show the order of every group, but OnMultiSaleClick() only refuses locked sales if the group is
// stacked.
void MultiSalePopup::ShowLocks() {
  for (const Ref<PurchaseSaleButton>& tile : currentSaleButtons) {
    if (!tile) continue;
    const auto [unlocked, previousSale] = DidPurchaseRequisite(tile.Get());
    ShowPart(tile->lockedContainer, !unlocked);
    ShowPart(tile->arrowContainer, previousSale != nullptr);
  }
}

void MultiSalePopup::OnUpdate() {
  QvWindow::OnUpdate();
  ShowLocks();
}

bool MultiSalePopup::SetSaleBanner(const std::string& groupName, bool useNameAsBanner) {
  ShowPart(multiSaleTitleText, useNameAsBanner);
  ShowPart(extraFeatureGraphic, !useNameAsBanner);
  if (useNameAsBanner) return true;
  const auto banner = Banner(groupName);
  if (banner && extraFeatureGraphic) extraFeatureGraphic->picture = banner;
  if (!banner) {
    LogError("Multi Sale Banner names dont match template MultiSaleBanner_X");
    Log("[MultiSalePopup] There is no picture {} among the banners.", groupName);
  }
  return banner != nullptr;
}

void MultiSalePopup::ClearContent() {
  currentSaleButtons.clear();
  if (saleButtonContainer)
    for (SceneObject* tile : std::vector(saleButtonContainer->Children())) Destroy(tile);
}

std::pair<bool, Sale> MultiSalePopup::DidPurchaseRequisite(const PurchaseSaleButton* tile) const {
  const auto found = std::ranges::find_if(currentSaleButtons, [&](const auto& other) { return other == tile; });
  if (found == currentSaleButtons.begin() || found == currentSaleButtons.end()) return {true, nullptr};
  const Sale previousSale = (*std::prev(found))->GetCurrentSale();
  return {IsBought(previousSale), previousSale};
}

void MultiSalePopup::OnMultiSaleClick(PurchaseSaleButton* tile) {
  const Sale& sale = tile->GetCurrentSale();
  if (!sale->HasRemainingPurchases())
    return ToastInMenu(
        SayTagged("txtMaximumPurchases", "You've reached the maximum amount of purchases for this item!"));
  const auto [unlocked, previousSale] = DidPurchaseRequisite(tile);
  if (isStacked && !unlocked)
    return ToastInMenu(SayTagged("txtPurchasePreviousSale",
                                 "You must purchase\n<color=#FCC000>{0}</color> to purchase "
                                 "<color=#FCC000>{1}</color>!",
                                 previousSale->item.ProductName(), sale->item.ProductName()));
  tile->ShopItemClickEvent();
}

// Puts the first sale that hasn't been bought yet into the shop.
void MultiSalePopup::FinishClose() {
  const auto next = std::ranges::find_if(groupSales, [](const Sale& sale) { return !IsBought(sale); });
  if (next != groupSales.end()) {
    if (UserData::FinishedLoading()) UserData::Instance->AddOfferedIapItem((*next)->item, /*checkForExisting*/ true);
    if (DailySale::Instance) DailySale::Instance->AddSale(*next);
  }
  groupSales.clear();
  QvWindow::FinishClose();
}
