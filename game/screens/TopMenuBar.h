#pragma once
#include "game/core/EventManager.h"

// The bar over garage and map: gas, coins, diamonds, the car, and the way back.
class TopMenuBar : public Component, public Tandrel::IEventNotifiable {
 public:
  bool isOfferInGarage = false;  // a car is sold at half its price as long as he stays

  void OnBackButtonClick();
  void OnPurchaseButtonClick();
  void OnEnergyBarClick();
  void BackFromGarage();
  void UpdateShopButtonActiveStatus();
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(TopMenuBar, Component, OnBackButtonClick, OnPurchaseButtonClick, OnEnergyBarClick)
};
