#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class CoopPopup;

// TOGETHER, with the plays that are left today: they come back once a day, for gems, or for an advertisement.
class CoopModeButton : public Component {
 public:
  Ref<Text> coopModeCount;
  int gemCost = 30;
  int coopCountResetHour = 0;  // of no effect
  Ref<CoopPopup> coopExhaustedPopup;
  std::string coopResetString;  // how long until plays come back, as players read it

  void SpendGem();
  void AdReward();
  void IncreaseCoopCount(int increaseBy);
  void OnPremiumCoopModePurchse();  // the season's pass is there now
  void BuyPremiumCoopModePurchse();
  MEMBERS(CoopModeButton, Component, coopModeCount, gemCost, coopCountResetHour, coopExhaustedPopup, SpendGem, AdReward,
          BuyPremiumCoopModePurchse)
};
