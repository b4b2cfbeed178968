#include "game/driving/garage/shop/CarSelection.h"

#include "game/driving/garage/scene/CarPreviewOwnership.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(CarSelection)
REGISTER(CarCollectionProgress)

namespace {

std::string SeenKey(int carId) { return fmt::format("SawNewCar{}", carId); }

// The car's model may be in a bundle that hasn't been loaded yet.
bool IsModelLoaded(const CarDataInfo& car) {
  return !AssetManager::Available() || AssetManager::Instance()->IsCarBundleLoaded(&car);
}

}  // namespace

void CarSelection::OnCreate() {
  buttonAudio = Get<ButtonAudio>();
  PopulatePreviewItems();
}

std::vector<const CarDataInfo*> CarSelection::ListableCars() {
  std::vector<const CarDataInfo*> cars;
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  if (!catalogue) return cars;
  const size_t maxCount = size_t(CarDataManager::Instance()->TotalPlayableCars());
  for (const CarDataInfo& car : catalogue->CarsData) {
    if (!car.Npc && IsModelLoaded(car) && cars.size() < maxCount) cars.push_back(&car);
  }
  return cars;
}

void CarSelection::PopulatePreviewItems(bool forceRefresh) {
  if (!forceRefresh && HasMatchingPreviewItems()) {
    CarPreviewOwnership::Reclaim(object, carPreviewItems);
  } else {
    Reset();
    std::vector<const CarDataInfo*> cars = ListableCars();
    std::stable_sort(cars.begin(), cars.end(), [](const auto* a, const auto* b) { return a->Tier < b->Tier; });
    if (carPreviewPrefabsPerTier.empty()) return LogError("[CarSelection] there is no card to copy");
    const int highestTier = int(carPreviewPrefabsPerTier.size()) - 1;
    for (const CarDataInfo* car : cars) {
      // The starter car's tier is below 0.
      const SceneObject* original = carPreviewPrefabsPerTier[std::clamp(car->Tier, 0, highestTier)].Get();
      CarPreviewItem* item = Copy(original, object)->Get<CarPreviewItem>();
      item->object->name = car->PrefabName;
      item->UpdateCar(car->Id);
      carPreviewItems.push_back(item);
    }
  }

  _lastSelectFrame = -1;  // the selected card has to be marked again, even in this frame
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  for (const auto& item : carPreviewItems) {
    item->ShowNewEffect(QvPrefs::GetInt(SeenKey(item->carId)) == 0);
    if (player) item->CarOwned(player->OwnsCar(item->carId));
    item->SelectedEffect(false);
  }
}

bool CarSelection::HasMatchingPreviewItems() const {
  if (carPreviewItems.empty()) return false;
  const std::vector<const CarDataInfo*> cars = ListableCars();
  return cars.size() == carPreviewItems.size() &&
         std::all_of(cars.begin(), cars.end(), [&](const CarDataInfo* car) { return ItemOf(car->Id); });
}

void CarSelection::Reset() {
  for (const auto& item : carPreviewItems) {
    if (!item) continue;
    item->object->SetActive(false);
    item->object->SetParent(nullptr, false);
    Destroy(item->object);
  }
  carPreviewItems.clear();
  selectedCar = nullptr;
  carSelectTransform = nullptr;
  _lastSelectFrame = -1;
  _lastSelectCarId = -1;
}

CarPreviewItem* CarSelection::ItemOf(int carId) const {
  const auto found = std::find_if(carPreviewItems.begin(), carPreviewItems.end(),
                                  [&](const auto& item) { return item && item->carId == carId; });
  return found == carPreviewItems.end() ? nullptr : found->Get();
}

void CarSelection::SelectItem(int carId) {
  if (_lastSelectFrame == Time::frame && _lastSelectCarId == carId) return;
  CarPreviewItem* item = ItemOf(carId);
  if (!item) return;
  MoveUp(*item->object);
  item->ShowNewEffect(false);
  item->UpdateCar(carId);
  if (scrollArea) scrollArea->SetOffset({item->transform->Position().x, 0});

  QvPrefs::SetInt(SeenKey(carId), 1);
  if (const PlayerInfo* player = PlayerInfo::IfAvailable()) item->CarOwned(player->OwnsCar(carId));
  SelectedEffect(item);
  // The shop selects the same car again whenever it refreshes.
  if (_lastSelectCarId != carId && buttonAudio) buttonAudio->ButtonSound_SelectCar();
  _lastSelectFrame = Time::frame;
  _lastSelectCarId = carId;
}

void CarSelection::MoveUp(const SceneObject& carItem) {
  if (carSelectTransform) carSelectTransform->SetInset(vec4(0));
  carSelectTransform = nullptr;
  if (carItem.Children().empty()) return LogWarning("CarSelection: carItem {} has no children", carItem.name);
  carSelectTransform = Rect::Of(carItem.Children().front());
  if (carSelectTransform) carSelectTransform->SetInset({left, bottom, right, top});
}

void CarSelection::OnUpdate() {
  if (!carSelectTransform) return;
  constexpr float bobSpeed = 0.03f;  // UI units per frame
  hoverOffset += std::sin(frequency * float(Time::fixedNow) * 0.5f * pi) * bobSpeed;
  carSelectTransform->SetInset({left, hoverOffset + bottom, right, top - hoverOffset});
}

void CarSelection::SelectedEffect(CarPreviewItem* carItem) {
  if (selectedCar) selectedCar->SelectedEffect(false);
  selectedCar = carItem;
  carItem->SelectedEffect(true);
}

bool CarSelection::TryMarkClickThisFrame() { return std::exchange(LastHandledClickFrame, Time::frame) != Time::frame; }

void CarSelection::isClicked(SceneObject*) {
  if (TryMarkClickThisFrame() && buttonAudio) buttonAudio->ButtonSound_SelectCar();
}

void CarCollectionProgress::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  UpdateTotals();
}

void CarCollectionProgress::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::PlayerDataChanged) UpdateTotals();
}

void CarCollectionProgress::UpdateTotals() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const CarShopController* shop = CarShopController::IfAvailable();
  if (!player || !player->userData) return;
  int owned = 0, total = 0;
  if (!shop || shop->showAllCars) {
    owned = int(player->userData->ownedCars->size());
    total = CarDataManager::Instance()->TotalPlayableCars();
  } else {  // those for sale in the player's zone, whichever tier the shop shows
    for (const CarDataInfo& car : CarDataManager::Catalogue()->CarsData) {
      if (car.Npc || car.Tier != player->CurrentZoneId() || (car.Coin <= 0 && car.Diamond <= 0)) continue;
      ++total;
      owned += player->OwnsCar(car.Id);
    }
  }
  SetText(carsOwnedTotal, std::to_string(owned));
  SetText(carsTotal, std::to_string(total));
}
