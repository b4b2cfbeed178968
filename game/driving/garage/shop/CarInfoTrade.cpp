// Purchases from the car panel, and the buttons that open the garage's other views.
#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/shared/core/text/Say.h"

using Assets::Scripts::PlayerStat;
using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

namespace {

void Toast(const std::string& title, const std::string& text) {
  CanvasManager::Instance()->ShowGenericText(title, text, /*toast*/ true);
}

}  // namespace

void CarInfoPanel::BuyCar(ResourceType resourceType) {
  const CarShopModel* car = SelectedCar();
  if (!car || !car->staticData) return;
  CarShopController& shop = *CarShopController::Instance();
  const PlayerInfo& player = *PlayerInfo::Instance();
  const GarageViewType view = GarageCarViewState::CurrentView();
  if (selectedSkin && (view == Customize || view == DisplayCarCustomize)) {
    shop.BuySkin(*car->staticData, *selectedSkin, resourceType == ResourceType::Diamond);
  } else if (!selectedUpgradePart.empty() && view == Upgrade) {
    BuyPart();
  } else if (!player.OwnsCar(car->carId)) {
    const int previousZone = car->Tier() - 1;  // the cars of tier N are for zone N
    if (previousZone >= 0 && !player.IsZoneCleared(previousZone)) {
      CanvasManager::Instance()->AskYesNoPopup(
          SayTagged("txtCarNotForZone", "This vehicle cannot be used to complete missions in your current zone."),
          SayTagged("txtBuyAnyway", "BUY ANYWAY"), {this, [this, resourceType] { BuyCarWithResource(resourceType); }},
          SayTagged("txtReturn", "RETURN"), {});
    } else if (!GameplayManager::IsTutorialShown() && player.PlayerTutorialLevel() == FirstSteps::FirstStar) {
      Toast(SayTagged("txtBuyPartTitle", "Buy Upgrade Part"),
            SayTagged("txtBuyPartText", "Use your money to buy an upgrade part!"));
    } else {
      BuyCarWithResource(resourceType);
    }
  }
  UpdateButtons();
}

// After each star the cheapest part is selected. A player who taps again right away may still mean the previous one.
bool CarInfoPanel::InPurchaseCooldown() const {
  constexpr double cooldown = 1;  // seconds
  return Time::RealNow() < partChangedAt + cooldown;
}

void CarInfoPanel::BuyPart() {
  if (InPurchaseCooldown()) return;
  const std::string part = selectedUpgradePart;
  CarShopController::Instance()->BuyUpgradePart(part);  // this may select the next part
  if (selectedUpgradePart != part) partChangedAt = Time::RealNow();
  ShowStars();
}

void CarInfoPanel::BuyCarWithResource(ResourceType resourceType) {
  const CarShopModel* car = SelectedCar();
  if (!car || !car->staticData) return;
  const CarDataInfo& info = *car->staticData;
  PlayerInfo& player = *PlayerInfo::Instance();
  // The store may have delivered this car while the player was being asked about another one.
  if (player.OwnsCar(info.Id)) return;
  // A player's first car has to be of the first tier: for any other, they couldn't afford the star that the tutorial
  // needs. Nobody gets beyond the first zone without such a car, so CurrentZoneId() is the first zone here.
  constexpr int firstTier = 0;
  if (info.Tier != firstTier && !player.GetOwnsCarInTier(firstTier))
    return Toast(SayTagged("txtSelectOtherCar", "Select another car!"),
                 SayTagged("txtNeedTierCar", "You will need a Tier {0} Car!",
                           Format("<sprite=\"TierIcons\" index={0}>", player.CurrentZoneId() + 1)));

  const bool offered = IsOffered();
  const bool canPay = offered ? player.CanBuyOfferCar(info.Id, resourceType) : player.CanBuyCar(info.Id, resourceType);
  if (!canPay) return OnNotEnoughResources(resourceType);
  player.BuyCar(info.Id, resourceType, offered);
  if (CarShopController* shop = CarShopController::IfAvailable()) {
    shop->SnapScrollToSelectedOnce();
    shop->SelectCar(info.Id);
    shop->UpdateCarInfo();
    shop->UpdateShop();
  }
  EventManager::Instance()->PropagateEvent(EventType::MainCarChanged);

  ShowPart(carBoughtParticle, false);  // restarts the effect
  ShowPart(carBoughtParticle, true);
  Toast(info.DisplayName, SayTagged("txtPurchaseSuccessful", "Purchase Successful"));
  if (GameplayManager::IsTutorialShown() || player.PlayerTutorialLevel() != FirstSteps::FirstFare) return;
  if (const auto& steps = GameplayManager::Instance()->tutorialManager) steps->SetActiveOnScreenText(false);
  constexpr float pause = 1.4f;  // seconds to look at the new car
  Later(pause, &CarInfoPanel::PraiseFirstCar);
}

