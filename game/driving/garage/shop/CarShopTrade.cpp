// Buying skins and parts, and the buttons of the garage.
#include "engine/interface/Finger.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/UpgradeButton.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageParticleController.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/shared/core/ThisRun.h"

using Assets::Scripts::PlayerStat;
using Skins::SkinDb;
using Skins::SkinInfo;

void CarShopController::SelectSkin(const SkinInfo& skin) {
  if (carInfoPanel) carInfoPanel->SetSelectedSkin(&skin);
}

void CarShopController::OnSkinSwitched(Quality quality) {
  GarageParticleController* particles = GarageParticles();
  if (!particles) return;
  particles->AddFogParticle();
  particles->StartRarityParticle(quality);
}

bool CarShopController::CustomizeActive() const {
  return skinSelectLayoutObject && skinSelectLayoutObject->SkinsAvailable();
}

void CarShopController::BuySkin(const CarDataInfo& carData, const SkinInfo& skin, bool withGems) {
  if (SkinDb::Instance()->IsSkinUnlocked(skin.guid)) return;  // already bought
  const int coinPrice = carData.GetSkinPrice(skin.quality, ResourceType::Coin);
  const int gemPrice = carData.GetSkinPrice(skin.quality, ResourceType::Diamond);
  if (coinPrice < 0 && gemPrice < 0) return;
  // Use the other currency if the skin isn't sold for this one.
  const bool paysGems = gemPrice >= 0 && (withGems || coinPrice < 0);

  PlayerInfo& player = *PlayerInfo::Instance();
  const int balance = paysGems ? player.Diamond() : player.Coin();
  const int price = paysGems ? gemPrice : coinPrice, missing = price - balance;
  if (missing > 0 && paysGems) return CanvasManager::Instance()->ShowGetMoreGemsPopup(missing, "skins_pinch");
  if (missing > 0) return CanvasManager::Instance()->ShowGetMoreCoinsPopup(missing, "skins_pinch");
  if (paysGems)
    player.SetDiamond(player.Diamond() - price);
  else
    player.SetCoin(player.Coin() - price);
  // Sent before the skin is unlocked, since the report also names the skin that the car has had so far.
  SendPurchaseSkinTracking(skin, paysGems, coinPrice, gemPrice);
  UnlockSkin(skin);
}

void CarShopController::SendPurchaseSkinTracking(const SkinInfo& skin, bool wasGems, int coinPrice, int gemPrice) {
  PlayerStat::Report("Search", {.counter = "currency_grant",
                                .type = "buy_skin",
                                .game_mode = PlayerStat::CarAndSkin(),
                                .game_mode_2 = fmt::format("{}_{}", skin.name, skin.guid),
                                .end_state = fmt::format("{}_{}_0", wasGems ? 0 : coinPrice, wasGems ? gemPrice : 0)});
}

void CarShopController::UnlockSkin(const SkinInfo& skin) {
  const bool onDisplay = GarageCarViewState::CurrentView() == GarageViewType::DisplayCarCustomize;
  if (!onDisplay && !selectedCar) return;
  const int carId = onDisplay ? GarageCarPreviews::Instance()->GetCurrentFocusedCarId() : selectedCar->carId;
  SkinDb::Instance()->SetSelectedSkinForCar(carId, skin.guid);
  SkinDb::Instance()->UnlockSkin(skin.guid);
  if (carInfoPanel) {
    carInfoPanel->UpdatePanel();
    carInfoPanel->SelectUpgradePart("");
  }
  if (skinSelectLayoutObject) skinSelectLayoutObject->ResetSkinPreviewList();
}

void CarShopController::SelectUpgradePart(const std::string& partName) {
  if (carInfoPanel) carInfoPanel->SelectUpgradePart(partName);
  if (!upgradeSelectArea) return;
  for (UpgradeButton* button : upgradeSelectArea->AllInChildren<UpgradeButton>(Inactive::Include))
    button->SetState(button->UpgradePartName == partName);
}

void CarShopController::BuyUpgradePart(const std::string& partName) {
  if (!upgradeSelectArea) return;
  for (UpgradeButton* button : upgradeSelectArea->AllInChildren<UpgradeButton>(Inactive::Include))
    if (button->UpgradePartName == partName) return button->UpgradePart();  // this may select the next part
}

void CarShopController::TutorialThreeCarUpgradeDone() {
  if (carInfoPanel) carInfoPanel->TutorialThreeCarUpgradeDone();
  UpdateShop();
}

void CarShopController::DriveCar() {
  PlayerInfo& player = *PlayerInfo::Instance();
  GameplayManager& game = *GameplayManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  // Ignore the second press of a double click: it may be meant for BUY, which was in the same place before.
  if (!selectedCar || Time::RealNow() < carAcquiredAt + doublePress) return;
  if (!player.OwnsCar(selectedCar->carId)) {
    if (!ThisRun().isVipPremium) canvas.ShowVIPPopup();
    return;
  }
  player.ChooseCar(selectedCar->carId);
  if (GameplayManager::GetIsTutorialShown()) {  // the tutorial is completed
    if (canvas.AskBeforeSaleEnds()) return;
    return game.ChangeState(GameState::IN_MISSION_SCREEN);
  }

  if (player.PlayerTutorialLevel() == FirstSteps::FirstStar) {
    if (carInfoPanel && !carInfoPanel->isTutorialUpgradeDone) return canvas.ShowUpgradeCarToBeatTutorialThreePopup();
    if (game.tutorialManager) game.tutorialManager->OnMissionComplete();
  }
  game.ChangeState(GameState::IN_MISSION_SCREEN);
}

void CarShopController::OnBackButtonClick() {
  GameplayManager& game = *GameplayManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  const bool inGarage = game.gameState == GameState::IN_GARAGE;
  if (!inGarage && game.gameState != GameState::IN_MISSION_SCREEN) return;
  if (canvas.currentUIState == UIState::CURRENCY_SHOP)
    return canvas.SwitchBackFromMoneyPurchase(inGarage ? UIState::GARAGE : UIState::MISSION_SCREEN);
  if (canvas.currentUIState == UIState::GARAGE || canvas.currentUIState == UIState::MISSION_SCREEN)
    game.ChangeState(inGarage ? GameState::IN_MISSION_SCREEN : GameState::IN_GARAGE);
}

void CarShopController::OnPurchaseButtonClick() { CanvasManager::Instance()->OpenShopFromButton(); }
