#pragma once
#include "game/driving/garage/panels/UpgradeButton.h"

// The parts of the chosen car that can be made better. A starter car has only its engine.
class UpgradesPanel : public Component {
 public:
  std::vector<Ref<UpgradeButton>> upgradeButtons;
  Ref<CarShopModel> selectedCar;

  void OnEnable() override;
  MEMBERS(UpgradesPanel, Component)
};
