// Selecting a car, by the player or automatically.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/shared/core/text/Say.h"

using Assets::Scripts::PlayerStat;

namespace {

constexpr int fallbackCar = 1;  // id; for zones that have no car to show

// Shows the player's current car if it belongs to the zone. Otherwise selects the car that `find` returns.
void SelectForZone(CarShopController& shop, int zoneId, int (CarShopController::*find)(int) const) {
  const PlayerInfo& player = *PlayerInfo::Instance();
  if (player.GetCurrentCarTier() == zoneId) return shop.SelectCarPage(player.CurrentCarId());
  const int carId = (shop.*find)(zoneId);
  shop.SelectCar(carId);
  shop.SelectCarPage(carId);
}

// Sold only for diamonds.
bool IsDiamondCarOf(const CarDataInfo& car, int zoneId) {
  return !car.Npc && car.Tier == zoneId && car.Coin < 1 && car.Diamond > 0;
}

void ReportDuplicatesPopup(int carId, const char* answer) {
  PlayerStat({.counter = "duplicates_popup", .type = answer, .game_mode = std::to_string(carId)})
      .SendEvent("Join Group");
}

}  // namespace

SceneObject* CarShopController::ReplaceCar(int carId) {
  return GarageCarPreviews::Available() ? GarageCarPreviews::Instance()->PopulateCars(carId) : nullptr;
}

void CarShopController::SelectCar(int carId) {
  if (carModels.empty()) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  const bool owned = player.OwnsCar(carId);
  const int index = IndexOf(carId);
  if (index < 0) {  // the current filter hides the car
    if (!owned) return;
    player.ChooseCar(carId);
    Choose(ReplaceCar(carId));
    return;
  }

  selectedIndex = index;
  if (!Choose(ReplaceCar(carId))) return;
  GarageCarViewState& view = *GarageCarViewState::Instance();
  if (owned) {
    player.ChooseCar(carId);
    OfferToScrapDuplicates(carId);
    view.ChangeCurrentViewType(GarageViewType::MainCar, GarageCarViewState::noSlot);
  } else {
    view.ChangeCurrentViewType(GarageViewType::UnownedCar, GarageCarViewState::noSlot);
    UpdateCarInfo();  // shows its price, even if the view hasn't changed because the last car was for sale, too
  }
  if (UpdateSelectedCar* carousel = updateSelectedCar(); carousel && !carousel->IsOnCar(carId))
    carousel->ChangeCarPage(carId, false);
}

void CarShopController::OfferToScrapDuplicates(int carId) {
  const int copies = PlayerInfo::Instance()->GetQuantityOfCarOwned(carId);
  const std::pair check(carId, copies);
  // Ask once each time the car is selected, and again for each new copy.
  const bool isRepeated = std::exchange(lastDuplicateCheck, check) == check;
  if (isRepeated || copies < 2) return;
  Run([this, carId, check]() -> Routine {
    co_await NextFrame();
    // Wait until the contents of a crate have been shown, and messages have been read.
    co_await Until([] { return !Find<CrateOpeningPopup>() && !Find<PopupMessage>(); });
    if (lastDuplicateCheck != check) co_return;  // another car has been selected, or the number of copies has changed
    const bool stillSelected =
        selectedCar && selectedCar->carId == carId && GameplayManager::IsIn(GameState::IN_GARAGE);
    if (!stillSelected) {
      lastDuplicateCheck = {};
      co_return;
    }
    ReportDuplicatesPopup(carId, "popup_appears");
    CanvasManager::Instance()->AskYesNoPopup(
        Say("You own multiple copies of this car!\n\nScrap the duplicates to get a mod for this car?"),
        Say("Scrap duplicates"),
        [carId] {
          ReportDuplicatesPopup(carId, "scrap_duplicates");
          CanvasManager::Instance()->ShowBonusPartsObtainedPopup(PlayerInfo::Instance()->ScrapDuplicatesOfCar(carId));
          CarShopController* shop = CarShopController::IfAvailable();
          if (!shop) return;
          shop->lastDuplicateCheck = {};
          CarPreviewItem* card = shop->carListPanel ? shop->carListPanel->ItemOf(carId) : nullptr;
          if (card) card->UpdateCar(carId);  // updates the number of copies on the card
        },
        Say("No"), [carId] { ReportDuplicatesPopup(carId, "no"); });
  });
}

void CarShopController::FocusCar(int carId) {
  if (const int index = IndexOf(carId); index >= 0) selectedIndex = index;
  GarageCarViewState::Instance()->ChangeCurrentViewType(GarageViewType::UnownedCar, GarageCarViewState::noSlot);
  Choose(ReplaceCar(carId));
  UpdateCarInfo();
}

