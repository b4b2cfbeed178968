#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/shop/Purchaser.h"

// Sells one product of the store, at the price that the store reports; or gives the player of the card game some free
// gems, once a day.
class CarPurchaseButton : public Component {
 public:
  // What content sets; texts may be missing
  int productIndex = 0;  // its place in the catalogue, where no id is given
  std::string productId, originalProductId;
  Ref<Text> priceTMPText, originalTMPText;   // now, and before the sale
  Ref<Text> payoutText, currencyAmountText;  // diamonds and coins that a package gives
  Ref<Button> uiButton;                      // none: the one beside it
  bool isPopUp = false;                      // in a ResourcePopUp, which closes once this is bought
  std::string bonusPriceText;                // after each price
  Ref<Image> resourceImage;                  // what is sold
  std::shared_ptr<Texture> resourceImageSprite;
  std::vector<Ref<Text>> extraCustomTextComponents;
  std::vector<std::string> extraCustomTexts;    // for them, in order
  std::vector<Ref<SceneObject>> rewardsImages;  // what the purchase may lead to
  std::vector<bool> rewardsImagesActive;        // and which of them are shown; set by code alone

  Ref<Text> descriptionText;
  Ref<SceneObject> freeContainer, checkMark;  // of the free deal, and once it was taken
  bool free = false;
  bool forSale = true;  // false: the player has what it gives
  int freeGemAmount = 4;

  virtual void SetInfo();
  void UpdateText();
  bool HasAllInfo(int productIndex) const;
  void SetInteractable(bool interactable);                 // what sells a product is only kept off by `forSale`
  void ShowRewards();                                      // after the lists above have changed
  void OverrideButtonType(bool purchased, int newPayout);  // makes it the free deal; no page does so far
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
