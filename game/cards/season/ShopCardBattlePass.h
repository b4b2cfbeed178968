#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Sells the season's pass on the shop's page.
class ShopCardBattlePass : public Component {
 public:
  std::string productId;  // of the store; empty: the product at `productIndex`
  int productIndex = 0;
  Ref<Text> priceText, seasonRemainingText;
  Ref<SceneObject> passInactiveContainer, passActiveContainer;  // before it is bought, and after

  void UpdateDisplay();
  void UpdatePriceText();
  void MigerateVexPassUserToBattlePass();  // a subscription of older versions becomes a pass
  void OnPurchaserInitialized();
  void UpdateSeasonRemainingTime();
  void PurchaseButtonClick();
  bool HasAllInfo() const;

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(ShopCardBattlePass, Component, productId, productIndex, priceText, seasonRemainingText, passInactiveContainer,
          passActiveContainer, PurchaseButtonClick)

 private:
  int itemIndex = -1;
};
