#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Toggle.h"
#include "game/shared/shop/Purchaser.h"

// A subscription that can be selected. `product` is the end of its product id: "subscription.03.pro".
struct SubscriptionPlan {
  Ref<Toggle> toggle;
  Ref<Text> price;
  std::string product;
};
FIELDS(SubscriptionPlan, toggle, price, product)

// Lets the player choose a subscription. The one with a free trial is unlocked once the player's cars have enough
// levels.
class RacePassSubscriptionSelection : public Component {
 public:
  // Set by content
  Ref<ToggleGroup> toggleGroup;
  std::vector<SubscriptionPlan> plans;
  Ref<Toggle> defaultToggle;
  Ref<Button> subscribeButton;
  Ref<Text> subscribeButtonText, subscribeButtonBillingText, freeTrialProgress;
  Tint freeTrialUnlockedColor;
  int freeTrialUnlockThreshold = 25;  // total level of all cars

  // Called with `false` by the toggle that is switched off, and then with `true` by the selected one.
  void UpdateSubscribeButton(bool toggleChanged);
  void OnRacePassButtonClick();

  void OnStart() override;
  void OnEnable() override;
  MEMBERS(RacePassSubscriptionSelection, Component, toggleGroup, plans, defaultToggle, subscribeButton,
          subscribeButtonText, subscribeButtonBillingText, freeTrialProgress, freeTrialUnlockedColor,
          freeTrialUnlockThreshold, OnRacePassButtonClick)

 private:
  void OfferOneWeeklyPlan();
  void ShowPrices();
  std::string SelectedPlanId() const;
  void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                         const services::Product& product);
  bool freeTrialUnlocked = false;
};
