#include "game/shop/CarPurchaseButton.h"

REGISTER(CarPurchaseButton)
void CarPurchaseButton::SetInfo() { NotBuilt("CarPurchaseButton::SetInfo"); }
void CarPurchaseButton::UpdateText() { NotBuilt("CarPurchaseButton::UpdateText"); }
bool CarPurchaseButton::HasAllInfo(int) const {
  NotBuilt("CarPurchaseButton::HasAllInfo");
  return {};
}
void CarPurchaseButton::SetInteractable(bool) { NotBuilt("CarPurchaseButton::SetInteractable"); }
void CarPurchaseButton::ShopItemClickEvent() { NotBuilt("CarPurchaseButton::ShopItemClickEvent"); }
