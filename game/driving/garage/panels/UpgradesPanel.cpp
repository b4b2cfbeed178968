#include "game/driving/garage/panels/UpgradesPanel.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/cars/CarDataManager.h"

REGISTER(UpgradesPanel)

void UpgradesPanel::OnEnable() {
  if (GameplayManager::IsTutorialShown()) UpgradeBadge::DontAskToday();  // the player has already found the upgrades
  const CarShopController* shop = CarShopController::IfAvailable();
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  selectedCar = shop ? shop->selectedCar : nullptr;
  const auto found = object->AllInChildren<UpgradeButton>(Inactive::Include);
  upgradeButtons.assign(found.begin(), found.end());
  if (!selectedCar || !selectedCar->staticData || !catalogue) return;
  const bool isStarterCar = selectedCar->Tier() == -1;
  for (const auto& button : upgradeButtons) {
    const auto isThis = [&](const CarPartInfo& part) { return part.PartName == button->UpgradePartName; };
    const bool isInCatalogue = std::any_of(catalogue->CarUpgrade.begin(), catalogue->CarUpgrade.end(), isThis);
    button->object->SetActive(isStarterCar ? button->UpgradePartName == "Engine" : isInCatalogue);
  }
}
