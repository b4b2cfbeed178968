#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

class CarPreviewItem;
class CarShopModel;

// The header of the upgrade view: shows the car with its stars, and a button that offers the subscription, which makes
// stars cheaper.
class UpgradeCarInfo : public Component {
 public:
  // All are optional
  Ref<Text> energyProgressText;  // the stars, despite the name
  Ref<CarPreviewItem> carPreview;
  Ref<Button> racePassButton;     // offers the subscription, not the season pass
  Ref<CarShopModel> selectedCar;  // the car selected in the shop when this was enabled

  void OnRacePassClick();
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(UpgradeCarInfo, Component, energyProgressText, carPreview, racePassButton, OnRacePassClick)

 private:
  void ShowPassButton();
};
