#include "game/garage/shop/CarShopController.h"

#include "game/garage/shop/CarInfoPanel.h"

REGISTER(CarShopController)
int CarShopController::GetCarTierFilterByZoneId(int) {
  NotBuilt("CarShopController::GetCarTierFilterByZoneId");
  return {};
}
void CarShopController::SetCarTierFilter(int) { NotBuilt("CarShopController::SetCarTierFilter"); }
void CarShopController::FilterCars(bool) { NotBuilt("CarShopController::FilterCars"); }
void CarShopController::ResetCarTierFilters() { NotBuilt("CarShopController::ResetCarTierFilters"); }
void CarShopController::ShowMyCars(bool) { NotBuilt("CarShopController::ShowMyCars"); }
void CarShopController::UpdateCarInfo() { NotBuilt("CarShopController::UpdateCarInfo"); }
void CarShopController::UpdateShop() { NotBuilt("CarShopController::UpdateShop"); }
void CarShopController::SelectCar(int) { NotBuilt("CarShopController::SelectCar"); }
void CarShopController::FocusCar(int) { NotBuilt("CarShopController::FocusCar"); }
CarShopModel* CarShopController::GetCurrentlyFocusedCar() {
  NotBuilt("CarShopController::GetCurrentlyFocusedCar");
  return {};
}
void CarShopController::UpdateSelectedCarIfNull() { NotBuilt("CarShopController::UpdateSelectedCarIfNull"); }
void CarShopController::SelectCarPage(int) { NotBuilt("CarShopController::SelectCarPage"); }
void CarShopController::SelectDiamondCarByZone(int) { NotBuilt("CarShopController::SelectDiamondCarByZone"); }
void CarShopController::ShowOfferForCarByZone(int) { NotBuilt("CarShopController::ShowOfferForCarByZone"); }
void CarShopController::StoreHiddenCarForDisplayView(int) {
  NotBuilt("CarShopController::StoreHiddenCarForDisplayView");
}
int CarShopController::GetHiddenCarIdInDisplayView() const {
  NotBuilt("CarShopController::GetHiddenCarIdInDisplayView");
  return {};
}
void CarShopController::ClearHiddenCarId() { NotBuilt("CarShopController::ClearHiddenCarId"); }
void CarShopController::SwitchToCarSelectView() { NotBuilt("CarShopController::SwitchToCarSelectView"); }
void CarShopController::SwitchToCustomizeView() { NotBuilt("CarShopController::SwitchToCustomizeView"); }
void CarShopController::SwitchToDisplayCarsView() { NotBuilt("CarShopController::SwitchToDisplayCarsView"); }
void CarShopController::SwitchToUpgradeView() { NotBuilt("CarShopController::SwitchToUpgradeView"); }
void CarShopController::EnableUpgradeView() { NotBuilt("CarShopController::EnableUpgradeView"); }
void CarShopController::SelectSkin(const Skins::SkinInfo&) { NotBuilt("CarShopController::SelectSkin"); }
void CarShopController::OnSkinSwitched(Quality) { NotBuilt("CarShopController::OnSkinSwitched"); }
void CarShopController::SelectUpgradePart(const std::string&) { NotBuilt("CarShopController::SelectUpgradePart"); }
void CarShopController::BuyUpgradePart(const std::string&) { NotBuilt("CarShopController::BuyUpgradePart"); }
void CarShopController::TutorialThreeCarUpgradeDone() { NotBuilt("CarShopController::TutorialThreeCarUpgradeDone"); }
void CarShopController::DriveCar() { NotBuilt("CarShopController::DriveCar"); }
void CarShopController::OnBackButtonClick() { NotBuilt("CarShopController::OnBackButtonClick"); }
void CarShopController::OnPurchaseButtonClick() { NotBuilt("CarShopController::OnPurchaseButtonClick"); }
