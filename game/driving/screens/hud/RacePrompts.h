#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/TimeHold.h"
#include "game/shared/ui/QvDialogMono.h"

class VKX_CarControllerV3;

// Offers the player something for the current race, for diamonds or for watching an ad. The game is paused until this
// popup and the message after it have been closed, in whatever way.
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
    std::string name;       // in reports
    int currencyCount;      // in reports
    std::string ready;      // the message once the player has it
    Action<> use;           // called immediately
    Action<> afterReading;  // called once the player has closed the message
  };
  virtual Product SoldProduct() = 0;
  int paid = 0;  // diamonds; 0 after an ad

 private:
  void OnRewarded();
  void ShowMessage(const std::string& message, Action<> then = {});
  TimeHold hold;
};

// Sells nitro for a car that has none.
class PopupAskNos : public RacePrompt {
 public:
  // Burns a charge of nitro, and buys one first if the player has none. Returns whether that worked. A player who can't
  // afford it is told so.
  static bool LightNitro(VKX_CarControllerV3& car);
  static void OfferNitro();  // opens this popup if the mission allows nitro and the car is almost standing
  void PurchaseNos() { Purchase(); }
  void OnEnable() override;
  MEMBERS(PopupAskNos, RacePrompt, PurchaseNos)

 protected:
  Product SoldProduct() override;
};

// Sells a rewind, which puts the car back by a few seconds and adds some time to the clock.
class PopupAskRewind : public RacePrompt {
 public:
  MEMBERS(PopupAskRewind, RacePrompt)

 protected:
  Product SoldProduct() override;
};
