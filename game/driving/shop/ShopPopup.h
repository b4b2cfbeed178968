#pragma once
#include "game/driving/player/UIState.h"
#include "game/shared/ui/QvDialogMono.h"

// A shop that opens over another screen, and returns to it when closed.
class ShopPopup : public QvDialogMono {
 public:
  UIState previousState = UIState::GARAGE;
  virtual void OpenShop(UIState oldState);
  virtual void CloseShop();
  MEMBERS(ShopPopup, QvDialogMono, CloseShop)
};
