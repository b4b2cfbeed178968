#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/shop/Purchaser.h"

// Sells one product of the store, with the price that the store tells.
class CarPurchaseButton : public Component {
 public:
  // What content sets; texts may be missing
  int productIndex = 0;  // its place in the catalogue, where no id is given
  std::string productId, originalProductId;
  Ref<Text> priceTMPText, originalTMPText;   // now, and before the sale
  Ref<Text> payoutText, currencyAmountText;  // diamonds and coins that a package gives
  Ref<Button> uiButton;                      // none: the one beside it
  bool isPopUp = false;                      // in a ResourcePopUp, which goes once this is bought

  virtual void SetInfo();
  void UpdateText();
  bool HasAllInfo(int productIndex) const;
  void SetInteractable(bool interactable);
  void ShopItemClickEvent();

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(CarPurchaseButton, Component, productIndex, productId, originalProductId, priceTMPText, originalTMPText,
          payoutText, currencyAmountText, uiButton, isPopUp, ShopItemClickEvent)

 private:
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                       const services::Product& product);
  bool infoSet = false;
};
