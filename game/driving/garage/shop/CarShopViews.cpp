// Shows the parts of the screen that belong to the current view of the garage.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/UpgradeButton.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageParticleController.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/tutorial/TutorialManager.h"

using enum GarageCarViewState::GarageViewType;

namespace {

void DeselectParts(const Ref<SceneObject>& area) {
  if (area)
    for (UpgradeButton* button : area->AllInChildren<UpgradeButton>(Inactive::Include)) button->SetState(false);
}

}  // namespace

// The button for the display view is only shown while there are cars on display.
void CarShopController::UpdateDisplayCarsToggle(GarageViewType viewType) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  const std::vector<int> displayCars = player ? player->CurrentDisplayCarIds() : std::vector<int>();
  const bool anyOnDisplay = std::any_of(displayCars.begin(), displayCars.end(), [](int id) { return id != -1; });
  ShowPart(displayCarsToggle,
           GarageCarViewState::IsMainView(viewType) && anyOnDisplay && GameplayManager::GetIsTutorialShown());
}

void CarShopController::ShowAreas(GarageViewType viewType) {
  ShowPart(displayCarsArea, viewType == DisplayCar);
  UpdateDisplayCarsToggle(viewType);
  ShowPart(upgradeSelectArea, viewType == Upgrade);
  ShowPart(customizeArea, viewType == Customize || viewType == DisplayCarCustomize);
  ShowPart(carSelectArea, GarageCarViewState::IsShopView(viewType) || viewType == DisplayCar);
}

void CarShopController::OnGarageViewTypeChanged(GarageViewType oldViewType, GarageViewType viewType, int) {
  ShowAreas(viewType);
  const bool opensDisplayView = viewType != oldViewType && GarageCarViewState::IsDisplayView(viewType);
  const bool hidesTabs = GarageCarViewState::IsMainView(oldViewType) && !GarageCarViewState::IsShopView(viewType);
  // Remember the open tab, to which RestoreFilter() returns.
  if (hidesTabs || (oldViewType == Customize && opensDisplayView)) previousFilterState = currentFilterState;

  if (opensDisplayView) {  // it has its own list
    if (viewType == DisplayCar) {
      StoreHiddenCarForDisplayView(PlayerInfo::Instance()->CurrentCarId());
      LogWarning("[CarShopController] Previous filter state: {}", NameOf(previousFilterState));
    }
    ShowMyCars(viewType == DisplayCar);
  } else if (viewType == MainCar) {
    if (!GarageCarViewState::IsShopView(oldViewType)) RestoreFilter();
    if (Active()) Run(RefreshMainCar());
  }
  UpdateCarInfo();
}

void CarShopController::RestoreFilter() {
  if (previousFilterState != FilterState::MyCars) return FilterCars(previousFilterState == FilterState::AllCars);
  if (!carListPanel) return;
  currentFilterState = FilterState::MyCars;
  ListMyCars(/*hideEquippedCar*/ false);
  RebuildAndSnapToCar(PlayerInfo::Instance()->CurrentCarId(), /*myCars*/ true, /*hideEquipped*/ false);
}

// Waits until the end of the next frame. By then the garage has replaced its cars.
Routine CarShopController::RefreshMainCar() {
  co_await NextFrame();
  co_await EndOfFrame();
  AdoptMainCar();
  UpdateCarInfo();
  const auto* view = GarageCarViewState::IfAvailable();
  const int current = PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentCarId() : -1;
  if (!updateSelectedCar() || current < 0 || !view || view->CurrentViewType != MainCar) co_return;
  updateSelectedCar()->ChangeUpdateCarMode(UpdateSelectedCar::UpdateCarMode::MAIN_CAR);
  SelectCarPage(current);
}

void CarShopController::ShowOnly(const Ref<SceneObject>& area) {
  for (const auto& each : {carSelectArea, upgradeSelectArea, customizeArea}) ShowPart(each, each == area);
}

void CarShopController::SwitchToCarSelectView() {
  isInDisplayCarView = GarageCarViewState::IsDisplayView(GarageCarViewState::CurrentView());
  if (updateSelectedCar())
    updateSelectedCar()->ChangeUpdateCarMode(isInDisplayCarView ? UpdateSelectedCar::UpdateCarMode::DISPLAY_CAR
                                                                : UpdateSelectedCar::UpdateCarMode::MAIN_CAR);
  ShowOnly(carSelectArea);
  UpdateShop();
  if (GarageParticles()) GarageParticles()->StopRarityParticle();
}

void CarShopController::SwitchToCustomizeView() {
  ShowOnly(customizeArea);
  ShowPart(driveButton, false);
  const auto* cars = GarageCarPreviews::IfAvailable();
  if (cars && cars->GetCurrentFocusedCar()) {
    const Skins::SkinInfo* skin = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(cars->GetCurrentFocusedCarId());
    if (skin && GarageParticles()) GarageParticles()->StartRarityParticle(skin->quality);
  }
  DeselectParts(customizeArea);
  if (carInfoPanel) carInfoPanel->SelectUpgradePart("");
}

void CarShopController::SwitchToDisplayCarsView() {
  ShowOnly(carSelectArea);
  if (updateSelectedCar()) updateSelectedCar()->ChangeUpdateCarMode(UpdateSelectedCar::UpdateCarMode::DISPLAY_CAR);
  UpdateShop();
}

void CarShopController::SwitchToUpgradeView() {
  ShowOnly(upgradeSelectArea);
  ShowPart(driveButton, false);
  if (GarageParticles()) GarageParticles()->StopRarityParticle();
}

std::string CarShopController::SuggestedPart(int carId) {
  if (TutorialManager::AsksForFirstStar()) return "Engine";  // the tutorial has told the player to upgrade it
  const PlayerInfo& player = *PlayerInfo::Instance();
  std::string part;
  return player.TryGetCheapestAffordableUpgradePartName(carId, part) ? part : player.CheapestPartName(carId);
}

void CarShopController::EnableUpgradeView() {
  SwitchToUpgradeView();
  DeselectParts(upgradeSelectArea);
  if (!selectedCar) return;
  const int carId = selectedCar->carId;
  SelectUpgradePart(SuggestedPart(carId));
  OnUpgradesWindowOpened.Raise(carId);
}

void CarShopController::StoreHiddenCarForDisplayView(int carId) {
  hiddenCarIdInDisplayView = carId;
  LogWarning("[CarShopController] Storing hidden car for Display View: {}", carId);
}
