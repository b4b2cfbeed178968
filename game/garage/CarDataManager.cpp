/*
 * Holds the table of all cars: it is read from cars/cars.json on creation, and remote records can
 * be merged into it later. Both ways end in CalculateCarStats, which derives the figures per mass
 * and the totals from the whole table. The lookups hand out pointers into that table rather than
 * copies, and so a merge has to keep the old list alive. Until a load has succeeded there is no
 * table: lookups then find nothing and a merge is refused.
 */
#include "game/garage/CarDataManager.h"

#include "engine/assets/Content.h"

REGISTER(CarDataManager)

void CarDataManager::OnCreate() {
  Singleton<CarDataManager>::OnCreate();
  LoadData();
}

void CarDataManager::LoadData() {
  const std::optional<std::string> text = Content::Read("cars/cars.json");
  if (!text) return LogError("[CarDataManager] LoadData failed - LoadCarDataInfo returned null");
  if (text->empty()) return LogError("[CarDataManager] LoadData failed - CarData.json is empty");
  try {
    // Read into a local first, so that a parse error or an empty list leaves the earlier
    // staticData as it was. Faults in single fields are only logged, and loading goes on.
    CarStaticData read;
    for (const std::string& fault : FromJson(ParseJson(*text, "CarData.json"), read))
      LogError("[CarDataManager] {}", fault);
    if (read.CarsData.empty()) return LogError("[CarDataManager] LoadData failed - CarsData array is null");
    staticData = std::move(read);
    Log("[CarDataManager] Loaded {} cars from local CarData.json", staticData->CarsData.size());
    CalculateCarStats();
  } catch (const std::exception& error) {
    LogError("[CarDataManager] LoadData failed - JSON parse exception: {}", error.what());
  }
}

// Newer records replace those with the same id but are delivered as before; cars the application does not hold must be
// fetched on demand.
void CarDataManager::MergeCarData(const std::string& json) {
  if (!staticData) return LogError("[CarDataManager] Cannot merge remote car data - staticData is null");
  if (json.empty()) return Log("[CarDataManager] Remote car data is empty");
  try {
    CarStaticData remote;
    FromJson(ParseJson(json, "remote CarData.json"), remote);
    if (remote.CarsData.empty()) return Log("[CarDataManager] Remote CarData.json has no cars");
    // Points into the current list, which must therefore stay untouched until the merge below is
    // complete. An id that occurs twice there throws, and the catch leaves the table unchanged.
    std::map<int, const CarDataInfo*> known;
    for (const CarDataInfo& car : staticData->CarsData)
      if (!known.emplace(car.Id, &car).second) throw std::runtime_error(fmt::format("the id {} occurs twice", car.Id));
    int updated = 0, added = 0;
    std::vector<CarDataInfo> merged;
    std::set<int> taken;
    for (CarDataInfo car : remote.CarsData) {
      if (const auto local = known.find(car.Id); local != known.end()) {
        car.DeliveryMethod = local->second->DeliveryMethod;
        ++updated;
      } else {
        if (car.DeliveryMethod == DeliveryType::Included) car.DeliveryMethod = DeliveryType::BundleOnDemand;
        Log("[CarDataManager] Adding remote car: {} (ID {})", car.PrefabName, car.Id);
        ++added;
      }
      taken.insert(car.Id);
      merged.push_back(std::move(car));
    }
    // Local cars without a newer record follow after the remote ones. With 1, 2, 3 here and 2, 5
    // from remote, the list becomes 2, 5, 1, 3: one updated, one added. The order of the table can
    // thus change with a merge.
    for (const CarDataInfo& car : staticData->CarsData)
      if (!taken.count(car.Id)) merged.push_back(car);
    // The old list is moved into replaced, not destroyed: its elements stay where they are in
    // memory, so pointers that GetCarData and the others gave out before remain valid. They go on
    // showing the old records, though; whoever wants the new ones must ask again.
    replaced.push_back(std::exchange(staticData->CarsData, std::move(merged)));
    CalculateCarStats();
    Log("[CarDataManager] Merged remote cars: updated {}, added {}. Total cars: {}", updated, added,
        staticData->CarsData.size());
    // Raised last, when the list, the stats and the totals already belong together, so that
    // listeners can ask for cars at once.
    OnRemoteCarsLoaded.Raise();
  } catch (const std::exception& error) {
    LogError("[CarDataManager] Failed to merge remote CarData: {}", error.what());
  }
}

void CarDataManager::CalculateCarStats() {
  // Counted from zero each time, as this runs again after every merge.
  totalPlayableCars = totalPossibleUpgrades = 0;
  for (CarDataInfo& car : staticData->CarsData) {
    for (CarStat& stat : car.StatInfo) {
      stat.Acceleration = stat.EngineTorque / car.Mass;
      stat.Braking = stat.BrakeTorque / car.Mass;
      stat.Grip = stat.ExtremumValue / car.Mass;
    }
    // Cars of others on the road get their stats above but count neither as playable nor towards
    // the possible upgrades.
    if (car.Npc) continue;
    ++totalPlayableCars;
    totalPossibleUpgrades += staticData->MaxLevel();
  }
}

// Null when no table is loaded or the id is unknown, so callers must check.
const CarDataInfo* CarDataManager::GetCarData(int carId) const {
  if (staticData)
    for (const CarDataInfo& car : staticData->CarsData)
      if (car.Id == carId) return &car;
  return nullptr;
}

std::vector<const CarDataInfo*> CarDataManager::GetPlayableCarsOfTier(int tier) const {
  std::vector<const CarDataInfo*> cars;
  if (staticData)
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
