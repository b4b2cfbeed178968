#pragma once
#include "game/driving/shop/offers/StarterPackScreenManager.h"
#include "game/shared/startup/bundles/DataAssets.h"

// Shows what a starter pack contains, its price, and how long it is on offer.
class StarterPackUI : public Component {
 public:
  Ref<Text> starterPackCoinText, starterPackDiamondText, starterPackKeysText, starterPackSalePercentageText,
      starterPackTimerText;
  Ref<SceneObject> keysObject;  // hidden if there are none
  Ref<CarPurchaseButton> starterPackPurchaseButton;

  void SetStarterPackData(const IAPItem* itemToShow, const std::string& productId, TimeSpan timeRemaining,
                          bool isDebugMode);
  void Show() { object->SetActive(true); }
  void Hide() { object->SetActive(false); }
  MEMBERS(StarterPackUI, Component, starterPackCoinText, starterPackDiamondText, starterPackKeysText,
          starterPackSalePercentageText, starterPackTimerText, keysObject, starterPackPurchaseButton, Show, Hide)
};

// Fills the StarterPackUI in the popup that reminds the player of a starter pack.
class StarterPackOffer : public Component {
 public:
  std::string productId;  // without the store's prefix
  Ref<StarterPackUI> view;
  void OnEnable() override;
  MEMBERS(StarterPackOffer, Component, productId, view)
};

// Sells the discounted package that fits the player's progress.
class SalePanel : public Component {
 public:
  Ref<Text> saleTitle, coinCurrencyText, diamondCurrencyText, salePercentageText;
  Ref<CarPurchaseButton> carPurchaseButton;
  Ref<SceneObject> nothingOnOffer;  // shown instead of the package

  void SetSaleSKU();
  MEMBERS(SalePanel, Component, saleTitle, coinCurrencyText, diamondCurrencyText, salePercentageText, carPurchaseButton,
          nothingOnOffer)

 protected:
  virtual std::string PercentText(int percent) const { return std::to_string(percent); }
  virtual void ShowSale(bool /*isOnSale*/) {}
};

// The offers in the old shop: the popup of a starter pack, or the discounted package.
class OfferPanel : public SalePanel {
 public:
  Ref<StarterPackScreen> starterPack1Screen, starterPack2Screen;
  Ref<StarterPackScreenManager> starterPackScreenManager;
  Ref<SceneObject> repeatingOfferPanel;

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(OfferPanel, SalePanel, starterPack1Screen, starterPack2Screen, starterPackScreenManager, repeatingOfferPanel)
};

// The offers on the page of the new shop. After a starter pack was bought in the garage, the garage shows its car.
class OfferPanelNewShop : public SalePanel {
 public:
  Ref<StarterPackScreenManager> starterPackScreenManager;
  Ref<Image> offerImage;
  std::vector<Sprite> starterPackSprites;  // in the order of the pack ids, "starterpack.01" first
  Sprite fallbackOfferSprite;
  Ref<StarterPackUI> starterPack1UI, starterPack2UI;
  Ref<SceneObject> regularSaleUI, discountsGO;
  Ref<Text> timerText, plusTxt;
  bool showDebugButton = true;  // nothing reads it so far
  int currentTestMode = 0;      // 0 = the current offer; 1 and 2 = that starter pack

  std::string GetCurrentModeString() const;
  void SetStarterPackSKU(const std::string& starterPackProductId, int spriteIndex);
  void RefreshOffer();

  void OnEnable() override;
  void OnDisable() override;
  void OnUpdate() override;
  MEMBERS(OfferPanelNewShop, SalePanel, starterPackScreenManager, offerImage, starterPackSprites, fallbackOfferSprite,
          starterPack1UI, starterPack2UI, regularSaleUI, discountsGO, timerText, plusTxt, showDebugButton,
          currentTestMode, RefreshOffer)

 protected:
  std::string PercentText(int percent) const override { return fmt::format("-{}%", percent); }
  void ShowSale(bool isOnSale) override;

 private:
  void ShowCurrentOffer();  // a starter pack, or else the discounted package
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                       const services::Product& product);
  static Routine ShowBoughtCar();

  std::pair<int, std::string> shownPack;  // the starter pack on offer, and its remaining time
};

// Refers to the offers, for a tab that leads to them. No content uses it so far.
class OffersTab : public Component {
 public:
  Ref<StarterPackScreenManager> starterPackScreenManager;
  MEMBERS(OffersTab, Component, starterPackScreenManager)
};
