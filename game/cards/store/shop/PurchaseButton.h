#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

struct DailyPlayerDynamic;
struct IAPItem;

// Sells one product of the store; or, among the daily deals, gives gems for nothing, and later for advertisements.
class PurchaseButton : public Component {
 public:
  int productIndex = 0;  // its place in the catalogue, where no id is given
  std::string productId, originalProductId;
  int itemIndex = -1;  // row of the catalogue
  Ref<Image> resourceImage;
  std::vector<std::shared_ptr<Texture>> resourceImages;
  Ref<SceneObject> watchAdObj;
  Ref<Text> watchAdText, priceTMPText, originalTMPText, descriptionText, payoutText, extraPayoutText;
  Ref<Button> uiButton;  // none: the Button of this object
  Ref<SceneObject> extraPayoutSection, freeContainer, checkMark;
  int payout = 0;
  bool free = false;
  int freeGemAmount = 4, freeClaims = 0;  // of the free deal, whose data set both

  virtual void SetInfo();
  void UpdateText();
  bool HasAllInfo(int productIndex) const;
  // Where a product has a price, false only lasts until the next OnUpdate().
  void SetInteractable(bool interactable);
  void EnableAds(bool on);
  void OverrideButtonType(const DailyPlayerDynamic& deal, int newPayout);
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
