#pragma once
#include "game/Game.h"

// Sells one product of the store.
class CarPurchaseButton : public Component {
 public:
  int productIndex = 0;  // its place in the catalogue, where no id is given
  std::string productId, originalProductId;
  bool isPopUp = false;

  virtual void SetInfo();
  void UpdateText();
  bool HasAllInfo(int productIndex) const;
  void SetInteractable(bool interactable);
  void ShopItemClickEvent();
  MEMBERS(CarPurchaseButton, Component, productIndex, productId, originalProductId, isPopUp, ShopItemClickEvent)
};
