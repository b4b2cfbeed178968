#pragma once
#include "engine/interface/Text.h"
#include "game/ui/QvDialogMono.h"

// Gas for diamonds or for watching an advertisement.
class PopupAskGas : public QvDialogMono {
 public:
  void RequestAdReward();
  void PurchaseFullGas();
  void OpenRacePass();
  void OnCloseButton();
  void ToggleAdsButton(bool show);
  MEMBERS(PopupAskGas, QvDialogMono, RequestAdReward, PurchaseFullGas, OpenRacePass, OnCloseButton)
};
