#pragma once
#include "game/driving/player/UIState.h"
#include "game/shared/ui/QvDialogMono.h"

// A shop over another screen, to which it leads back.
class ShopPopup : public QvDialogMono {
 public:
  UIState previousState = UIState::GARAGE;
  virtual void OpenShop(UIState oldState);
  virtual void CloseShop();
  MEMBERS(ShopPopup, QvDialogMono, CloseShop)
};
