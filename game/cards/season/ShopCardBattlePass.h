#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Sells the season pass in the shop.
class ShopCardBattlePass : public Component {
 public:
  std::string productId;  // in the store; if empty, the product at `productIndex` is sold
  int productIndex = 0;
  Ref<Text> priceText, seasonRemainingText;
  Ref<SceneObject> passInactiveContainer, passActiveContainer;  // before it is bought, and after

  void UpdateDisplay();
  void UpdatePriceText();
  void MigerateVexPassUserToBattlePass();  // turns an old subscription into a season pass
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
