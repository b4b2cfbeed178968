#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

class CarPreviewItem;
class CarShopModel;

// The head of the upgrade view: the car with its stars, and a button that offers them all.
class UpgradeCarInfo : public Component {
 public:
  // Anything may be missing
  Ref<Text> energyProgressText;  // stars, in spite of its name
  Ref<CarPreviewItem> carPreview;
  Ref<Button> racePassButton;
  Ref<CarShopModel> selectedCar;  // the shop's, when this was switched on

  void OnRacePassClick();
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(UpgradeCarInfo, Component, energyProgressText, carPreview, racePassButton, OnRacePassClick)

 private:
  void ShowPassButton();
};
