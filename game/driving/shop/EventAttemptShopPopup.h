#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/shop/ShopPopup.h"
#include "game/shared/shop/Purchaser.h"

// Sells further attempts at the day's event, and shows what can be won there.
class EventAttemptShopPopup : public ShopPopup {
 public:
  void OnEnable() override;
  void OnAndroidBackButtonPressed() override { CloseShop(); }
  MEMBERS(EventAttemptShopPopup, ShopPopup)

 private:
  static SharedMission FindMission();  // none, and logged, where no mission is shown or played
  void ShowRewards(const MissionData& mission);
  void OnPurchaseSuccessful() { CloseShop(); }
};
