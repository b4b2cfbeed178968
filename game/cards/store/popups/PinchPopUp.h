#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// A panel for other screens, which says that the player has run out of coins or gems, and leads to the shop. Once it
// has been hidden, even together with its screen, its buttons do nothing until the next call of SetActivePinchPopUp().
class PinchPopUp : public Component {
 public:
  Ref<Button> closeButton, shopButton;

  void SetActivePinchPopUp(bool isActive, Action<> onCloseClick, Action<> onShopClick);
  void OnDisable() override;
  MEMBERS(PinchPopUp, Component, closeButton, shopButton)

 private:
  Action<> closeListener, shopListener;  // currently set on the buttons
};
