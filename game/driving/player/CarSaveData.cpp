#include "game/driving/player/CarSaveData.h"

#include "game/driving/player/cars/CarDataManager.h"

CarSaveData::CarSaveData(int id, int level, ResourceType purchasedCurrency, const std::vector<CarPartInfo>& parts)
    : carId(id), rType(purchasedCurrency) {
  for (const CarPartInfo& part : parts) carPartLevel[part.PartName] = level;
}

// Returns the stored level of a part, or `carLevel` if that is higher. `carLevel` doesn't apply to parts whose maximum
// is lower, or which need a subscription.
int CarSaveData::Level(const std::string& partName, int stored) const {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  if (stored >= carLevel) return stored;
  if (!catalogue) return carLevel;
  for (const CarPartInfo& part : catalogue->CarUpgrade)
    if (part.PartName == partName) return (part.MaxLevel < carLevel || part.SubscriptionOnly) ? stored : carLevel;
  return stored;
}

bool CarSaveData::InitalizeCarParts() {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  if (!catalogue || !carPartLevel.empty()) return false;
  for (const CarPartInfo& part : catalogue->CarUpgrade) carPartLevel[part.PartName] = Level(part.PartName, 0);
  return true;
}

int CarSaveData::GetBasePartsLevel() const {
  int sum = 0;
  for (const auto& [name, level] : carPartLevel) sum += Level(name, level);
  return sum;
}

int CarSaveData::GetCarBonusPartStars() const {
  int stars = 0;
  for (const auto& [name, part] : _appliedBonusParts) stars += part.NumStars;
  return stars;
}

int CarSaveData::GetPartLevelForCarPart(const std::string& partName) const {
  if (const int* level = Lookup(carPartLevel, partName)) return Level(partName, *level);
  LogError("Error in GetPartLevelForCarPart: No such part {} exists.", partName);
  return -1;
}

OrderedMap<std::string, int> CarSaveData::GetCarPartLevel() const {
  OrderedMap<std::string, int> levels;
  for (const auto& [name, level] : carPartLevel) {
    const CarBonusPart* bonus = GetEquippedBonusPart(name);
    levels[name] = Level(name, level) + (bonus ? bonus->NumStars : 0);
  }
  return levels;
}

int CarSaveData::UpgradeCarPart(const std::string& partName) {
  int& level = carPartLevel[partName];
  level = Level(partName, level) + 1;
  return level;
}

const CarBonusPart* CarSaveData::GetEquippedBonusPart(const std::string& partName) const {
  return Lookup(_appliedBonusParts, partName);
}

bool CarSaveData::ConsumeNos() {
  if (nosAmount <= 0) return false;
  --nosAmount;
  return true;
}
