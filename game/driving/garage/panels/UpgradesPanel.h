#pragma once
#include "game/driving/garage/panels/UpgradeButton.h"

// Shows the parts of the selected car that can be upgraded. A starter car only has its engine.
class UpgradesPanel : public Component {
 public:
  std::vector<Ref<UpgradeButton>> upgradeButtons;
  Ref<CarShopModel> selectedCar;

  void OnEnable() override;
  MEMBERS(UpgradesPanel, Component)
};
