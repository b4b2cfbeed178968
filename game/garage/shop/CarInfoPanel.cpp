#include "game/garage/shop/CarInfoPanel.h"

REGISTER(CarInfoPanel)
void CarInfoPanel::SetSelectedSkin(const Skins::SkinInfo*) { NotBuilt("CarInfoPanel::SetSelectedSkin"); }
void CarInfoPanel::UpdatePanel(int) { NotBuilt("CarInfoPanel::UpdatePanel"); }
void CarInfoPanel::SelectUpgradePart(const std::string&) { NotBuilt("CarInfoPanel::SelectUpgradePart"); }
void CarInfoPanel::TutorialThreeCarUpgradeDone() { NotBuilt("CarInfoPanel::TutorialThreeCarUpgradeDone"); }
void CarInfoPanel::RefreshCarData() { NotBuilt("CarInfoPanel::RefreshCarData"); }
void CarInfoPanel::BackToGarage() { NotBuilt("CarInfoPanel::BackToGarage"); }
void CarInfoPanel::UpdateButtons() { NotBuilt("CarInfoPanel::UpdateButtons"); }
