// Decides which page the shop opens when the player enters the garage.
#include "engine/scene/App.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/performance/PerformanceOptimizationManager.h"

// Waits until the garage is loaded, and then until it has replaced its cars, which switches back to the main view.
void CarShopController::OpenOnceInGarage(void (CarInfoPanel::*view)()) {
  App::Run([view]() -> Routine {
    constexpr float carChangeTime = 0.3f;  // seconds
    co_await Until(
        [] { return !GameplayManager::IsIn(GameState::IN_GARAGE) || LevelManager::Instance()->isGarageLoaded; });
    co_await Seconds(carChangeTime);
    const CarShopController* shop = IfAvailable();
    if (GameplayManager::IsIn(GameState::IN_GARAGE) && shop && shop->carInfoPanel) (shop->carInfoPanel.Get()->*view)();
  });
}

void CarShopController::OnCreate() {
  StrictSingleton::OnCreate();
  GameplayManager::OnGarageEntered.Add(this, &CarShopController::OpenPage);
}

void CarShopController::OpenPage(const std::optional<GameStateData>& data) {
  if (const int car = PlayerInfo::Instance()->CurrentCarId(); car >= 0) {
    SelectCar(car);
    PerformanceOptimizationManager::RaiseLater(Tandrel::EventType::MainCarChanged);
  }
  if (!data) return;
  if (data->showOffer) {
    GameplayManager::Instance()->ShowCarOffers();
  } else if (data->showUpgrade) {
    queuedUpgradePopup = true;
    // Not during the tutorial, which leads the player there itself.
    if (GameplayManager::IsTutorialShown()) OpenOnceInGarage(&CarInfoPanel::UpgradeCar);
  } else if (data->zoneId >= 0 && !PlayerInfo::Instance()->GetOwnsCarInTier(data->zoneId)) {
    OnZoneTabClick();
  } else if (data->zoneId >= 0) {
    SelectDefaultCarbyZone(PlayerInfo::Instance()->CurrentZoneId());
  }
}

// OnDisable() comes next. It would end the sale and mark the welcome to its zone as read, but a player who closes the
// game during a sale should find both again.
void CarShopController::OnQuit() { offerOnCarId = -1; }

void GameplayManager::ShowCarOffers() {
  const int zone = PlayerInfo::Instance()->CurrentZoneId();
  if (PlayerInfo::Instance()->GetOwnsCarInTier(zone)) return;
  CarShopController& shop = *CarShopController::Instance();
  shop.SwitchToTierByZone(zone);
  shop.SelectDiamondCarByZone(zone);
  shop.ShowOfferForCarByZone(zone);
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowCarOnSalePopup();
  canvas.NotifyTopbarForOffer(true);
  canvas.ShowGenericText(Say("Welcome to Zone {0}", zone + 1),
                         Say("You will need a Tier <sprite=\"TierIcons\" index={0}> Car!", zone + 1), /*toast*/ true);
}
