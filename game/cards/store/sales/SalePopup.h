#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/cards/store/sales/CurrentSale.h"
#include "game/cards/windows/QvWindow.h"

class PurchaseSaleButton;

// Offers one sale.
class SalePopup : public QvWindow {
 public:
  Ref<Image> extraFeatureGraphic;  // the banner
  Ref<PurchaseSaleButton> saleButton;
  std::vector<Ref<Button>> purchaseButtons;
  Ref<Button> cancelButton;

  void Show(const Sale& sale, Action<> purchaseCallback, Action<> cancelCallback, const std::string& eventTypeField);
  bool SetExtraFeatureGraphic(const Sale& sale);
  void SetPurchaseCallback(Action<> callback);
  void SetCancelCallback(Action<> callback);
  void Purchase();
  void Cancel();
  void OnCreate() override;
  MEMBERS(SalePopup, QvWindow, extraFeatureGraphic, saleButton, purchaseButtons, cancelButton, Purchase, Cancel)

 private:
  Action<> purchaseCallback, cancelCallback;  // each is called at most once
};

// Offers the sales of a group side by side. If they are stacked, each can only be bought after the one before it.
class MultiSalePopup : public QvWindow {
 public:
  Ref<Image> extraFeatureGraphic;
  Ref<Text> multiSaleTitleText;
  Ref<SceneObject> stackedDescription, saleButtonContainer;
  Ref<PurchaseSaleButton> salePrefab;
  std::vector<Ref<PurchaseSaleButton>> currentSaleButtons;
  bool isStacked = false;
  std::vector<Sale> groupSales;

  void Show(const std::vector<Sale>& sales, bool stacked, const std::string& eventTypeField);
  bool SetSaleBanner(const std::string& groupName, bool useNameAsBanner);
  void ClearContent();
  // Returns whether the sale is unlocked, and the one that has to be bought before it: null for the first.
  std::pair<bool /*unlocked*/, Sale /*previous sale*/> DidPurchaseRequisite(const PurchaseSaleButton* tile) const;
  void OnMultiSaleClick(PurchaseSaleButton* tile);
  void FinishClose() override;
  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(MultiSalePopup, QvWindow, extraFeatureGraphic, multiSaleTitleText, stackedDescription, saleButtonContainer,
          salePrefab)

 private:
  void ShowLocks();
};
