#include "game/driving/garage/panels/UpgradeCarInfo.h"

#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(UpgradeCarInfo)

void UpgradeCarInfo::OnEnable() {
  const CarShopController* shop = CarShopController::IfAvailable();
  selectedCar = shop ? shop->selectedCar : nullptr;
  Subscribe(LocalizationManager::OnLanguageChangedEvent, &UpgradeCarInfo::ShowPassButton);
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &UpgradeCarInfo::ShowPassButton);
  if (RacePassDataManager* pass = RacePassDataManager::IfAvailable())
    Subscribe(pass->OnRacePassPremiumToggled, &UpgradeCarInfo::ShowPassButton);
  ShowPassButton();
}

void UpgradeCarInfo::ShowPassButton() {
  if (!racePassButton) return;
  const bool activated = !RunningGame() || ThisRun().isPremium;
  racePassButton->interactable = !activated;
  racePassButton->label =
      activated ? SayTagged("txtActivated", "ACTIVATED") : SayTagged("txtAllUpgrades", "ALL UPGRADES");
  // Players who have bought the season pass aren't offered the subscription as well.
  racePassButton->object->SetActive(activated || !RacePassDataManager::PlayerHasPass());
}

void UpgradeCarInfo::OnLateUpdate() {
  if (!selectedCar || !PlayerInfo::Available()) return;
  SetText(energyProgressText, PlayerInfo::Instance()->GetCarLevelProgress(selectedCar->carId));
  if (!carPreview) return;
  carPreview->UpdateCar(selectedCar->carId);
  carPreview->ShowNewEffect(false);
}

void UpgradeCarInfo::OnRacePassClick() { CanvasManager::Instance()->ShowVIPPopup(); }
