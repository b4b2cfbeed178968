#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/store/sales/CurrentSale.h"

// Advertises one of the open sales, with the time that is left. Not used so far.
class ShopToasterButton : public Component {
 public:
  Ref<Image> toasterGraphic;
  Ref<Text> countdownText;

  // Shows this sale. Without one, keeps the current sale, or shows the newest. Returns false if there is none.
  bool SetSaleInfo(const Sale& overrideSale = nullptr);
  bool SetExtraFeatureGraphic(const Sale& sale);
  void ShowSalePopup();
  void OnUpdate() override;
  MEMBERS(ShopToasterButton, Component, toasterGraphic, countdownText, ShowSalePopup)

 private:
  Sale currentSale;
};
