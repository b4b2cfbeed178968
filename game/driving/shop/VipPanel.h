#pragma once
#include "engine/interface/Button.h"
#include "game/driving/shop/CarPurchaseButton.h"
#include "services/Settings.h"

// Sells membership of the VIP club, or shows that the player is a member.
class VipPanel : public Component {
 public:
  Ref<Text> SubscriptionText, vipButtonText, vipButtonDesc;
  std::string subscriptionDesc;
  Ref<Button> vipButton;
  std::string originalProductId = services::Settings::Text("store.prefix") + "subscription.02.vip";

  void SetupVipButton();
  void OnVipPassPress();

  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(VipPanel, Component, SubscriptionText, vipButtonText, vipButtonDesc, subscriptionDesc, vipButton,
          originalProductId, OnVipPassPress)

 private:
  void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                         const services::Product& product);
};

// Sells the removal of ads.
class NoAdsPanel : public Component {
 public:
  Ref<CarPurchaseButton> carPurchaseButton;
  Ref<Text> descriptionText;
  void OnUpdate() override;
  MEMBERS(NoAdsPanel, Component, carPurchaseButton, descriptionText)
};
