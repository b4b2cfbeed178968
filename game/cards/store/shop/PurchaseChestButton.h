#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/store/deals/DailyDeals.h"

// A tile that sells a chest of the player's arena for gems.
class PurchaseChestButton : public Component {
 public:
  Ref<Image> chestSprite;
  Ref<Text> priceText, arenaText, chestText;
  Ref<Text> cardsText;  // how many of each rarity are in it
  Ref<SceneObject> chestShine, freeContainer;
  Ref<Button> uiButton;   // if null, the Button of this object
  std::string chestType;  // "gold", "platinum", "king", "lightning", "daily", "legendary_deal", "new_legendary_deal"
  int chestId = 0;        // a ChestType
  int price = 0;

  void SetInfo();
  void UpdateInfo() { SetInfo(); }
  void OverrideChestType(const std::string& overrideChestType, const DailyPlayerDynamic& deal);
  void OpenPurchaseChestWindow();

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(PurchaseChestButton, Component, chestSprite, priceText, arenaText, chestText, cardsText, chestShine,
          freeContainer, uiButton, chestType, OpenPurchaseChestWindow)

 private:
  void SetPriceText(int priceBeforeGuide);
  std::optional<DailyPlayerDynamic> currentDailyPlayerDynamic;
  bool skipPriceSet = false;  // the deal has its own price
};
