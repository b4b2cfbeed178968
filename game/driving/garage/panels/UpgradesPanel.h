#pragma once
#include "game/driving/garage/panels/UpgradeButton.h"

// The parts of the chosen car that can be made better. A starter car has only its engine.
class UpgradesPanel : public Component {
 public:
  static inline bool seen = false;  // since the game was started; the first steps, which lead here, do not count
  std::vector<Ref<UpgradeButton>> upgradeButtons;
  Ref<CarShopModel> selectedCar;

  void OnEnable() override;
  MEMBERS(UpgradesPanel, Component)
};
