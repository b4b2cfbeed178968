#include "game/driving/garage/scene/GarageCarPreviews.h"

#include "game/driving/gameplay/CarManager.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(GarageCarPreviews)
REGISTER(CarThumbnailGenerator)

using Tandrel::EventManager;
using Tandrel::EventType;

namespace {

template <class T>
T* GetOrAdd(SceneObject& car, int carId) {
  if (T* found = car.GetInChildren<T>(Inactive::Include)) return found;
  LogError("Car {} is missing {} component - you must add one for cars that are usable by players", carId,
           T::StaticType().name);
  return car.Add<T>();
}

// The model may not be downloaded yet, or the car may come from a newer version of the game on another device.
bool CanBeShown(int carId) {
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  return car && CarManager::Model(*car);
}

// Another car of the player's to show instead; −1 if none can be shown.
int StandIn() {
  const std::vector<CarSaveData>& owned = PlayerInfo::Instance()->userData->ownedCars;
  const auto other = std::ranges::find_if(owned, &CanBeShown, &CarSaveData::carId);
  return other == owned.end() ? -1 : other->carId;
}

// The selected car whose model is missing, and the one that is shown in its place. Saved, since the model may only
// arrive in a later session.
struct MissingCar {
  Saved<int> id{"missingCarId", Saving::Later, -1}, standIn{"missingCarStandIn", Saving::Later, -1};
};
MissingCar& Missing() {
  static MissingCar missing;
  return missing;
}

void FillModel(CarShopModel& model, int carId) {
  model.carId = carId;
  model.Refresh();
}

}  // namespace

void GarageCarPreviews::Preview::Clear() {
  ShowPart(object, false);
  if (object) Destroy(object.Get());
  *this = {};
}

void GarageCarPreviews::OnCreate() {
  StrictSingleton::OnCreate();
  constexpr size_t slots = PlayerInfo::NUM_DISPLAY_CAR_SLOTS;
  if (displayCarPreviewTransforms.size() != slots)
    LogError("[GarageCarPreviews] The garage's scene needs a place and two cameras for each of {} cars on display",
             slots);
  _displayCarPreviewInstances.resize(displayCarPreviewTransforms.size());
}

void GarageCarPreviews::OnStart() {
  StrictSingleton::OnStart();
  if (PlayerInfo::Available()) {
    const auto noProgress = SavedKey::WithoutProgress();
    PlayerInfo::Instance()->OnCarAcquired.Add(this, &GarageCarPreviews::OnCarAcquired);
    OnCarAcquired();  // the player may have won a car while driving
  }
  GarageCarViewState::Instance()->OnGarageViewTypeChanged.Add(this, &GarageCarPreviews::ForceDetail);
  EventManager::Instance()->AddListener(this);
  if (AssetManager::Available())
    AssetManager::Instance()->onBundleLoadedByName.Add(this, &GarageCarPreviews::OnBundleLoaded);
}

void GarageCarPreviews::ReplaceMissingCar() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const int chosen = player.CurrentCarId();
  if (!player.userData || chosen == -1 || CanBeShown(chosen)) return;
  const int standIn = StandIn();
  if (standIn == -1) return;
  Missing().id = chosen;
  Missing().standIn = standIn;
  player.ChooseCar(standIn);
}

bool GarageCarPreviews::RestoreMissingCar() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const int missing = player.userData ? Missing().id.Get() : -1;
  if (missing == -1) return false;
  if (player.CurrentCarId() != Missing().standIn) {  // the player has chosen another car
    Missing().id = -1;
    return false;
  }
  if (!CanBeShown(missing)) return false;
  Missing().id = -1;
  player.ChooseCar(missing);
  return true;
}

// The new bundle may contain the missing car.
void GarageCarPreviews::OnBundleLoaded() {
  if (!GarageCarViewState::IsMainView(GarageCarViewState::CurrentView())) return;
  const auto noProgress = SavedKey::WithoutProgress();
  const bool restored = RestoreMissingCar();
  if (!restored) return;
  PopulateCars(PlayerInfo::Instance()->CurrentCarId());
  EventManager::Instance()->PropagateEvent(EventType::MainCarChanged);
}

