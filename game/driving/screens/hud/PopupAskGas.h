#pragma once
#include "engine/interface/Text.h"
#include "game/shared/ui/QvDialogMono.h"

// Gas for diamonds or for watching an advertisement. A player who runs out for the first time gets a full tank as a
// gift.
class PopupAskGas : public QvDialogMono {
 public:
  Ref<Text> title, refillCostText, refillGasText, rewardedGasText;
  Ref<SceneObject> showAdButton, passOffer;
  // Both are set when it opens.
  int refillCost = 50;        // diamonds for a full tank
  int rewardedGasAmount = 1;  // for an advertisement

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
  void OfferGift();
  void GiveFirstTank();
  static void OnRewarded(int amount);
  void OnAdFailed();
};

// For a gas gauge of its own. That of the top bar opens the popup itself.
class GasButton : public Component {
 public:
  void OnGasButtonClicked();
  MEMBERS(GasButton, Component, OnGasButtonClicked)
};
