#pragma once
#include "engine/interface/Text.h"
#include "game/shared/ui/QvDialogMono.h"

// Sells gas for diamonds or for watching an ad. The first time that gas runs low, a full tank is free.
class PopupAskGas : public QvDialogMono {
 public:
  Ref<Text> title, refillCostText, refillGasText, rewardedGasText;
  Ref<SceneObject> showAdButton, passOffer;
  // The next two are set when the popup opens.
  int refillCost = 50;        // diamonds for a full tank
  int rewardedGasAmount = 1;  // gas for watching an ad

  void RequestAdReward();
  void PurchaseFullGas();
  void OpenRacePass();
  void OnCloseButton() { object->SetActive(false); }
  void ToggleAdsButton(bool show);

  void OnEnable() override;
  MEMBERS(PopupAskGas, QvDialogMono, title, refillCostText, refillGasText, rewardedGasText, showAdButton, passOffer,
          RequestAdReward, PurchaseFullGas, OpenRacePass, OnCloseButton)

 private:
  void ShowPrice();
  void ShowGas();
  void OnItemPurchased();
  void OfferFreeTank();
  void GiveFreeTank();
  static void OnRewarded(int amount);
  void OnAdFailed();
};

// Opens the popup from a separate gas gauge. The one in the top bar doesn't need this component.
class GasButton : public Component {
 public:
  void OnGasButtonClicked();
  MEMBERS(GasButton, Component, OnGasButtonClicked)
};
