/*
 * Keeps the upgrade panel up to date for the car chosen in the shop. The car is taken once, when
 * the panel is enabled, and its level progress and preview are then refreshed in each late update.
 */
#include "game/garage/panels/UpgradeCarInfo.h"

#include "game/core/ThisRun.h"
#include "game/core/text/LocalizationManager.h"
#include "game/garage/shop/CarPreviewItem.h"
#include "game/garage/shop/CarShopController.h"
#include "game/garage/shop/CarShopModel.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"

REGISTER(UpgradeCarInfo)

void UpgradeCarInfo::OnEnable() {
  const CarShopController* shop = CarShopController::IfAvailable();
  selectedCar = shop ? shop->selectedCar : nullptr;
  // The label is translated text, so it has to be set again whenever the language changes.
  Hear(LocalizationManager::OnLanguageChangedEvent, &UpgradeCarInfo::ShowPassButton);
  ShowPassButton();
}

void UpgradeCarInfo::ShowPassButton() {
  if (!racePassButton) return;
  // Without a running game the pass counts as activated, and ThisRun() is not asked at all. The
  // button can then not be clicked.
  const bool activated = !RunningGame() || ThisRun().isPremium;
  racePassButton->interactable = !activated;
  racePassButton->label = activated ? LocalizationManager::Translate("txtActivated", "ACTIVATED")
                                    : LocalizationManager::Translate("txtAllUpgrades", "ALL UPGRADES");
}

void UpgradeCarInfo::OnLateUpdate() {
  // selectedCar is null if there was no shop when the panel was enabled.
  if (!selectedCar || !PlayerInfo::Available()) return;
  Write(energyProgressText, PlayerInfo::Instance()->GetCarLevelProgress(selectedCar->carId));
  if (!carPreview) return;
  carPreview->UpdateCar(selectedCar->carId);
  carPreview->ShowNewEffect(false);
}

void UpgradeCarInfo::OnRacePassClick() { CanvasManager::Instance()->ShowVIPPopup(); }
