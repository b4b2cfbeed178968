#include "game/driving/player/cars/CarDataManager.h"

#include "engine/assets/Resources.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(CarDataManager)

void CarDataManager::OnCreate() {
  Singleton<CarDataManager>::OnCreate();
  LoadData();
  if (!AssetManager::Available()) return;
  if (AssetManager::AssetBundlesReady())
    TryMergeRemoteData();
  else
    AssetManager::Instance()->onAssetBundlesLoaded.Add(this, &CarDataManager::TryMergeRemoteData);
}

void CarDataManager::CountStars() {
  if (PlayerInfo::Available())
    PlayerInfo::Instance()->ProcessCarData();
  else
    LogError("[CarDataManager] Cannot process car data - PlayerInfo.Instance is null");
}

// A scene that is opened on its own has no AssetManager, but its cars still need the catalogue.
void CarDataManager::LoadData() {
  const std::optional<std::string> text =
      AssetManager::Available() ? AssetManager::Instance()->LoadCarDataInfo() : Resources::Text("Data/CarData");
  if (!text) return LogError("[CarDataManager] LoadData failed - LoadCarDataInfo returned null");
  if (text->empty()) return LogError("[CarDataManager] LoadData failed - CarData.json is empty");
  try {
    CarStaticData read;
    FromText(*text, "CarData.json", read);
    if (read.CarsData.empty()) return LogError("[CarDataManager] LoadData failed - CarsData array is null");
    staticData = std::move(read);
    Log("[CarDataManager] Loaded {} cars from local CarData.json", staticData->CarsData.size());
    CalculateCarStats();
    CountStars();
  } catch (const std::exception& error) {
    LogError("[CarDataManager] LoadData failed - JSON parse exception: {}", error.what());
  }
}

void CarDataManager::TryMergeRemoteData() {
  try {
    MergeRemoteCarData();
    Skins::SkinDb::MergeRemoteSkins();
  } catch (const std::exception& error) {
    LogError("[CarDataManager] Error merging remote data: {}", error.what());
  }
}

void CarDataManager::MergeRemoteCarData() {
  if (_hasAttemptedRemoteMerge) return;
  _hasAttemptedRemoteMerge = true;
  if (const TextAsset text = AssetManager::Instance()->LoadRemoteCarDataInfo())
    MergeCarData(*text);
  else
    Log("[CarDataManager] No remote CarData.json in data bundle");
}

void CarDataManager::MergeCarData(const std::string& json) {
  if (!staticData) return LogError("[CarDataManager] Cannot merge remote car data - staticData is null");
  if (json.empty()) return Log("[CarDataManager] Remote car data is empty");
  try {
    CarStaticData remote;
    FromText(json, "remote CarData.json", remote);
    std::erase_if(remote.CarsData, [](const CarDataInfo& car) {
      if (car.StatInfo.empty()) LogError("[CarDataManager] Remote car {} has no stats", car.Id);
      return car.StatInfo.empty();
    });
    if (remote.CarsData.empty()) return Log("[CarDataManager] Remote CarData.json has no cars");
    const size_t received = remote.CarsData.size();
    const int added = ReplaceCars(std::move(remote.CarsData));
    CalculateCarStats();
    CountStars();
    Log("[CarDataManager] Merged remote cars: updated {}, added {}. Total cars: {}", received - size_t(added), added,
        staticData->CarsData.size());
    if (added > 0) TriggerCarBundleDownload();
    OnRemoteCarsLoaded.Raise();
  } catch (const std::exception& error) {
    LogError("[CarDataManager] Failed to merge remote CarData: {}", error.what());
  }
}

// Newer data replaces that of a car with the same id, except for its DeliveryMethod. The model of a new car can't be
// built in, so it is downloaded on demand unless a bundle contains it.
int CarDataManager::ReplaceCars(std::vector<CarDataInfo> remote) {
  std::map<int, const CarDataInfo*> known;
  for (const CarDataInfo& car : staticData->CarsData)
    if (!known.emplace(car.Id, &car).second) throw std::runtime_error(fmt::format("the id {} occurs twice", car.Id));
  int added = 0;
  std::set<int> remoteIds;
  for (CarDataInfo& car : remote) {
    remoteIds.insert(car.Id);
    if (const auto local = known.find(car.Id); local != known.end()) {
      car.DeliveryMethod = local->second->DeliveryMethod;
      continue;
    }
    if (car.DeliveryMethod == DeliveryType::Included) car.DeliveryMethod = DeliveryType::BundleOnDemand;
    Log("[CarDataManager] Adding remote car: {} (ID {})", car.PrefabName, car.Id);
    ++added;
  }
  for (const CarDataInfo& car : staticData->CarsData)
    if (!remoteIds.count(car.Id)) remote.push_back(car);
  replaced.push_back(std::exchange(staticData->CarsData, std::move(remote)));
  return added;
}

void CarDataManager::TriggerCarBundleDownload() {
  if (!AssetManager::Available()) return;
  if (AssetManager::Instance()->HasLoadedAdditionalCarsBundle())
    return Log("[CarDataManager] Car bundle already loaded");
  Log("[CarDataManager] Remote cars require bundle download - initiating download...");
  AssetManager::Instance()->DownloadAdditionalCarsBundle(
      {this, [](bool success) {
         if (success)
           Log("[CarDataManager] Car bundle downloaded successfully");
         else
           LogWarning("[CarDataManager] Failed to download car bundle - bundled cars will be unavailable");
       }});
}

void CarDataManager::CalculateCarStats() {
  totalPlayableCars = totalPossibleUpgrades = 0;
  for (CarDataInfo& car : staticData->CarsData) {
    const auto perMass = [&](float value) { return car.Mass > 0 ? value / car.Mass : 0; };
    for (CarStat& stat : car.StatInfo) {
      stat.Acceleration = perMass(stat.EngineTorque);
      stat.Braking = perMass(stat.BrakeTorque);
      stat.Grip = perMass(stat.ExtremumValue);
    }
    if (car.Npc) continue;
    ++totalPlayableCars;
    totalPossibleUpgrades += staticData->MaxLevel();
  }
}

// Until the catalogue is loaded, returns an empty car for every id instead of null.
const CarDataInfo* CarDataManager::GetCarData(int carId) const {
  static const CarDataInfo unknown;
  if (!staticData) {
    LogError("Error in CarDataManager.GetCarData: static data is invalid! this is bad!");
    return &unknown;
  }
  for (const CarDataInfo& car : staticData->CarsData)
    if (car.Id == carId) return &car;
  return nullptr;
}

std::vector<const CarDataInfo*> CarDataManager::GetPlayableCarsOfTier(int tier) const {
  std::vector<const CarDataInfo*> cars;
  if (!staticData)
    LogError("Error in CarDataManager.GetCarsOfTier: static data is invalid! this is bad!");
  else
    for (const CarDataInfo& car : staticData->CarsData)
      if (car.Tier == tier && !car.Npc) cars.push_back(&car);
  return cars;
}

std::vector<const CarDataInfo*> CarDataManager::GetBundledCars() const {
  std::vector<const CarDataInfo*> cars;
  if (staticData)
    for (const CarDataInfo& car : staticData->CarsData)
      if (car.DeliveryMethod == DeliveryType::BundleOnDemand) cars.push_back(&car);
  return cars;
}
