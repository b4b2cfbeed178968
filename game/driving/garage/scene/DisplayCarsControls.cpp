#include "game/driving/garage/scene/DisplayCarsControls.h"

#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"

REGISTER(DisplayCarsControls)
REGISTER(GarageDisplayCarsTracking)

using Tandrel::EventType;
using GarageViewType = GarageCarViewState::GarageViewType;

namespace {

void RefreshShop() {
  if (CarShopController* shop = CarShopController::IfAvailable()) shop->UpdateCarInfo();
}

}  // namespace

void DisplayCarsControls::OnEnable() {
  StrictSingleton::OnEnable();
  if (displayCarFTUE) displayCarFTUE->SetActive(true);
  GarageCarViewState& state = *GarageCarViewState::Instance();
  state.OnGarageViewTypeChanged.Add(this, &DisplayCarsControls::OnViewChanged);
  OnViewChanged(state.CurrentViewType, state.CurrentViewType, state.CurrentlyFocusedDisplayCar);
}

void DisplayCarsControls::OnDisable() {
  if (GarageCarViewState::Available())
    GarageCarViewState::Instance()->OnGarageViewTypeChanged.Remove(this, &DisplayCarsControls::OnViewChanged);
}

void DisplayCarsControls::StepBy(int direction, const char* button) {
  const std::vector<int> cars = PlayerInfo::Instance()->CurrentDisplayCarIds();
  const int count = PlayerInfo::NUM_DISPLAY_CAR_SLOTS;
  int& slot = _currentlySelectedDisplayCarIndex;
  for (int tries = 0; tries < count; ++tries) {
    slot = (slot + direction + count) % count;
    if (cars[slot] != -1) break;
  }
  Log("[DisplayCarsControls] {} click -> index={}, carId={}", button, slot, cars[slot]);
  GarageCarViewState::Instance()->ChangeCurrentViewType(GarageViewType::DisplayCar, slot);
  Tandrel::EventManager::Instance()->PropagateEvent(EventType::DisplayCarsScreenCarChanged);
  RefreshShop();
}

void DisplayCarsControls::OnBackButtonClick() {
  if (carInfoPanel) carInfoPanel->BackToGarage();
}

void DisplayCarsControls::OnViewChanged(GarageViewType, GarageViewType newType, int slot) {
  if (!GarageCarViewState::IsDisplayView(newType))
    return ShowParts<SceneObject>({displayCarFTUE, previousCarButton, nextCarButton}, false);
  const std::vector<int> cars = PlayerInfo::Instance()->CurrentDisplayCarIds();
  const bool several = std::count_if(cars.begin(), cars.end(), [](int id) { return id != -1; }) > 1;
  ShowPart(previousCarButton, several);
  ShowPart(nextCarButton, several);
  CarShopController* shop = CarShopController::IfAvailable();
  if (shop && size_t(slot) < cars.size() && cars[slot] != -1) shop->SelectCarPage(cars[slot]);
  RefreshShop();
}

// Analytics

void GarageDisplayCarsTracking::OnStart() {
  if (auto* view = GarageCarViewState::IfAvailable())
    view->OnGarageViewTypeChanged.Add(this, &GarageDisplayCarsTracking::OnViewChanged);
  Tandrel::EventManager::Instance()->AddListener(this);
}

void GarageDisplayCarsTracking::OnViewChanged(GarageViewType oldType, GarageViewType newType, int) {
  if (GarageCarViewState::IsMainView(oldType) && newType == GarageViewType::DisplayCar) SendDisplayCarEvent(-1);
}

void GarageDisplayCarsTracking::OnEventHappend(EventType eventType) {
  const auto* view = GarageCarViewState::IfAvailable();
  if (eventType != EventType::DisplayCarsChanged || !view || view->CurrentViewType != GarageViewType::DisplayCar)
    return;
  if (view->CurrentlyFocusedDisplayCar != -1) return SendDisplayCarEvent(view->CurrentlyFocusedDisplayCar);
  // No slot is in focus: report the one before the first empty slot, or none if all are taken.
  const std::vector<int> cars = PlayerInfo::Instance()->CurrentDisplayCarIds();
  const auto empty = std::find(cars.begin(), cars.end(), -1);
  SendDisplayCarEvent(empty == cars.end() ? -1 : int(empty - cars.begin()) - 1);
}

void GarageDisplayCarsTracking::SendDisplayCarEvent(int displayCarIndex) {
  if (sentInFrame == Time::frame) return;
  sentInFrame = Time::frame;
  PlayerInfo& player = *PlayerInfo::Instance();
  Assets::Scripts::PlayerStat stat({.counter = "garage_display", .game_mode = player.GetGenericGameModeInfo()});
  stat.type = "button_press";
  if (displayCarIndex >= 0) {
    stat.type = std::to_string(displayCarIndex + 1);
    stat.game_mode_2 = player.GetGenericGameModeInfo(player.CurrentDisplayCarIds().at(size_t(displayCarIndex)));
  }
  stat.SendEvent("View Search Results");
}
