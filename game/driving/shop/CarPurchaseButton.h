#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/shop/Purchaser.h"

// Sells a product of the store at the price that the store reports.
class CarPurchaseButton : public Component {
 public:
  // Set by content; texts may be missing
  int productIndex = 0;           // standardUiPosition of the product in the catalogue, used if there is no id
  std::string productId;          // the product that is sold
  std::string originalProductId;  // the product whose price is shown as the one before the sale
  Ref<Text> priceTMPText, originalTMPText;  // current price, and price before the sale
  Ref<Text> payoutText;                     // diamonds in a package
  Ref<Text> currencyAmountText;             // coins, or the amount of whatever else is sold
  Ref<Button> uiButton;                     // by default, the one on this object
  bool isPopUp = false;                     // part of a ResourcePopUp, which closes after the purchase
  std::string bonusPriceText;               // appended to each price
  Ref<Image> resourceImage;                 // what is sold
  std::shared_ptr<Texture> resourceImageSprite;
  std::vector<Ref<Text>> extraCustomTextComponents;
  std::vector<std::string> extraCustomTexts;    // for them, in order
  std::vector<Ref<SceneObject>> rewardsImages;  // what the player may get with this purchase
  std::vector<bool> rewardsImagesActive;        // which of them are shown; only set by code

  Ref<Text> descriptionText;
  Ref<SceneObject> freeContainer;  // shown if it gives free gems
  Ref<SceneObject> checkMark;      // shown once they have been claimed
  bool free = false;               // whether it gives free gems instead of selling a product
  bool forSale = true;             // false if the player already has what it gives
  int freeGemAmount = 4;

  virtual void SetInfo();                                  // shows amounts and prices
  void UpdateText();                                       // only shows the prices
  bool HasAllInfo(int index) const;                        // whether the store has reported a price
  void SetInteractable(bool interactable);                 // for buttons that sell a product, set `forSale` instead
  void ShowRewards();                                      // call it after changing the lists above
  void OverrideButtonType(bool purchased, int newPayout);  // makes it give gems of the card game; never called so far
  void ShopItemClickEvent();

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override { infoSet = false; }  // the language may have changed
  void OnUpdate() override;
  MEMBERS(CarPurchaseButton, Component, productIndex, productId, originalProductId, priceTMPText, originalTMPText,
          payoutText, currencyAmountText, uiButton, isPopUp, bonusPriceText, resourceImage, resourceImageSprite,
          extraCustomTextComponents, extraCustomTexts, rewardsImages, descriptionText, freeContainer, checkMark,
          freeGemAmount, ShopItemClickEvent)

 private:
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                       const services::Product& product);
  bool infoSet = false;
};
