#pragma once
#include "game/garage/skins/SkinDb.h"

// The chosen car: its name, stars, numbers and price, and the buttons that fit.
class CarInfoPanel : public Component {
 public:
  const Skins::SkinInfo* selectedSkin = nullptr;
  std::string selectedUpgradePart;
  int offerOnCarId = 0;
  bool isTutorialUpgradeDone = false;

  void SetSelectedSkin(const Skins::SkinInfo* skin);  // none clears it; another one refreshes the buttons
  void UpdatePanel(int offerOnCarId);
  void SelectUpgradePart(const std::string& partName);
  void TutorialThreeCarUpgradeDone();
  void RefreshCarData();
  void BackToGarage();
  void UpdateButtons();
  MEMBERS(CarInfoPanel, Component, BackToGarage)
};
