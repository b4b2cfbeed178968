#include "game/garage/shop/CarInfoPanel.h"

REGISTER(CarInfoPanel)

void CarInfoPanel::UpdatePanel(int) { NotBuilt("CarInfoPanel::UpdatePanel"); }
void CarInfoPanel::SelectUpgradePart(const std::string&) { NotBuilt("CarInfoPanel::SelectUpgradePart"); }
void CarInfoPanel::SetSelectedSkin(const Skins::SkinInfo*) { NotBuilt("CarInfoPanel::SetSelectedSkin"); }
void CarInfoPanel::TutorialThreeCarUpgradeDone() { NotBuilt("CarInfoPanel::TutorialThreeCarUpgradeDone"); }
void CarInfoPanel::RefreshCarData() { NotBuilt("CarInfoPanel::RefreshCarData"); }
void CarInfoPanel::UpdateButtons() { NotBuilt("CarInfoPanel::UpdateButtons"); }
void CarInfoPanel::BuyCar(ResourceType) { NotBuilt("CarInfoPanel::BuyCar"); }
void CarInfoPanel::LockedCar() { NotBuilt("CarInfoPanel::LockedCar"); }
void CarInfoPanel::OpenCratesScreen() { NotBuilt("CarInfoPanel::OpenCratesScreen"); }
void CarInfoPanel::UpgradeCar() { NotBuilt("CarInfoPanel::UpgradeCar"); }
void CarInfoPanel::CustomizeCar() { NotBuilt("CarInfoPanel::CustomizeCar"); }
void CarInfoPanel::ShowDisplayCarsView() { NotBuilt("CarInfoPanel::ShowDisplayCarsView"); }
void CarInfoPanel::BackToGarage() { NotBuilt("CarInfoPanel::BackToGarage"); }
void CarInfoPanel::OnEnable() {}
void CarInfoPanel::OnDisable() {}
void CarInfoPanel::OnUpdate() {}
