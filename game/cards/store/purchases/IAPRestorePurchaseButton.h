#pragma once
#include "game/Game.h"

class IAPRestorePurchaseButton : public Component {
 public:
  void RestorePurchase();
  MEMBERS(IAPRestorePurchaseButton, Component, RestorePurchase)

 private:
  void ShowResult(bool restored);
};
