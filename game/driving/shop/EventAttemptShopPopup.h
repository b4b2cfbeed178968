#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/shop/ShopPopup.h"
#include "game/shared/shop/Purchaser.h"

// Sells more attempts at today's event, and shows what the player can win there.
class EventAttemptShopPopup : public ShopPopup {
 public:
  void OnEnable() override;
  void OnAndroidBackButtonPressed() override { CloseShop(); }
  MEMBERS(EventAttemptShopPopup, ShopPopup)

 private:
  static SharedMission FindMission();  // logs an error and returns null if no mission is selected or played
  void ShowRewards(const MissionData& mission);
  void OnPurchaseSuccessful() { CloseShop(); }
};