void CarInfoPanel::PraiseFirstCar() {
  if (GameplayManager::Instance()->gameState != GameState::IN_GARAGE) return;  // the player is already driving it
  CanvasManager::Instance()->ShowOKImagePopup(
      SayTagged("txtFirstCar", "<b>Great Choice!</b> \n You bought your first car! Let's take it for a drive!"), {},
      CanvasManager::Imagetype::GuideA);
}

// Offers the amount that is missing, computed from half the price if the car is on sale.
void CarInfoPanel::OnNotEnoughResources(ResourceType resourceType) {
  const CarShopModel& car = *SelectedCar();
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int divisor = IsOffered() ? CarDataInfo::offerDivisor : 1;
  const bool coins = resourceType == ResourceType::Coin;
  if (!coins && resourceType != ResourceType::Diamond) return;
  if (coins)
    CanvasManager::Instance()->ShowGetMoreCoinsPopup(car.Coin() / divisor - player.Coin(), "buy_car_pinch");
  else
    CanvasManager::Instance()->ShowGetMoreGemsPopup(car.Diamond() / divisor - player.Diamond(), "buy_car_pinch");
  PlayerStat::Report("Registration Complete", {.counter = "pinch",
                                               .type = "buy_car",
                                               .game_mode = fmt::format("{}_{}", car.carId, car.CurrentLevel()),
                                               .end_state = coins ? "out_of_coins" : "out_of_diamonds"});
}

void CarInfoPanel::LockedCar() {
  const CarShopModel* car = SelectedCar();
  if (!car || !car->staticData) return LogWarning("[CarInfoPanel] LockedCar called but selectedCar is null");
  if (selectedSkin) return UpgradeCar();  // that's where the car gets the stars that the skin requires
  const int missing = car->UnlocksAt() - PlayerInfo::Instance()->carUpgradeTotal;
  if (missing > 0)
    Toast(SayTagged("txtCarLocked", "Car Locked"), SayTagged("txtCollectStars", "Upgrade Cars to Collect {0} {1}!",
                                                             "<sprite=\"Currency_UI\" index=1>", missing));
}

// Navigation

void CarInfoPanel::OpenCratesScreen() { CanvasManager::Instance()->ShowCratesScreen(); }

void CarInfoPanel::UpgradeCar() {
  CanvasManager::Instance()->SetActiveUpgradeShop(true, UIState::GARAGE);
  EventManager::Instance()->PropagateEvent(EventType::UpgradeScreenOpened);
  UpdateButtons();
}

void CarInfoPanel::CustomizeCar() {
  CanvasManager::Instance()->SetActiveCustomizeShop(true, UIState::GARAGE);
  EventManager::Instance()->PropagateEvent(EventType::CustomizeScreenOpened);
  CarShopController* shop = CarShopController::IfAvailable();
  if (shop && shop->selectedCar) shop->SelectCarPage(shop->selectedCar->carId);
  Run([this]() -> Routine {
    co_await NextFrame();
    UpdateButtons();
  });
}

void CarInfoPanel::ShowDisplayCarsView() {
  CanvasManager::Instance()->SetActiveDisplayCarsView(true, UIState::GARAGE);
  EventManager::Instance()->PropagateEvent(EventType::DisplayCarsScreenOpened);
  UpdateButtons();
}

void CarInfoPanel::BackToGarage() {
  CarShopController& shop = *CarShopController::Instance();
  const GarageViewType view = GarageCarViewState::CurrentView();
  if (view == DisplayCarCustomize) {
    EventManager::Instance()->PropagateEvent(EventType::DisplayCarsScreenOpened);
    return shop.SwitchToCarSelectView();
  }
  if (view == DisplayCar) {
    RestoreHiddenCar();
    GarageCarViewState::Instance()->ChangeCurrentViewType(MainCar, GarageCarViewState::noSlot);
  }
  EventManager::Instance()->PropagateEvent(EventType::MainGarageScreenOpened);
  shop.SwitchToCarSelectView();
  if (const PlayerInfo* player = PlayerInfo::IfAvailable())
    shop.selectedCar = player->OwnsCar(player->CurrentCarId()) ? shop.GetCurrentlyFocusedCar() : nullptr;
  shop.UpdateCarInfo();
}

// Adds the player's current car to the list again. It was hidden while cars were being selected for display.
void CarInfoPanel::RestoreHiddenCar() {
  CarShopController& shop = *CarShopController::Instance();
  const int carId = shop.GetHiddenCarIdInDisplayView();
  if (carId < 0) return LogError("[CarInfoPanel] No hidden car ID stored!");
  if (shop.carListPanel) shop.carListPanel->PopulatePreviewItems();
  shop.ShowMyCars(/*hideEquippedCar*/ false);
  UpdateSelectedCar* carousel = shop.updateSelectedCar();
  if (carousel && carousel->HSS) {
    const auto page = carousel->GetCarIdPageMap().find(carId);
    if (page == carousel->GetCarIdPageMap().end()) {
      LogError("[CarInfoPanel] Car {} not found in page map!", carId);
    } else {
      carousel->ArmSuppression(carId);
      carousel->HSS->GoToPage(page->second);
      shop.SelectCar(carId);
    }
  }
  shop.ClearHiddenCarId();
}