void GarageCarPreviews::OnEventHappend(EventType eventType) {
  if (eventType != EventType::GarageLoaded && eventType != EventType::DisplayCarsChanged) return;
  const auto noProgress = SavedKey::WithoutProgress();
  // The missing model may have arrived while the player was elsewhere.
  if (eventType == EventType::GarageLoaded) RestoreMissingCar();
  ReplaceMissingCar();
  const int current = PlayerInfo::Instance()->CurrentCarId();
  const int wanted = current == -1 ? 0 : current;                       // players without a car see the one with id 0
  PopulateCars(wanted == _mainCarPreviewInstance.carId ? -1 : wanted);  // −1 = update only the cars on display
}

SceneObject* GarageCarPreviews::PopulateCars(int newMainCarId) {
  if (!PlayerInfo::Available()) {
    LogError("PlayerInfo.Instance is null in PopulateCars");
    return nullptr;
  }
  if (newMainCarId != -1 && !CanBeShown(newMainCarId)) {  // keep the current one
    PopulateCars(-1);
    return nullptr;
  }
  PlayerInfo& player = *PlayerInfo::Instance();
  const bool owned = player.OwnsCar(newMainCarId);
  if (newMainCarId != -1) {
    if (owned || _unownedCarPreviewInstance.carId != newMainCarId) _unownedCarPreviewInstance.Clear();
    if (owned && _mainCarPreviewInstance.carId != newMainCarId) _mainCarPreviewInstance.Clear();
  }
  // Remove all outdated cars before adding new ones: two cars may have swapped places.
  const std::vector<int> wanted = player.CurrentDisplayCarIds();
  const size_t slots = std::min(wanted.size(), _displayCarPreviewInstances.size());
  for (size_t i = 0; i < slots; ++i)
    if (_displayCarPreviewInstances[i].carId != wanted[i]) _displayCarPreviewInstances[i].Clear();

  SceneObject* shown = nullptr;
  if (newMainCarId != -1) {
    shown = PlaceMainCar(newMainCarId, owned);
    if (owned && !shown) return nullptr;
    LastDisplayedMainCarId = newMainCarId;
  }
  for (size_t i = 0; i < slots; ++i)
    if (wanted[i] != -1 && _displayCarPreviewInstances[i].carId != wanted[i])
      _displayCarPreviewInstances[i] = {wanted[i], SpawnCar(wanted[i], *displayCarPreviewTransforms[i])};
  ForceDetail();
  return shown ? shown : GetCurrentFocusedCar();
}

SceneObject* GarageCarPreviews::PlaceMainCar(int carId, bool owned) {
  Preview& preview = owned ? _mainCarPreviewInstance : _unownedCarPreviewInstance;
  if (!owned) ShowPart(_mainCarPreviewInstance.object, false);
  if (preview.carId == carId)
    ShowPart(preview.object, true);
  else
    preview = {carId, owned ? SpawnOwnedCar(carId) : SpawnCar(carId, *unownedCarPreviewTransform)};
  if (owned && !preview.object) preview = {};
  return preview.object.Get();
}

SceneObject* GarageCarPreviews::SpawnOwnedCar(int carId) {
  VKX_CarControllerV3* car = CarManager::Instance()->SpawnCar(carId, {.garageStand = mainCarPreviewTransform->object});
  if (!car) {
    LogError("Failed to spawn car with id {}", carId);
    return nullptr;
  }
  FillModel(*GetOrAdd<CarShopModel>(*car->object, carId), carId);
  return car->object;
}

