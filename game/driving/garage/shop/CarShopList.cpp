// Decides which cars are listed: the tabs and their filters.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/TutorialMissionThree.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/LogSwitches.h"

namespace {

// A filter has one bit per tier, and there is one tier per zone. A filter above the highest tier's bit means all cars.
constexpr int highestTierBit = 1 << (MissionDataManager::MaxZoneCount - 1);
constexpr int allTiers = 2 * highestTierBit - 1;

bool InFilter(const CarDataInfo& car, int tierFilter) {
  if (car.Npc) return false;
  if (tierFilter == 0) return car.Tier < 0;  // only the starter car
  return tierFilter > highestTierBit || (car.Tier >= 0 && tierFilter >> car.Tier & 1);
}

}  // namespace

int CarShopController::GetCarTierFilterByZoneId(int zoneId) {
  return zoneId >= 0 && zoneId < MissionDataManager::MaxZoneCount ? 1 << zoneId : 1;
}

void CarShopController::SetCarTierFilter(int tierFilter) {
  if (!noCarsText || !carListPanel) return;
  noCarsText->SetActive(false);
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int selectedId = selectedCar ? selectedCar->carId : player.CurrentCarId();
  carListPanel->PopulatePreviewItems();
  carListPanel->SelectItem(selectedId);
  for (const auto& item : carListPanel->carPreviewItems) {
    const CarDataInfo* car = CarDataManager::Instance()->GetCarData(item->carId);
    item->object->SetActive(car && InFilter(*car, tierFilter));
  }
  ListShownCars();

  if (UpdateSelectedCar* carousel = updateSelectedCar(); carousel && Active()) {
    carousel->SetUpFilteredCarPages();
    // No need to scroll to the car with id 0: it comes first in CarData.json, and in every list that contains it.
    if (selectedId > 0 && IndexOf(selectedId) >= 0) carousel->ChangeCarPage(selectedId, false);
  }

  ShowZone();
  showAllCars = tierFilter > highestTierBit;
  MarkTab(showAllCars ? showAllTab : currentTierTab);
  ShowProgress();
}

void CarShopController::ListShownCars() {
  carModels.clear();
  for (const auto& item : carListPanel->carPreviewItems)
    if (item->object->ActiveSelf()) carModels.push_back(item);
  ShowParts(arrows, carModels.size() > 1);
}

int CarShopController::IndexOf(int carId) const {
  for (size_t i = 0; i < carModels.size(); ++i)
    if (carModels[i] && carModels[i]->carId == carId) return int(i);
  return -1;
}

void CarShopController::MarkTab(const Ref<Button>& chosen) {
  for (const auto& tab : {currentTierTab, showAllTab, myCarsTab})
    if (tab) tab->chosen = tab == chosen;
}

void CarShopController::ShowZone() {
  const int zone = GameplayManager::GetIsTutorialShown() ? std::max(0, PlayerInfo::Instance()->CurrentZoneId()) : 0;
  const auto show = [&](const Ref<Image>& image, const std::vector<std::shared_ptr<Texture>>& pictures) {
    if (image && !pictures.empty()) image->picture = pictures[std::min(size_t(zone), pictures.size() - 1)];
  };
  show(currentTierImage, carTierImages);
  show(currentTierBorder, carTierBanners);
}

void CarShopController::ShowProgress() {
  if (carCollectionProgress) carCollectionProgress->UpdateTotals();
  ShowStars();
}

void CarShopController::FilterCars(bool showAll) {
  currentFilterState = showAll ? FilterState::AllCars : FilterState::ZoneCars;
  if (showAll) return SetCarTierFilter(allTiers);
  const int zone = PlayerInfo::Instance()->CurrentZoneId();
  SwitchToTierByZone(zone);
  SelectDefaultCarbyZone(zone);
}

