#include "game/cards/store/shop/ShopToasterButton.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/sales/SaleContents.h"

REGISTER(ShopToasterButton)

bool ShopToasterButton::SetSaleInfo(const Sale& overrideSale) {
  if (!DailySale::Instance) return false;
  if (!overrideSale && currentSale) return true;
  currentSale = overrideSale ? overrideSale : DailySale::Instance->GetMostRecentSale();
  if (currentSale) SetExtraFeatureGraphic(currentSale);
  object->SetActive(currentSale != nullptr);
  return currentSale != nullptr;
}

bool ShopToasterButton::SetExtraFeatureGraphic(const Sale& sale) {
  const auto icon = IconOfSale(sale->item);
  if (icon && toasterGraphic) toasterGraphic->picture = icon;
  return icon != nullptr;
}

void ShopToasterButton::OnUpdate() {
  const bool hasSale = SetSaleInfo();
  if (!hasSale) return;
  const std::string left = currentSale->GetRemainingTimeString();
  SetText(countdownText, left);
  if (left.empty()) object->SetActive(false);
}

void ShopToasterButton::ShowSalePopup() {
  auto* menus = StandardUIController::IfAvailable();
  if (menus && currentSale && ConnectionCheck()) menus->ShowExistingSalePopup(currentSale);
}
