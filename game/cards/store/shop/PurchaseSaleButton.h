#pragma once
#include <optional>

#include "game/cards/store/sales/CurrentSale.h"
#include "game/cards/store/shop/PurchaseButton.h"
#include "game/shared/core/text/LocalizedText.h"

class MiniChestWindow;
class SaleContentsContainer;
struct ChestInfo;
namespace services {
struct Product;
}

// Sells a product that is on sale, in the shop or in a popup.
class PurchaseSaleButton : public PurchaseButton {
 public:
  Ref<Text> nameText, priceText, originalPriceText, nextCycleText, purchasesRemainingText;
  Ref<LocalizedText> valueText, promotionStringText;
  Ref<SceneObject> valueContainer, countdownContainer, inspectChestButtonContainer, inspectMultiSaleButtonContainer,
      miniChestWindowContainer, purchasesRemainingContainer, promotionStringObject, lockedContainer, arrowContainer;
  Ref<Image> saleFeatureGraphic, chestGraphic;  // `chestGraphic` replaces the other one if the sale has a chest
  Ref<SaleContentsContainer> contentsContainer;
  Ref<MiniChestWindow> miniChestWindow;  // a template
  bool setGraphics = true;               // show the contents and the picture of the sale

  const Sale& GetCurrentSale() const { return sale; }
  Button* UIButton() const { return uiButton.Get(); }
  // Only popups update the pictures for another sale. The shop creates a new button for each one.
  void SetSale(const Sale& sale, bool isPopupSale, const std::string& eventTypeField);
  void SetInfo() override;
  void ShopItemClickEvent() override;
  void InspectChestContents();
  void InspectMultiSale();

  void OnStart() override { SetInfo(); }
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(PurchaseSaleButton, PurchaseButton, nameText, priceText, originalPriceText, nextCycleText,
          purchasesRemainingText, valueText, promotionStringText, valueContainer, countdownContainer,
          inspectChestButtonContainer, inspectMultiSaleButtonContainer, miniChestWindowContainer,
          purchasesRemainingContainer, promotionStringObject, lockedContainer, arrowContainer, saleFeatureGraphic,
          chestGraphic, contentsContainer, miniChestWindow, setGraphics, InspectChestContents, InspectMultiSale)

 private:
  void SetPurchasesRemainingInfo(int purchases, int max);
  void SetValueInfo();
  void SetPromotion();
  void SetGraphics();
  void OnItemPurchase(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                      const services::Product& product);
  void AddNextSaleInGroup();
  const ChestInfo* Chest() const;  // null if the sale has none

  Sale sale;
  bool graphicsSet = false;  // the contents and the picture are up to date
  bool isPopupSale = false;
  std::optional<bool> overrideClaimState;  // if set, whether the sale is shown as bought
};
