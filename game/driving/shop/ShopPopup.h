#pragma once
#include "game/shared/ui/QvDialogMono.h"
#include "game/shared/ui/UIState.h"

// A shop over another screen, to which it leads back.
class ShopPopup : public QvDialogMono {
 public:
  UIState previousState = UIState::GARAGE;
  virtual void OpenShop(UIState oldState);
  virtual void CloseShop();
  MEMBERS(ShopPopup, QvDialogMono, CloseShop)
};
