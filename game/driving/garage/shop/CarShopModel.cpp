#include "game/driving/garage/shop/CarShopModel.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"

REGISTER(CarShopModel)

void CarShopModel::Refresh() {
  staticData = CarDataManager::Instance()->GetCarData(carId);
  partLevel.reset();
  if (!PlayerInfo::Available()) return;  // the garage scene was opened on its own
  const auto levels = PlayerInfo::Instance()->GetPartsLevel(carId);
  if (levels) partLevel.emplace(levels->begin(), levels->end());
}

int CarShopModel::LevelOf(const std::string& part) const { return partLevel ? LookupOr(*partLevel, part, -1) : -1; }

int CarShopModel::ClampLevel(int level) {
  constexpr int fallbackMaxLevel = 5;
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  return std::clamp(level, 0, catalogue ? catalogue->MaxTier : fallbackMaxLevel);
}

int CarShopModel::CurrentLevel() const {
  int sum = 0;
  if (const CarStaticData* catalogue = CarDataManager::Catalogue())
    for (const CarPartInfo& part : catalogue->CarUpgrade) sum += std::max(0, LevelOf(part.PartName));
  return sum;
}

int CarShopModel::AccLevel() const {
  const int engine = LevelOf("Engine"), turbo = LevelOf("Turbo");
  return engine < 0 || turbo < 0 ? 0 : ClampLevel((engine + turbo) / 2);
}

float CarShopModel::Stat(int level, float CarStat::* value) const {
  return staticData && size_t(level) < staticData->StatInfo.size() ? staticData->StatInfo[level].*value : 0;
}
