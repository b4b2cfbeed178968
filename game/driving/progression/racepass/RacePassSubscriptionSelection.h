#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Toggle.h"
#include "game/shared/shop/Purchaser.h"

// A plan that can be chosen, by the end of its product's id: "subscription.03.pro".
struct SubscriptionPlan {
  Ref<Toggle> toggle;
  Ref<Text> price;
  std::string product;
};
FIELDS(SubscriptionPlan, toggle, price, product)

// Lets the player choose among the subscriptions. The plan with a free trial opens up once he has upgraded his cars
// often enough.
class RacePassSubscriptionSelection : public Component {
 public:
  // What content sets
  Ref<ToggleGroup> toggleGroup;
  std::vector<SubscriptionPlan> plans;
  Ref<Toggle> defaultToggle;
  Ref<Button> subscribeButton;
  Ref<Text> subscribeButtonText, subscribeButtonBillingText, freeTrialProgress;
  Tint freeTrialUnlockedColor;
  int freeTrialUnlockThreshold = 25;  // levels of all cars together

  void UpdateSubscribeButton(bool toggleChanged);  // false: a plan was given up, and the chosen one tells next
  void OnRacePassButtonClick();

  void OnStart() override;
  void OnEnable() override;
  MEMBERS(RacePassSubscriptionSelection, Component, toggleGroup, plans, defaultToggle, subscribeButton,
          subscribeButtonText, subscribeButtonBillingText, freeTrialProgress, freeTrialUnlockedColor,
          freeTrialUnlockThreshold, OnRacePassButtonClick)

 private:
  void OfferOneWeeklyPlan();
  void ShowPrices();
  std::string ChosenProduct() const;
  void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                         const services::Product& product);
  bool freeTrialUnlocked = false;
};
