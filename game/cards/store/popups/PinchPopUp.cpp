#include "game/cards/store/popups/PinchPopUp.h"

REGISTER(PinchPopUp)

void PinchPopUp::SetActivePinchPopUp(bool isActive, Action<> onCloseClick, Action<> onShopClick) {
  if (isActive) {
    OnDisable();  // removes the previous listeners
    closeListener = std::move(onCloseClick);
    shopListener = std::move(onShopClick);
    if (closeButton) closeButton->onClick.Add(closeListener);
    if (shopButton) shopButton->onClick.Add(shopListener);
  }
  object->SetActive(isActive);
}

void PinchPopUp::OnDisable() {
  if (closeButton) closeButton->onClick.Remove(closeListener);
  if (shopButton) shopButton->onClick.Remove(shopListener);
}