SceneObject* GarageCarPreviews::SpawnCar(int carId, const Transform& anchor) {
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(carId);
  if (!info) {
    LogError("Cannot load car data info for car with id {}!", carId);
    return nullptr;
  }
  SceneObject* original = CarManager::Model(*info);
  // Tells the shop not to wait for the camera. A camera that shows this car still adapts to it, and then raises the
  // event again.
  EventManager::Instance()->PropagateEvent(EventType::GarageCameraFieldOfViewEnd);
  if (!original) {
    LogError("Cannot load car prefab for car with id {}!", carId);
    return nullptr;
  }
  // The copy has to stay inactive until its controller knows that it is a garage car, and which one.
  original->SetActive(false);
  SceneObject* car = Copy(original, anchor.object);
  original->SetActive(true);
  const SceneObject* floor = Tandrel::FindObjectWithTag(*car, "floor");
  car->transform->SetPosition({0, floor ? -floor->transform->Position().y : 0, 0});
  car->transform->SetRotation({1, 0, 0, 0});

  VKX_CarControllerV3* controller = GetOrAdd<VKX_CarControllerV3>(*car, carId);
  controller->carId = carId;
  controller->isGarageCar = true;
  car->SetActive(true);
  controller->ToggleLocked(true);
  FillModel(*GetOrAdd<CarShopModel>(*car, carId), carId);
  CarSkinMaterialSwapper* swapper = GetOrAdd<CarSkinMaterialSwapper>(*car, carId);
  if (const Skins::SkinInfo* skin = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(carId))
    swapper->SwitchSkin(skin->material);
  return car;
}

const GarageCarPreviews::Preview& GarageCarPreviews::Focused() const {
  using enum GarageCarViewState::GarageViewType;
  static const Preview none;
  const GarageCarViewState& state = *GarageCarViewState::Instance();
  switch (state.CurrentViewType) {
    case UnownedCar:
      return _unownedCarPreviewInstance;
    case DisplayCar:
    case DisplayCarCustomize: {
      const size_t slot = size_t(state.CurrentlyFocusedDisplayCar);
      return slot < _displayCarPreviewInstances.size() ? _displayCarPreviewInstances[slot] : none;
    }
    case MainCar:
    case Upgrade:
    case Customize:
    case FullGarage:
      break;
  }
  return _mainCarPreviewInstance;
}

SceneObject* GarageCarPreviews::GetMostRecentlySpawnedMainCar() const {
  for (const Preview* preview : {&_unownedCarPreviewInstance, &_mainCarPreviewInstance})
    if (preview->carId == LastDisplayedMainCarId && preview->object) return preview->object.Get();
  return nullptr;
}

SceneObject* GarageCarPreviews::GetSpawnedDisplayCar(int slot) const {
  return size_t(slot) < _displayCarPreviewInstances.size() ? _displayCarPreviewInstances[slot].object.Get() : nullptr;
}

void GarageCarPreviews::Reset() {
  _mainCarPreviewInstance.Clear();
  _unownedCarPreviewInstance.Clear();
  for (Preview& preview : _displayCarPreviewInstances) preview.Clear();
}

void GarageCarPreviews::ForceDetail() {
  const auto force = [](const Ref<SceneObject>& car, int level) {
    if (car)
      for (MeshRenderer* renderer : car->AllInChildren<MeshRenderer>()) renderer->forcedLevel = level;
  };
  const Ref<SceneObject> focused = GetCurrentFocusedCar();
  if (_lastForcedLODCar != focused) force(_lastForcedLODCar, -1);  // depends on the distance again
  if (!focused) return;
  force(focused, 0);
  _lastForcedLODCar = focused;
}

// Puts a car that isn't on display yet into the first empty slot, but never the selected one, which is in the main
// view. If there are several, it picks the one acquired last. A new car is selected at once, so the old one goes on
// display.
void GarageCarPreviews::OnCarAcquired() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const std::vector<int> slots = player.CurrentDisplayCarIds();
  const auto empty = std::ranges::find(slots, -1);
  if (empty == slots.end()) return;
  int chosen = -1;
  for (const CarSaveData& car : player.userData->ownedCars)
    if (car.carId != player.CurrentCarId() && std::ranges::count(slots, car.carId) == 0) chosen = car.carId;
  if (chosen != -1) player.SetGarageDisplayCar(chosen, int(empty - slots.begin()));
}