void CarShopController::OnAllCarsTabClick() { FilterCars(/*showAll*/ true); }
void CarShopController::OnZoneTabClick() {
  FilterCars(/*showAll*/ false);
  UpdateShop();  // marks the card of the selected car
}
void CarShopController::OnMyTabClick() {
  currentFilterState = FilterState::MyCars;
  ShowMyCars(/*hideEquippedCar*/ false);
  UpdateShop();
}

void CarShopController::ShowMyCars(bool hideEquippedCar) {
  if (currentFilterState == FilterState::ZoneCars && !hideEquippedCar) {
    if (logSwitches.ShowCarShopControllerDebugLogs)
      Log("[CarShopController] Preserving zone filter - skipping ShowMyCars logic");
    return;
  }
  currentFilterState = FilterState::MyCars;
  if (!carListPanel) return;
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int current = player.CurrentCarId(), selectedId = selectedCar ? selectedCar->carId : current;
  ListMyCars(hideEquippedCar);

  // In the display view, the selected car is not the player's current one.
  const bool isDisplayView = GarageCarViewState::IsDisplayView(GarageCarViewState::CurrentView());
  if (current >= 0 && !hideEquippedCar && !isDisplayView && current != selectedId) SelectCar(current);
  ShowProgress();
  UpdateSelectedCar* carousel = updateSelectedCar();
  if (carousel) carousel->SetUpActiveCarPages(true, current, hideEquippedCar);
  ShowPart(noCarsText, !player.OwnsAnyCar());
  if (carousel && player.OwnsCar(selectedId)) carousel->ChangeCarPage(selectedId, false);
}

void CarShopController::ListMyCars(bool hideEquippedCar) {
  const PlayerInfo& player = *PlayerInfo::Instance();
  carListPanel->PopulatePreviewItems();
  for (const auto& item : carListPanel->carPreviewItems)
    item->object->SetActive(player.OwnsCar(item->carId) && !(hideEquippedCar && item->carId == player.CurrentCarId()));
  showAllCars = true;
  ListShownCars();
  MarkTab(myCarsTab);
}

void CarShopController::ResetCarTierFilters() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const bool inTutorial = player && !GameplayManager::GetIsTutorialShown();
  const int step = inTutorial ? player->PlayerTutorialLevel() : FirstSteps::Done;
  if (step == FirstSteps::FirstFare && player->CurrentCarId() == -1) {
    FilterCars(/*showAll*/ true);
    if (!player->PlayerTutorialCoinGranted()) OfferFirstDiamonds();
    return;
  }
  if (step == FirstSteps::FirstStar && carInfoPanel && !carInfoPanel->isTutorialUpgradeDone) {
    FilterCars(/*showAll*/ true);
    if (!TutorialMissionThree::WasLost()) return;
    return CanvasManager::Instance()->ShowOKImagePopup(
        Say("<b>OUCH!</b>\nYou need to upgrade your engine to win the race!"), {}, CanvasManager::Imagetype::GuideA);
  }
  if (offerOnCarId == -1) FilterCars(/*showAll*/ true);
}

void CarShopController::OfferFirstDiamonds() {
  const auto onCollect = [] {
    PlayerInfo& player = *PlayerInfo::Instance();
    if (player.PlayerTutorialCoinGranted()) return;
    player.SetDiamond(player.Diamond() + firstDiamonds);
    player.userData->playerTutorialCoinGranted = true;
  };
  const auto afterGreeting = [onCollect] {
    CanvasManager::Instance()->ShowOKMessagePopup(
        Say("<b>Here are some diamonds!</b>\n You have enough for a Tier <sprite=\"TierIcons\" index=1> car.\n"
            "<size=100><sprite=\"Currency_UI\" index=0><b>  {0}</b></size>",
            firstDiamonds),
        /*showFinger*/ true, Say("COLLECT"), onCollect);
  };
  CanvasManager::Instance()->ShowOKImagePopup(Say("<b>You made it!</b>\n You will need a car to rule the city!"),
                                              afterGreeting, CanvasManager::Imagetype::GuideA);
}
