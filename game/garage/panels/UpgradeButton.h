#pragma once
#include "game/Game.h"

// One part of the chosen car, or its nitro: stars, price, and the purchase itself.
class UpgradeButton : public Component {
 public:
  std::string UpgradePartName;  // "Nos" for nitro
  void SetState(bool selected);
  void UpgradePart();  // checks and charges the price
  MEMBERS(UpgradeButton, Component, UpgradePartName)
};
