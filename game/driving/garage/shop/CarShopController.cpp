#include "game/driving/garage/shop/CarShopController.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/scene/GarageParticleController.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"

REGISTER(CarShopController)

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

void CarShopController::OnEnable() {
  StrictSingleton::OnEnable();
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    player->OnCarAcquired.Add(this, &CarShopController::OnCarAcquired);
  if (auto* view = Find<GarageCarViewState>())
    view->OnGarageViewTypeChanged.Add(this, &CarShopController::OnGarageViewTypeChanged);
}

void CarShopController::OnStart() {
  StrictSingleton::OnStart();
  EventManager::Instance()->AddListener(this);
  if (!Find<GarageCarPreviews>()) return;
  currentFilterState = FilterState::AllCars;
  AdoptMainCar();
  if (updateSelectedCar()) updateSelectedCar()->Initialize();
  ResetCarTierFilters();
  UpdateCarInfo();
  ShowPart(customizeArea, false);
  UpdateShop();
  if (skinSelectLayoutObject) skinSelectLayoutObject->ResetSkinPreviewList();
  ApplyView();
}

void CarShopController::OnDisable() {
  if (offerOnCarId >= 0) ScreenQueue::MarkWelcomeRead();
  offerOnCarId = -1;  // leaving the shop ends the sale
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->NotifyTopbarForOffer(false);
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    player->OnCarAcquired.Remove(this, &CarShopController::OnCarAcquired);
  if (auto* view = GarageCarViewState::IfAvailable())
    view->OnGarageViewTypeChanged.Remove(this, &CarShopController::OnGarageViewTypeChanged);
}

// Shows the areas that belong to the current view.
void CarShopController::ApplyView() {
  if (const auto* view = Find<GarageCarViewState>())
    OnGarageViewTypeChanged(view->CurrentViewType, view->CurrentViewType, GarageCarViewState::noSlot);
}

void CarShopController::OnEventHappend(EventType eventType) {
  constexpr float pause = 2;  // seconds until the camera counts as settled
  switch (eventType) {
    case EventType::GarageLoaded:
      AdoptMainCar();
      if (carListPanel) carListPanel->PopulatePreviewItems();
      UpdateCarInfo();
      UpdateShop();
      ResetCarTierFilters();
      AwaitingGarageCamera = true;
      return ApplyView();
    case EventType::PlayerDataChanged:
      return ShowStars();
    case EventType::GarageCameraFieldOfViewEnd:
      queuedUpgradePopup = false;
      if (Active() && GameplayManager::IsIn(GameState::IN_GARAGE)) Later(pause, &CarShopController::OnCameraSettled);
      return;
    case EventType::MainGarageScreenOpened:
      if (!GameplayManager::GetIsTutorialShown()) return;
      UpdateDisplayCarsToggle(GarageCarViewState::CurrentView());
      return ShowPart(displayCarsArea, false);
    case EventType::DisplayCarsScreenOpened:
      ShowPart(displayCarsToggle, false);
      return ShowPart(displayCarsArea, true);
    case EventType::MainCarChanged:
      if (AdoptMainCar()) UpdateCarInfo();
      if (skinSelectLayoutObject) skinSelectLayoutObject->ResetSkinPreviewList();
      return;
    default:
      return;
  }
}

bool CarShopController::Choose(SceneObject* car) {
  CarShopModel* model = car ? car->GetInChildren<CarShopModel>(Inactive::Include) : nullptr;
  if (!model) return false;
  selectedCar = model;
  model->Refresh();
  return true;
}

bool CarShopController::AdoptMainCar() {
  const auto* cars = GarageCarPreviews::IfAvailable();
  return cars && Choose(cars->GetMostRecentlySpawnedMainCar());
}

UpdateSelectedCar* CarShopController::updateSelectedCar() const { return Get<UpdateSelectedCar>(); }

GarageParticleController* CarShopController::GarageParticles() {
  if (!_garageParticleController) _garageParticleController = Find<GarageParticleController>();
  return _garageParticleController.Get();
}

void CarShopController::ShowStars() {
  if (starCollectionProgress && PlayerInfo::Available())
    starCollectionProgress->SetWords(std::to_string(PlayerInfo::Instance()->carUpgradeTotal));
}

void CarShopController::UpdateCarInfo() {
  ShowPart(carInfoPanel, bool(selectedCar));
  CarShopModel* shown = GetCurrentlyFocusedCar();
  if (!selectedCar && !shown) return;
  const bool differs = shown && selectedCar && shown->carId != selectedCar->carId;
  // Only in the main view, the selected car may differ from the one that the garage shows.
  if (!selectedCar || (differs && GarageCarViewState::CurrentView() != MainCar)) selectedCar = shown;
  selectedCar->Refresh();
  ShowPart(carInfoPanel, true);

  const int carId = selectedCar->carId;
  if (const int index = IndexOf(carId); index >= 0) selectedIndex = index;
  if (std::exchange(_pendingSnapToSelected, false)) SelectCarPage(carId);
  UpdateShop();
  const int previousCarId = std::exchange(announcedCarId, carId);
  if (carId != previousCarId) OnSelectedCarChanged.Raise(carId);
}

void CarShopController::UpdateShop() {
  const GarageViewType type = GarageCarViewState::CurrentView();
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  UpdateSelectedCarIfNull();
  const bool owned = selectedCar && player && player->OwnsCar(selectedCar->carId);
  // Set again here, because the player may have gone from the display view straight to the map.
  isInDisplayCarView = GarageCarViewState::IsDisplayView(type);
  ShowPart(driveButton, owned && !isInDisplayCarView && type != Customize && type != Upgrade);
  if (selectedCar) {
    if (carInfoPanel) carInfoPanel->UpdatePanel();
    if (carListPanel) carListPanel->SelectItem(selectedCar->carId);
  }
  for (const auto& tab : {currentTierTab, showAllTab, myCarsTab}) ShowPart(tab, GarageCarViewState::IsShopView(type));
  ShowPart(tabs, GarageCarViewState::IsShopView(type));
}
