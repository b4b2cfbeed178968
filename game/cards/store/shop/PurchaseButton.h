#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

struct DailyPlayerDynamic;
struct IAPItem;

// Sells a product of the store. As a daily deal, it gives away gems instead: first for free, then for watching ads.
class PurchaseButton : public Component {
 public:
  int productIndex = 0;  // `standardUiPosition` of the product, if `productId` is empty
  std::string productId;
  std::string originalProductId;  // the same product at full price
  int itemIndex = -1;             // index in the catalogue
  Ref<Image> resourceImage;
  std::vector<std::shared_ptr<Texture>> resourceImages;
  Ref<SceneObject> watchAdObj;
  Ref<Text> watchAdText, priceTMPText, originalTMPText, descriptionText, payoutText, extraPayoutText;
  Ref<Button> uiButton;  // if null, the Button of this object
  Ref<SceneObject> extraPayoutSection, freeContainer, checkMark;
  int payout = 0;
  bool free = false;      // a daily deal that gives away gems
  int freeGemAmount = 4;  // paid by the free deal for each claim
  int freeClaims = 0;     // how often the free deal has been claimed

  virtual void SetInfo();
  void UpdateText();
  bool HasAllInfo(int productIndex) const;  // whether the store has reported a price
  // With `false`, the button can't be pressed until the next OnUpdate(), which enables it again if the product has a
  // price.
  void SetInteractable(bool interactable);
  void EnableAds(bool on);
  void OverrideButtonType(const DailyPlayerDynamic& deal, int newPayout);  // makes it a daily deal
  virtual void ShopItemClickEvent();

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(PurchaseButton, Component, productIndex, productId, originalProductId, resourceImage, resourceImages,
          watchAdObj, watchAdText, priceTMPText, originalTMPText, descriptionText, payoutText, extraPayoutText,
          uiButton, extraPayoutSection, freeContainer, checkMark, freeGemAmount, ShopItemClickEvent)

 protected:
  bool infoSet = false;

 private:
  void ShowDoubling(const IAPItem& item);
};