void CarShopController::Step(int direction) {
  const int count = int(carModels.size());
  if (count < 2) return;
  selectedIndex = (selectedIndex + direction + count) % count;
  Choose(ReplaceCar(carModels[selectedIndex]->carId));
}

CarShopModel* CarShopController::GetCurrentlyFocusedCar() {
  const auto* cars = GarageCarPreviews::IfAvailable();
  const SceneObject* focused = cars && GarageCarViewState::Available() ? cars->GetCurrentFocusedCar() : nullptr;
  CarShopModel* model = focused ? focused->GetInChildren<CarShopModel>(Inactive::Include) : nullptr;
  if (model) model->Refresh();
  return model;
}

void CarShopController::UpdateSelectedCarIfNull() {
  if (!selectedCar) selectedCar = GetCurrentlyFocusedCar();
}

void CarShopController::SelectCarPage(int carId) {
  if (updateSelectedCar()) updateSelectedCar()->ChangeCarPage(carId, false);
}

void CarShopController::RebuildAndSnapToCar(int carId, bool myCars, bool hideEquipped) {
  if (updateSelectedCar()) updateSelectedCar()->SetUpActiveCarPages(myCars, carId, hideEquipped);
}

// Always skips the first card. In the first zone that is the cheapest car, and the player is shown the next one.
int CarShopController::GetDiamondCarIdByZone(int zoneId) const {
  for (size_t i = 1; i < carModels.size(); ++i) {
    const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carModels[i]->carId);
    if (car && IsDiamondCarOf(*car, zoneId)) return car->Id;
  }
  return fallbackCar;
}

int CarShopController::GetDefaultZoneSelectCar(int zoneId) const {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const auto fits = [&](int carId) {
    const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
    return car && !car->Npc && car->Tier == zoneId && player.OwnsCar(carId);
  };
  const int current = player.CurrentCarId();
  if (IndexOf(current) >= 0 && fits(current)) return current;
  std::optional<int> best;  // the one with the most stars
  for (const auto& item : carModels)
    if (fits(item->carId) && (!best || player.GetCarLevel(item->carId) > player.GetCarLevel(*best))) best = item->carId;
  return best ? *best : GetDiamondCarIdByZone(zoneId);
}

void CarShopController::SelectDefaultCarbyZone(int zoneId) {
  SelectForZone(*this, zoneId, &CarShopController::GetDefaultZoneSelectCar);
}
void CarShopController::SelectDiamondCarByZone(int zoneId) {
  SelectForZone(*this, zoneId, &CarShopController::GetDiamondCarIdByZone);
}

void CarShopController::ShowOfferForCarByZone(int zoneID) {
  offerOnCarId = GetDiamondCarIdByZone(zoneID);
  ScreenQueue::ScheduleWelcome(zoneID);  // saved until the sale is over, since the game may be closed at any moment
  if (carInfoPanel) carInfoPanel->UpdatePanel();
  SelectCarPage(offerOnCarId);
}

// Selects the new car, whether it was bought, won or given.
void CarShopController::OnCarAcquired(int carId) {
  carAcquiredAt = Time::RealNow();
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool ownsZoneCar = player.GetOwnsCarInTier(player.CurrentZoneId());
  if (ownsZoneCar && offerOnCarId >= 0) ScreenQueue::MarkWelcomeRead();  // the sale isn't needed any more
  if (CanvasManager* canvas = CanvasManager::IfAvailable(); canvas && carId == offerOnCarId)
    canvas->NotifyTopbarForOffer(false);
  UpdateDisplayCarsToggle(GarageCarViewState::CurrentView());
  if (carListPanel) carListPanel->PopulatePreviewItems(/*forceRefresh*/ true);
  SwitchToCarSelectView();
  OnMyTabClick();  // even while the zone's cars are listed, since the new car may not be among them
  SelectCar(carId);
  UpdateCarInfo();
  if (!updateSelectedCar() || !Active()) return;
  Run([this, carId]() -> Routine {
    // One frame later than RefreshMainCar(), which the new car may have started, and which changes the page, too.
    co_await NextFrame();
    co_await NextFrame();
    co_await EndOfFrame();
    RebuildAndSnapToCar(carId, /*myCars*/ true, /*hideEquipped*/ false);
    co_await NextFrame();
    updateSelectedCar()->ChangeCarPage(carId, /*userInitiated*/ true);
  });
}
