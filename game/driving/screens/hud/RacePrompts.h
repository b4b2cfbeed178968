#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/ui/QvDialogMono.h"

class VKX_CarControllerV3;

// Sells something for the current race, for diamonds or for watching an advertisement. Time stands still until this
// window and the message after it are closed, however that happens.
class RacePrompt : public QvDialogMono {
 public:
  Ref<SceneObject> DiamondButton, RewardedAdButton;
  Ref<Text> costAmount;
  int cost = 20;  // diamonds

  void Purchase();
  void RequestAdReward();
  void OnCloseButton() { object->SetActive(false); }
  void OnAndroidBackButtonPressed() override { OnCloseButton(); }

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(RacePrompt, QvDialogMono, DiamondButton, RewardedAdButton, costAmount, cost, Purchase, RequestAdReward,
          OnCloseButton)

 protected:
  struct Product {
    std::string name;   // in the reports
    int currencies;     // how many of them the reports list
    std::string ready;  // the message once the player has it
    Action<> use;       // at once
    Action<> afterReading;
  };
  virtual Product Sold() = 0;

 private:
  void OnRewarded();
  void Tell(const std::string& message, Action<> then = {});
  TimeHold hold;
};

// Nitro for a car that has none.
class PopupAskNos : public RacePrompt {
 public:
  // Burns a charge of nitro, and buys one first when the player has none. False: he can't pay, and has been told.
  static bool LightNitro(VKX_CarControllerV3& car);
  static void OfferNitro();  // for this race, if that allows it, while the car stands
  void PurchaseNos() { Purchase(); }
  void OnEnable() override;
  MEMBERS(PopupAskNos, RacePrompt, PurchaseNos)

 protected:
  Product Sold() override;
};

// Puts the car back a little, with some more seconds on the clock.
class PopupAskRewind : public RacePrompt {
 public:
  MEMBERS(PopupAskRewind, RacePrompt)

 protected:
  Product Sold() override;
};
