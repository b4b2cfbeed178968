#include "game/shop/ShopPopup.h"

#include "game/screens/CanvasManager.h"

REGISTER(ShopPopup)

void ShopPopup::OpenShop(UIState oldState) {
  if (oldState != UIState::CURRENCY_SHOP) previousState = oldState;
  object->SetActive(true);
}

void ShopPopup::CloseShop() {
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->currentUIState = previousState;
  object->SetActive(false);
}
